import { useCallback, useEffect, useState } from 'react';
import { onAppLeaving } from '../../../platform/device/appLeaving';
import { onProjectsChanged } from '../../../project/projectChanges';
import { longestUnsavedMs, useTimer } from '../../../ui/hooks/useTimer';
import type { App } from '../../appState';
import { saveDelayMs } from './decideSave';
import { ProjectKeeper } from './projectKeeper';
import { useKeptForms } from './useKeptForms';

export interface AutoSave {
  keeper: ProjectKeeper;
  /** Rises when the project on the screen is taken over: what the screen itself remembers is out of date. */
  replacedCount: number;
  /** Rises with each stored edit that the cloud doesn't have yet. */
  savedCount: number;
  /** The device refused the last save of the open project. */
  isSaveRefused: boolean;
  /** Stores what waits to be stored, the company data included. */
  saveNow: () => void;
}

/** Keeps the open project and the company data stored. */
export function useAutoSave(app: App): AutoSave {
  const { step, project, companyInfo } = app.value;
  const timer = useTimer(saveDelayMs, longestUnsavedMs);
  const saveForms = useKeptForms(app);
  const [replacedCount, setReplacedCount] = useState(0);
  const [savedCount, setSavedCount] = useState(0);
  const [isSaveRefused, setSaveRefused] = useState(false);
  const [keeper] = useState(
    () =>
      new ProjectKeeper({
        app,
        timer,
        onSaved: () => setSavedCount((count) => count + 1),
        onReplaced: () => setReplacedCount((count) => count + 1),
        onRefusal: setSaveRefused,
      }),
  );

  useEffect(() => onProjectsChanged((isElsewhere) => keeper.followStore(isElsewhere)), [keeper]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: every change of the watched values counts as an edit
  useEffect(() => keeper.followScreen(app.value), [project, companyInfo, step]);

  const saveNow = useCallback(() => {
    timer.flush();
    saveForms();
  }, [timer, saveForms]);
  useEffect(() => onAppLeaving(saveNow), [saveNow]);

  return { keeper, replacedCount, savedCount, isSaveRefused, saveNow };
}
