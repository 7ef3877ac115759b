import { logClientError } from '../../../platform/logs/errorLog';
import {
  isProjectStored,
  loadProject,
  loadProjectVersion,
  saveProject,
  saveProjectScreen,
} from '../../../project/projectStore';
import type { SavedProject } from '../../../project/savedProject';
import type { AppState } from '../../appState';
import { decideOnStoreChange, decideSave } from './decideSave';

/** What a record is made of, beside the screen that the project was left on. */
type Content = Pick<AppState, 'project' | 'companyInfo'>;

type StoreChangeAnswer =
  | { kind: 'save again' }
  | { kind: 'take over'; newer: SavedProject }
  /** Another window wrote over what this one had just stored: an older version, or edits of its own. */
  | { kind: 'put back' | 'restore as copy'; overwritten: SavedProject };

interface ProjectRecordOptions {
  /** Whether the device refused the last save. */
  onRefusal: (isRefused: boolean) => void;
  onWritten: (projectId: string) => void;
}

/**
 * What this window knows of the open project's record. Other windows and the cloud write the same one: what they did
 * shows in its version.
 */
export class ProjectRecord {
  readonly #options: ProjectRecordOptions;
  /** The version that this window last wrote or took from the store. */
  #known: SavedProject | null = null;
  /** What was on the screen when that version was written or taken. */
  #knownContent: Content | null = null;
  /** The last version that this window wrote itself. */
  #written: SavedProject | null = null;
  /** The times of the versions that this window has written over. */
  readonly #replaced = new Set<number>();
  #isRefused = false;

  constructor(options: ProjectRecordOptions) {
    this.#options = options;
  }

  /** Whether there is more to store than the screen that the project was left on. */
  hasEdits({ project, companyInfo }: Content): boolean {
    return project !== this.#knownContent?.project || companyInfo !== this.#knownContent.companyInfo;
  }

  /** Whether the project was stored here and is no more: somebody deleted it. */
  isDeleted(id: string): boolean {
    return id === this.#known?.id && !isProjectStored(id);
  }

  /** Notes a version that came from the store, with the content that the screen shows of it. */
  noteTaken(saved: SavedProject, content: Content): void {
    this.#known = saved;
    this.#noteContent(content);
    this.#noteRefusal(false);
  }

  /** What becomes of the content on the screen when it is time to store it. */
  decideSave(id: string, content: Content): 'nothing' | 'save' | 'save as copy' {
    const storedVersion = loadProjectVersion(id);
    // The store is back at a version that this window has written over.
    if (storedVersion !== undefined && this.#replaced.has(storedVersion)) return 'save';
    // A project that was only looked at is neither stored again after it was deleted nor copied beside a newer version.
    if (!this.hasEdits(content) && storedVersion !== this.#known?.updatedAt) return 'nothing';
    return decideSave(id, this.#known, storedVersion);
  }

  /** What a change of the store asks of this window, which may have edits that are not stored yet. */
  answerStoreChange(
    id: string | undefined,
    isPending: boolean,
    isElsewhere: boolean,
  ): StoreChangeAnswer | undefined {
    if (id === undefined) return undefined;
    const known = this.#known?.id === id ? this.#known : undefined;
    const storedVersion = loadProjectVersion(id);
    const decision = decideOnStoreChange({
      known: known && {
        updatedAt: known.updatedAt,
        isOwn: this.#written?.id === id && this.#written.updatedAt === known.updatedAt,
      },
      stored:
        storedVersion === undefined
          ? undefined
          : { updatedAt: storedVersion, isReplaced: this.#replaced.has(storedVersion) },
      isDeleted: this.isDeleted(id),
      isRefused: this.#isRefused,
      isPending,
      isElsewhere,
    });
    if (decision === 'save again') return { kind: decision };
    if (decision === 'put back' || decision === 'restore as copy') {
      return this.#written ? { kind: decision, overwritten: this.#written } : undefined;
    }
    const newer = decision === 'take over' ? loadProject(id) : undefined;
    return newer && { kind: 'take over', newer };
  }

  /** Stores a record, and notes the content that it was made of, if the screen goes on showing that. */
  write(saved: SavedProject, content?: Content): boolean {
    const before = this.#known;
    // Known before it is written: the store tells of its change at once.
    this.#known = saved;
    this.#noteRefusal(false);
    const isOnlyScreen = content !== undefined && !this.hasEdits(content);
    if (isOnlyScreen ? saveProjectScreen(saved) : saveProject(saved)) {
      this.#written = saved;
      if (before && before.updatedAt !== saved.updatedAt) this.#replaced.add(before.updatedAt);
      if (content) this.#noteContent(content);
      this.#options.onWritten(saved.id);
      return true;
    }
    this.#known = before;
    // All that is lost is on which screen the project was left: no reason for a warning.
    if (isOnlyScreen) return false;
    this.#noteRefusal(true);
    logClientError('storage: auto-save do rascunho falhou (cota do localStorage?)');
    return false;
  }

  #noteContent({ project, companyInfo }: Content): void {
    this.#knownContent = { project, companyInfo };
  }

  #noteRefusal(isRefused: boolean): void {
    this.#isRefused = isRefused;
    this.#options.onRefusal(isRefused);
  }
}
