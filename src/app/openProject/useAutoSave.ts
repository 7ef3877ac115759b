import { useCallback, useEffect, useRef, useState } from 'react';
import { onAppLeaving } from '../../platform/appLeaving';
import { getUserScope } from '../../platform/userScope';
import { conflictCopy } from '../../project/conflictCopy';
import { saveDelayMs } from '../../project/decideSave';
import { noProject, type OpenProject, toSavedProject } from '../../project/openProject';
import { onProjectsChanged } from '../../project/projectChanges';
import { newProjectId } from '../../project/projectStore';
import type { SavedProject } from '../../project/savedProject';
import { longestUnsavedMs, useTimer } from '../../ui/hooks/useTimer';
import type { App, AppState } from '../appState';
import { type AppStep, projectSteps } from '../steps';
import { decideOnChange } from './decideOnChange';
import { continueAsCopy, openSaved, takeOverSaved } from './openSaved';
import { useKeptForms } from './useKeptForms';
import { useProjectRecord } from './useProjectRecord';

export interface AutoSave {
  openSavedProject: (saved: SavedProject) => void;
  /** Shows a newer version of the open project; one from another window leaves the user on the same screen. */
  takeOver: (saved: SavedProject, isElsewhere?: boolean) => void;
  /** Closes the open project if it was deleted. */
  closeDeleted: () => void;
  /** Rises when the project on the screen is taken over: what the screen itself remembers is out of date. */
  replacedCount: number;
  /** Rises with each stored edit that the cloud doesn't have yet. */
  savedCount: number;
  /** The device refused the last save of the open project. */
  isSaveRefused: boolean;
  /** Edits wait to be stored. */
  isPending: () => boolean;
  /** Stores what waits to be stored, the company data included. */
  saveNow: () => void;
  /** Stores the open project for a sync pass that begins, which needs no other pass after it. */
  saveForSync: () => void;
}

/** Keeps the open project and the company data stored. */
export function useAutoSave(app: App): AutoSave {
  const { latest, update } = app;
  const { step, project, companyInfo } = app.value;
  const projectTimer = useTimer(saveDelayMs, longestUnsavedMs);
  const saveForms = useKeptForms(app);
  const { record, isRefused } = useProjectRecord(app);
  const [replacedCount, setReplacedCount] = useState(0);
  const [savedCount, setSavedCount] = useState(0);
  /** The project as it was opened: as long as nothing changes it, it is not written back. */
  const asOpened = useRef<OpenProject | null>(null);
  /** The last of the project's own screens: it reopens there, wherever the user has gone since. */
  const lastStep = useRef<AppStep>('points-list');
  const lastProject = useRef(project);

  /** Shows a project exactly as it is stored, which is no edit. */
  const showStored = useCallback(
    (saved: SavedProject, show: (state: AppState) => AppState) => {
      update(show);
      asOpened.current = latest().project;
      record.noteTaken(saved, latest());
      projectTimer.cancel();
    },
    [latest, update, projectTimer, record],
  );

  const openSavedProject = useCallback(
    (saved: SavedProject) => showStored(saved, (state) => openSaved(state, saved)),
    [showStored],
  );

  const takeOver = useCallback(
    (saved: SavedProject, isElsewhere = false) => {
      const isShown = projectSteps.includes(latest().step);
      showStored(saved, (state) => takeOverSaved(state, saved, isElsewhere));
      if (isShown) setReplacedCount((count) => count + 1);
    },
    [latest, showStored],
  );

  /** Another window went on with the same project: what is edited here goes on as a copy, and both stay. */
  const turnIntoCopy = useCallback(
    (saved: SavedProject): SavedProject => {
      const copy = conflictCopy(saved, newProjectId(), saved.name, Date.now());
      const notice = `Este projeto também foi alterado em outra janela. Sua versão continua em “${copy.name}”.`;
      update((state) => ({ ...continueAsCopy(state, copy), notice }));
      asOpened.current = latest().project;
      return copy;
    },
    [latest, update],
  );

  const saveOpenProject = useCallback((): boolean => {
    const content = latest();
    const saved = toSavedProject(content.project, content.companyInfo, lastStep.current);
    if (!saved) return false;
    const decision = record.decideSave(saved.id, content);
    if (decision === 'nothing') return false;
    return decision === 'save as copy' ? record.write(turnIntoCopy(saved)) : record.write(saved, content);
  }, [latest, record, turnIntoCopy]);

  const scheduleSave = useCallback(() => {
    const scope = getUserScope();
    projectTimer.start(() => {
      if (getUserScope() === scope && saveOpenProject()) setSavedCount((count) => count + 1);
    });
  }, [projectTimer, saveOpenProject]);

  const closeDeleted = useCallback(() => {
    const { meta } = latest().project;
    if (!meta || !record.isDeleted(meta.id)) return;
    update((state) => ({ ...state, project: noProject, photos: new Map() }));
  }, [latest, record, update]);

  // A sync pass, the list of saved projects or another window may change the record of the open project.
  useEffect(
    () =>
      onProjectsChanged((isElsewhere) => {
        const id = latest().project.meta?.id;
        const isPending = projectTimer.isPending() && record.hasEdits(latest());
        const answer = record.answerStoreChange(id, isPending, isElsewhere);
        if (answer?.kind === 'save again') {
          scheduleSave();
        } else if (answer?.kind === 'take over') {
          takeOver(answer.newer, isElsewhere);
        } else if (answer && record.write(turnIntoCopy(answer.overwritten))) {
          setSavedCount((count) => count + 1);
        }
      }),
    [latest, record, projectTimer, takeOver, scheduleSave, turnIntoCopy],
  );

  // biome-ignore lint/correctness/useExhaustiveDependencies: every change of the watched values counts as an edit
  useEffect(() => {
    const isShown = projectSteps.includes(step);
    const decision = decideOnChange({
      isOpen: project.meta !== null && project.parsedData !== null,
      isAsStored: asOpened.current === project,
      isEdited: lastProject.current !== project,
      isShown,
    });
    lastProject.current = project;
    if (decision === 'save nothing') return projectTimer.cancel();
    if (isShown) lastStep.current = step;
    // The next change is one to store, if only of the screen.
    if (isShown && decision === 'leave as is') asOpened.current = null;
    if (decision === 'save soon' || decision === 'save now') scheduleSave();
    if (decision === 'save now' || decision === 'save what waits') projectTimer.flush();
  }, [project, companyInfo, step]);

  const saveNow = useCallback(() => {
    projectTimer.flush();
    saveForms();
  }, [projectTimer, saveForms]);

  const saveForSync = useCallback(() => {
    if (!projectTimer.isPending()) return;
    projectTimer.cancel();
    saveOpenProject();
  }, [projectTimer, saveOpenProject]);

  useEffect(() => onAppLeaving(saveNow), [saveNow]);

  return {
    openSavedProject,
    takeOver,
    closeDeleted,
    replacedCount,
    savedCount,
    isSaveRefused: isRefused,
    isPending: projectTimer.isPending,
    saveNow,
    saveForSync,
  };
}
