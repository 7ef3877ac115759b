import { emptyManualDraft } from '../../../manual/manualDraft';
import { getUserScope } from '../../../platform/store/userScope';
import { noProject, type OpenProject, toSavedProject } from '../../../project/openProject';
import { loadProject, newProjectId } from '../../../project/projectStore';
import { conflictCopy } from '../../../project/projectVersions';
import type { SavedProject } from '../../../project/savedProject';
import type { Timer } from '../../../ui/hooks/useTimer';
import type { App, AppState } from '../../appState';
import { type AppStep, projectSteps } from '../../steps';
import { continueAsCopy, openSaved, takeOverSaved } from '../list/openSaved';
import { decideOnChange } from './decideSave';
import { ProjectRecord } from './projectRecord';

interface ProjectKeeperOptions {
  app: Pick<App, 'latest' | 'update'>;
  /** Puts a save off while the user goes on typing. */
  timer: Timer;
  /** An edit was stored that the cloud doesn't have yet. */
  onSaved: () => void;
  /** Another version took the place of the project on the screen. */
  onReplaced: () => void;
  /** Whether the device refused the last save. */
  onRefusal: (isRefused: boolean) => void;
}

/** Keeps the open project and its stored record the same, whichever of them changes. */
export class ProjectKeeper {
  readonly #options: ProjectKeeperOptions;
  readonly #record: ProjectRecord;
  /** The project as it was opened: as long as nothing changes it, it is not written back. */
  #asOpened: OpenProject | null = null;
  #lastProject: OpenProject;
  /** The last of the project's own screens: it reopens there, wherever the user has gone since. */
  #lastStep: AppStep = 'points-list';

  constructor(options: ProjectKeeperOptions) {
    const { app, onRefusal } = options;
    this.#options = options;
    this.#lastProject = app.latest().project;
    this.#record = new ProjectRecord({
      onRefusal,
      // The typed vertices are part of a stored project now: the form begins empty again.
      onWritten: (id) =>
        app.update((state) =>
          state.manualDraft.usedBy === id ? { ...state, manualDraft: emptyManualDraft } : state,
        ),
    });
  }

  readonly openSavedProject = (saved: SavedProject): void =>
    this.#showStored(saved, (state) => openSaved(state, saved));

  /** Shows a newer version of the open project; one from another window leaves the user on the same screen. */
  takeOver(saved: SavedProject, isElsewhere = false): void {
    const isShown = projectSteps.includes(this.#options.app.latest().step);
    this.#showStored(saved, (state) => takeOverSaved(state, saved, isElsewhere));
    if (isShown) this.#options.onReplaced();
  }

  /** Closes the open project if it was deleted. */
  closeDeleted(): void {
    const { latest, update } = this.#options.app;
    const { meta } = latest().project;
    if (!meta || !this.#record.isDeleted(meta.id)) return;
    update((state) => ({ ...state, project: noProject, photos: new Map() }));
  }

  /** A sync pass may have moved this device's version of the open project into a copy, which has another id. */
  followCopy(newIds: Readonly<Record<string, string>>): void {
    const { latest, update } = this.#options.app;
    const { meta } = latest().project;
    const copyId = meta && newIds[meta.id];
    const copy = copyId ? loadProject(copyId) : undefined;
    if (!copy) return;
    // The user may have gone on editing meanwhile: the edits go on in the copy.
    if (this.isPending()) update((state) => continueAsCopy(state, copy));
    else this.takeOver(copy);
  }

  /** Edits wait to be stored. */
  isPending(): boolean {
    return this.#options.timer.isPending();
  }

  /** Stores the open project for a sync pass that begins, which needs no other pass after it. */
  saveForSync(): void {
    if (!this.isPending()) return;
    this.#options.timer.cancel();
    this.#save();
  }

  /** To be called when the project, its company or the screen changed. */
  followScreen({ project, step }: AppState): void {
    const { timer } = this.#options;
    const isShown = projectSteps.includes(step);
    const decision = decideOnChange({
      isOpen: project.meta !== null && project.parsedData !== null,
      isAsStored: this.#asOpened === project,
      isEdited: this.#lastProject !== project,
      isShown,
    });
    this.#lastProject = project;
    if (isShown) this.#lastStep = step;
    switch (decision) {
      case 'save nothing':
        timer.cancel();
        break;
      case 'leave as is':
        // The next change is one to store, if only of the screen.
        if (isShown) this.#asOpened = null;
        break;
      case 'save soon':
        this.#saveSoon();
        break;
      case 'save now':
        this.#saveSoon();
        timer.flush();
        break;
      case 'save what waits':
        timer.flush();
    }
  }

  /** To be called when a sync pass, the list of saved projects or another window changed the store. */
  followStore(isElsewhere: boolean): void {
    const { app, onSaved } = this.#options;
    const id = app.latest().project.meta?.id;
    const hasUnsaved = this.isPending() && this.#record.hasEdits(app.latest());
    const answer = this.#record.answerStoreChange(id, hasUnsaved, isElsewhere);
    switch (answer?.kind) {
      case 'save again':
        this.#saveSoon();
        break;
      case 'take over':
        this.takeOver(answer.newer, isElsewhere);
        break;
      case 'put back':
        if (this.#record.write(answer.overwritten)) onSaved();
        break;
      case 'restore as copy':
        if (this.#record.write(this.#turnIntoCopy(answer.overwritten))) onSaved();
    }
  }

  /** Shows a project exactly as it is stored, which is no edit. */
  #showStored(saved: SavedProject, show: (state: AppState) => AppState): void {
    const { app, timer } = this.#options;
    app.update(show);
    this.#asOpened = app.latest().project;
    this.#record.noteTaken(saved, app.latest());
    timer.cancel();
  }

  #saveSoon(): void {
    const scope = getUserScope();
    this.#options.timer.start(() => {
      if (getUserScope() === scope && this.#save()) this.#options.onSaved();
    });
  }

  /** Whether there was anything to store, and the device took it. */
  #save(): boolean {
    const content = this.#options.app.latest();
    const saved = toSavedProject(content.project, content.companyInfo, this.#lastStep);
    if (!saved) return false;
    const decision = this.#record.decideSave(saved.id, content);
    if (decision === 'nothing') return false;
    return decision === 'save as copy'
      ? this.#record.write(this.#turnIntoCopy(saved))
      : this.#record.write(saved, content);
  }

  /** Another window went on with the same project: what is edited here goes on as a copy, and both stay. */
  #turnIntoCopy(saved: SavedProject): SavedProject {
    const { latest, update } = this.#options.app;
    const copy = conflictCopy(saved, newProjectId(), saved.name, Date.now());
    const text = `Este projeto também foi alterado em outra janela. Sua versão continua em “${copy.name}”.`;
    update((state) => ({ ...continueAsCopy(state, copy), notice: { text } }));
    this.#asOpened = latest().project;
    return copy;
  }
}
