import { useState } from 'react';
import { emptyManualDraft } from '../../manual/manualDraft';
import { logClientError } from '../../platform/errorLog';
import { decideOnStoreChange, decideSave } from '../../project/decideSave';
import {
  isProjectStored,
  loadProjectVersion,
  saveProject,
  saveProjectScreen,
} from '../../project/projectStore';
import type { SavedProject } from '../../project/savedProject';
import type { App, AppState } from '../appState';

/** What a record is made of, beside the screen that the project was left on. */
type Content = Pick<AppState, 'project' | 'companyInfo'>;

/**
 * The stored record of the open project, as far as this window knows of it, and whether the device refused to store it
 * last time. Other windows and the cloud write the same record: what they did shows in its version.
 */
export function useProjectRecord({ update }: App) {
  const [isRefused, setRefused] = useState(false);
  const [record] = useState(() =>
    followRecord(setRefused, (id) =>
      // The typed vertices are part of a stored project now: the form begins empty again.
      update((state) =>
        state.manualDraft.usedBy === id ? { ...state, manualDraft: emptyManualDraft } : state,
      ),
    ),
  );
  return { record, isRefused };
}

function followRecord(setRefused: (isRefused: boolean) => void, onWritten: (projectId: string) => void) {
  /** The version that this window last wrote or took from the store. */
  let known: SavedProject | null = null;
  /** The last one that it wrote itself. */
  let written: SavedProject | null = null;
  /** What was on the screen when the known version was written or taken. */
  let knownContent: Content | null = null;
  let wasRefused = false;

  const noteRefusal = (isRefused: boolean) => {
    wasRefused = isRefused;
    setRefused(isRefused);
  };
  const noteContent = ({ project, companyInfo }: Content) => {
    knownContent = { project, companyInfo };
  };
  /** Whether there is more to store than the screen that the project was left on. */
  const hasEdits = ({ project, companyInfo }: Content) =>
    project !== knownContent?.project || companyInfo !== knownContent.companyInfo;

  return {
    hasEdits,
    /** Notes what the screen shows of the known version. */
    noteContent,
    /** Notes a version that came from the store. */
    noteTaken(saved: SavedProject) {
      known = saved;
      noteRefusal(false);
    },
    lastWritten: () => written,
    /** Whether the project was stored here and is no more: somebody deleted it. */
    isDeleted: (id: string) => id === known?.id && !isProjectStored(id),

    /** What becomes of the content on the screen when it is time to store it. */
    decideSave(id: string, content: Content): 'nothing' | ReturnType<typeof decideSave> {
      const storedVersion = loadProjectVersion(id);
      // A project that was only looked at is neither stored again after it was deleted nor copied beside a newer
      // version.
      if (!hasEdits(content) && storedVersion !== known?.updatedAt) return 'nothing';
      return decideSave(id, known, storedVersion);
    },

    /** What a change of the store asks of this window, which may have edits that are not stored yet. */
    decideOnStoreChange(id: string | undefined, isPending: boolean, isElsewhere: boolean) {
      return decideOnStoreChange({
        openId: id,
        known,
        isStored: id !== undefined && isProjectStored(id),
        storedVersion: id === undefined ? undefined : loadProjectVersion(id),
        written,
        isRefused: wasRefused,
        isPending,
        isElsewhere,
      });
    },

    /** Stores a record, and notes the content that it was made of, if the screen goes on showing that. */
    write(saved: SavedProject, content?: Content): boolean {
      const before = known;
      // Known before it is written: the store tells of its change at once.
      known = saved;
      noteRefusal(false);
      const isOnlyScreen = content !== undefined && !hasEdits(content);
      if (isOnlyScreen ? saveProjectScreen(saved) : saveProject(saved)) {
        written = saved;
        if (content) noteContent(content);
        onWritten(saved.id);
        return true;
      }
      known = before;
      // All that is lost is on which screen the project was left: no reason for a warning.
      if (isOnlyScreen) return false;
      noteRefusal(true);
      logClientError('storage: auto-save do rascunho falhou (cota do localStorage?)');
      return false;
    },
  };
}
