import { useCallback, useEffect, useRef, useState } from 'react';
import { emptyCompanyInfo } from '../core/records';
import { onNetworkBack } from '../platform/connectivity';
import { logClientError } from '../platform/errorLog';
import type { SyncResult } from '../project/cloudSync';
import { noProject, type OpenProject, reopenProject, toSavedProject } from '../project/openProject';
import type { AppStep, SavedProject } from '../project/records';
import {
  getUserScope,
  loadCompanyProfile,
  loadProject,
  saveCompanyProfile,
  saveProject,
  setUserScope,
} from '../project/store';
import { useTimer } from '../ui/hooks/useTimer';
import { type App, closeProject } from './appState';
import { projectSteps } from './steps';

const saveDelayMs = 600;
const syncDelayMs = 1200;

/** A recovery link signs its user in before the new password is typed; a new account goes on to its profile. */
const stepsAcrossUsers: readonly AppStep[] = ['reset-password', 'signup'];

export interface Persistence {
  openSavedProject: (saved: SavedProject) => void;
  /** Rises when a sync pass replaces the project on the screen: what the screen itself remembers is out of date. */
  replacedCount: number;
  /** The user whose projects are kept in step with the cloud. */
  syncUser: string | null;
  /** The device refused the last save of the open project. */
  isSaveRefused: boolean;
  syncing: boolean;
  lastSync: SyncResult | null;
  lastSyncAt: number | undefined;
  /** After a rename or deletion in the list of saved projects: the open one may be among them. */
  followProjectList: () => void;
  runCloudSync: () => Promise<SyncResult | null>;
  switchUserScope: (userId: string | null | undefined) => void;
}

