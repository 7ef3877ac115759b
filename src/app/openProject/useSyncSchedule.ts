import { useCallback, useEffect, useRef, useState } from 'react';
import { onAppResume } from '../../platform/appResume';
import { onNetworkBack } from '../../platform/connectivity';
import { logClientError } from '../../platform/errorLog';
import { getUserScope } from '../../platform/userScope';
import { makeSyncFailure, type SyncResult } from '../../project/syncPass';
import { useLatestState } from '../../ui/hooks/useLatestState';
import { useTimer } from '../../ui/hooks/useTimer';
import type { AutoSave } from './useAutoSave';

const syncDelayMs = 1200;

const notSynced = 'Não foi possível sincronizar agora. Os projetos continuam salvos neste aparelho.';

export interface CloudSync {
  syncing: boolean;
  lastSync: SyncResult | null;
  lastSyncAt: number | undefined;
  /** After stored projects were added, renamed or deleted beside the open one, which may be gone. */
  followProjectList: () => void;
  runCloudSync: () => Promise<SyncResult | null>;
  /** Cancels the sync of the user who signs out. */
  stopSync: () => void;
  setSyncUser: (userId: string | null) => void;
}

/**
 * Keeps the stored projects in step with the cloud: when somebody signs in, after each stored edit, when the network
 * is back and when the program comes back into view.
 */
export function useSyncSchedule({ keeper, savedCount }: AutoSave): CloudSync {
  const timer = useTimer(syncDelayMs);
  const [syncing, setSyncing] = useState(false);
  const [lastSync, setLastSync] = useState<SyncResult | null>(null);
  const syncUser = useLatestState<string | null>(() => null);
  /** Loaded with the first pass; before that there is nothing to cancel. */
  const cloudSync = useRef<typeof import('../../project/cloudSync') | null>(null);

  const runCloudSync = useCallback(async (): Promise<SyncResult | null> => {
    const user = syncUser.latest();
    if (!user) return null;
    keeper.saveForSync();
    setSyncing(true);
    try {
      cloudSync.current ??= await import('../../project/cloudSync');
      if (getUserScope() !== user) return null;
      const result = await cloudSync.current.syncProjects(user);
      if (getUserScope() !== user) return result;
      keeper.followCopy(result.projectIdReplacements);
      setLastSync(result);
      return result;
    } catch (error) {
      // Mostly the code for it, which comes with the first pass, hasn't arrived.
      logClientError(`sync: ${error}`);
      const failure = makeSyncFailure('error', notSynced);
      if (getUserScope() === user) setLastSync(failure);
      return failure;
    } finally {
      if (getUserScope() === user) setSyncing(false);
    }
  }, [syncUser.latest, keeper]);

  const scheduleCloudSync = useCallback(() => {
    if (syncUser.latest()) timer.start(() => void runCloudSync());
  }, [syncUser.latest, timer, runCloudSync]);

  useEffect(() => {
    if (savedCount > 0) scheduleCloudSync();
  }, [savedCount, scheduleCloudSync]);

  const followProjectList = useCallback(() => {
    keeper.closeDeleted();
    void import('../../project/photoStore').then(
      ({ dropOrphanedPhotos }) => dropOrphanedPhotos(),
      () => {
        // The code for it hasn't arrived: they are dropped after the next change.
      },
    );
    scheduleCloudSync();
  }, [keeper, scheduleCloudSync]);

  useEffect(() => {
    if (!syncUser.value) return;
    const sync = () => void runCloudSync();
    sync();
    const stops = [onNetworkBack(sync), onAppResume(sync)];
    return () => {
      for (const stop of stops) stop();
    };
  }, [syncUser.value, runCloudSync]);

  const stopSync = useCallback(() => {
    cloudSync.current?.cancelProjectSync();
    timer.cancel();
    setSyncing(false);
    setLastSync(null);
  }, [timer]);

  const setSyncUser = useCallback(
    (userId: string | null) => syncUser.update(() => userId),
    [syncUser.update],
  );

  return {
    syncing,
    lastSync,
    lastSyncAt:
      lastSync?.lastSyncAt ??
      (syncUser.value ? cloudSync.current?.loadLastProjectSyncTime(syncUser.value) : undefined),
    followProjectList,
    runCloudSync,
    stopSync,
    setSyncUser,
  };
}
