import { useCallback, useEffect, useRef, useState } from 'react';
import { logClientError } from '../platform/errorLog';
import { type OpenProject, reopenProject, toSavedProject } from '../project/openProject';
import type { SavedProject } from '../project/records';
import { getUserScope, saveCompanyProfile, saveProject } from '../project/store';
import { useTimer } from '../ui/hooks/useTimer';
import type { App } from './appState';
import { projectSteps, stepToReopen } from './steps';

const saveDelayMs = 600;

export interface AutoSave {
  openSavedProject: (saved: SavedProject) => void;
  /** Shows a newer version of the open project without throwing away photos or pulling the user off another screen. */
  takeOver: (saved: SavedProject) => void;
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
  /** The open project as this screen last saved it or took it from the store. */
  lastStored: () => Pick<SavedProject, 'id' | 'updatedAt'> | null;
}

/** Keeps the open project and the company data stored. */
export function useAutoSave(app: App): AutoSave {
  const { latest, update } = app;
  const { step, project, companyInfo } = app.value;
  const projectTimer = useTimer(saveDelayMs);
  const companyTimer = useTimer(saveDelayMs);
  const [isSaveRefused, setSaveRefused] = useState(false);
  const [replacedCount, setReplacedCount] = useState(0);
  const [savedCount, setSavedCount] = useState(0);
  /** The project exactly as it was opened: showing it is no edit, so it is not written back. */
  const asOpened = useRef<OpenProject | null>(null);
  const stored = useRef<Pick<SavedProject, 'id' | 'updatedAt'> | null>(null);

  const saveOpenProject = useCallback((): boolean => {
    const state = latest();
    if (!projectSteps.includes(state.step)) return false;
    const record = toSavedProject(state.project, state.companyInfo, state.step);
    if (!record) return false;
    const isSaved = saveProject(record);
    setSaveRefused(!isSaved);
    if (!isSaved) {
      logClientError('storage: auto-save do rascunho falhou (cota do localStorage?)');
      return false;
    }
    stored.current = record;
    return true;
  }, [latest]);

  const openSavedProject = useCallback(
    (saved: SavedProject) => {
      const opened = reopenProject(saved);
      asOpened.current = opened.project;
      stored.current = saved;
      projectTimer.cancel();
      const { snapshot } = saved;
      update((state) => ({
        ...state,
        ...opened,
        step: stepToReopen(snapshot.step, snapshot.orderedVertices.length),
      }));
    },
    [update, projectTimer],
  );

  const takeOver = useCallback(
    (saved: SavedProject) => {
      const { step: before, project: open } = latest();
      openSavedProject(saved);
      update((state) => {
        const next = { ...state.project, photos: open.photos, presetSat: open.presetSat };
        asOpened.current = next;
        return { ...state, project: next, step: projectSteps.includes(before) ? state.step : before };
      });
      if (projectSteps.includes(before)) setReplacedCount((count) => count + 1);
    },
    [latest, update, openSavedProject],
  );

  // biome-ignore lint/correctness/useExhaustiveDependencies: every change of the watched values counts as an edit
  useEffect(() => {
    if (!project.meta || !project.parsedData || !projectSteps.includes(step)) {
      projectTimer.cancel();
      return;
    }
    if (asOpened.current === project) {
      asOpened.current = null;
      return;
    }
    const scope = getUserScope();
    projectTimer.start(() => {
      if (getUserScope() === scope && saveOpenProject()) setSavedCount((count) => count + 1);
    });
  }, [project, companyInfo, step]);

  useEffect(() => {
    const scope = getUserScope();
    companyTimer.start(() => {
      if (getUserScope() !== scope || saveCompanyProfile(companyInfo)) return;
      logClientError(
        'storage: salvar perfil da empresa (assinatura/carimbo/timbre) falhou — cota do localStorage?',
      );
    });
  }, [companyInfo, companyTimer]);

  const saveNow = useCallback(() => {
    projectTimer.flush();
    companyTimer.flush();
  }, [projectTimer, companyTimer]);

  const saveForSync = useCallback(() => {
    if (!projectTimer.isPending()) return;
    projectTimer.cancel();
    saveOpenProject();
  }, [projectTimer, saveOpenProject]);

  // A phone may end a page that it put aside without another word: the last words typed are stored before.
  useEffect(() => {
    const saveWhenHidden = () => {
      if (document.visibilityState === 'hidden') saveNow();
    };
    document.addEventListener('visibilitychange', saveWhenHidden);
    window.addEventListener('pagehide', saveNow);
    return () => {
      document.removeEventListener('visibilitychange', saveWhenHidden);
      window.removeEventListener('pagehide', saveNow);
    };
  }, [saveNow]);

  return {
    openSavedProject,
    takeOver,
    replacedCount,
    savedCount,
    isSaveRefused,
    isPending: projectTimer.isPending,
    saveNow,
    saveForSync,
    lastStored: useCallback(() => stored.current, []),
  };
}