/** Keeps the open project and the company data stored, and the stored projects in step with the cloud. */
export function usePersistence(app: App): Persistence {
  const { latest, update } = app;
  const { step, project, companyInfo } = app.value;
  const projectTimer = useTimer(saveDelayMs);
  const companyTimer = useTimer(saveDelayMs);
  const syncTimer = useTimer(syncDelayMs);
  const [isSaveRefused, setSaveRefused] = useState(false);
  const [syncing, setSyncing] = useState(false);
  const [lastSync, setLastSync] = useState<SyncResult | null>(null);
  const [syncUser, setSyncUser] = useState<string | null>(null);
  const [replacedCount, setReplacedCount] = useState(0);
  const syncUserNow = useRef<string | null>(null);
  /** The project exactly as it was opened: showing it is no edit, so it is not written back. */
  const asOpened = useRef<OpenProject | null>(null);
  /** The open project as this screen last saved it or took it from the store. */
  const lastStored = useRef<Pick<SavedProject, 'id' | 'updatedAt'> | null>(null);
  /** Loaded with the first pass; before that there is nothing to cancel. */
  const cloudSync = useRef<typeof import('../project/cloudSync') | null>(null);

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
    lastStored.current = record;
    return true;
  }, [latest]);

  const openSavedProject = useCallback(
    (saved: SavedProject) => {
      const opened = reopenProject(saved);
      asOpened.current = opened.project;
      lastStored.current = saved;
      projectTimer.cancel();
      update((state) => ({ ...state, ...opened }));
    },
    [update, projectTimer],
  );

  /** Shows what a sync pass brought without throwing away photos or pulling the user off another screen. */
  const takeOverSynced = useCallback(
    (saved: SavedProject) => {
      const opened = reopenProject(saved);
      const isShown = projectSteps.includes(latest().step);
      lastStored.current = saved;
      projectTimer.cancel();
      update((state) => {
        const next = { ...opened.project, photos: state.project.photos, presetSat: state.project.presetSat };
        asOpened.current = next;
        return {
          ...state,
          project: next,
          companyInfo: opened.companyInfo,
          step: isShown ? opened.step : state.step,
        };
      });
      if (isShown) setReplacedCount((count) => count + 1);
    },
    [latest, update, projectTimer],
  );

  const runCloudSync = useCallback(async (): Promise<SyncResult | null> => {
    const user = syncUserNow.current;
    if (!user) return null;
    if (projectTimer.isPending()) {
      projectTimer.cancel();
      saveOpenProject();
    }
    const openId = latest().project.meta?.id;
    const storedBefore = openId ? loadProject(openId)?.updatedAt : undefined;
    setSyncing(true);
    try {
      cloudSync.current ??= await import('../project/cloudSync');
      if (getUserScope() !== user) return null;
      const result = await cloudSync.current.syncProjects(user);
      if (getUserScope() !== user) return result;
      const current = latest().project.meta;
      const copyId = current ? result.projectIdReplacements[current.id] : undefined;
      const copy = copyId ? loadProject(copyId) : null;
      if (current && copy && projectTimer.isPending()) {
        // The user went on editing while the pass moved this version into a copy: the edits follow it there.
        update((state) => ({
          ...state,
          project: {
            ...state.project,
            meta: { ...current, id: copy.id, name: copy.name, autoName: copy.autoName },
          },
        }));
      } else if (copy) {
        takeOverSynced(copy);
      } else if (current && current.id === openId && !projectTimer.isPending()) {
        const stored = loadProject(current.id);
        const seen = [storedBefore, lastStored.current?.updatedAt];
        if (stored && !seen.includes(stored.updatedAt)) takeOverSynced(stored);
      }
      setLastSync(result);
      return result;
    } finally {
      if (getUserScope() === user) setSyncing(false);
    }
  }, [latest, update, projectTimer, saveOpenProject, takeOverSynced]);

  const scheduleCloudSync = useCallback(() => {
    if (syncUserNow.current) syncTimer.start(() => void runCloudSync());
  }, [syncTimer, runCloudSync]);

  const followProjectList = useCallback(() => {
    const { meta } = latest().project;
    if (meta && meta.id === lastStored.current?.id) {
      const stored = loadProject(meta.id);
      update((state) => ({
        ...state,
        project: stored
          ? { ...state.project, meta: { ...meta, name: stored.name, autoName: stored.autoName } }
          : noProject,
      }));
    }
    scheduleCloudSync();
  }, [latest, update, scheduleCloudSync]);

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
      if (getUserScope() === scope && saveOpenProject()) scheduleCloudSync();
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

  // A phone may end a page that it put aside without another word: the last words typed are stored before.
  useEffect(() => {
    const saveNow = () => {
      projectTimer.flush();
      companyTimer.flush();
    };
    const saveWhenHidden = () => {
      if (document.visibilityState === 'hidden') saveNow();
    };
    document.addEventListener('visibilitychange', saveWhenHidden);
    window.addEventListener('pagehide', saveNow);
    return () => {
      document.removeEventListener('visibilitychange', saveWhenHidden);
      window.removeEventListener('pagehide', saveNow);
    };
  }, [projectTimer, companyTimer]);

  useEffect(() => {
    if (!syncUser) return;
    void runCloudSync();
    return onNetworkBack(() => void runCloudSync());
  }, [syncUser, runCloudSync]);

  const switchUserScope = useCallback(
    (userId: string | null | undefined) => {
      const target = userId?.trim() || null;
      if (getUserScope() !== target) {
        cloudSync.current?.cancelProjectSync();
        // What was typed last still belongs to the user who leaves.
        projectTimer.flush();
        companyTimer.flush();
        syncTimer.cancel();
        setSyncing(false);
        setLastSync(null);
        setUserScope(target);
        const profile = target ? loadCompanyProfile() : null;
        update((state) => ({
          ...closeProject(state),
          step: stepsAcrossUsers.includes(state.step) ? state.step : 'home',
          pointsListBack: 'import',
          companyInfo: profile ?? emptyCompanyInfo,
        }));
      }
      syncUserNow.current = target;
      setSyncUser(target);
    },
    [update, projectTimer, companyTimer, syncTimer],
  );

  return {
    openSavedProject,
    replacedCount,
    isSaveRefused,
    syncUser,
    syncing,
    lastSync,
    lastSyncAt:
      lastSync?.lastSyncAt ?? (syncUser ? cloudSync.current?.loadLastProjectSyncTime(syncUser) : undefined),
    followProjectList,
    runCloudSync,
    switchUserScope,
  };
}
