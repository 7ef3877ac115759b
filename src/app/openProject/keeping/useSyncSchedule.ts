import { useCallback, useEffect, useRef, useState } from 'react';
import { onAppResume } from '../../../platform/device/appLeaving';
import { logClientError } from '../../../platform/logs/errorLog';
import { onNetworkBack } from '../../../platform/network/connectivity';
import { makeSyncFailure, type SyncResult } from '../../../project/syncState';
import { useLatestState } from '../../../ui/hooks/useLatestState';
import { useTimer } from '../../../ui/hooks/useTimer';
import type { AutoSave } from './useAutoSave';

const syncDelayMs = 1200;

const notSynced = 'Não foi possível sincronizar agora. Os projetos continuam salvos neste aparelho.';

export interface CloudSync {
  syncing: boolean;
  lastSync: SyncResult | null;
  runCloudSync: () => Promise<SyncResult | null>;
  /** Syncs a moment after the last call. */
  scheduleCloudSync: () => void;
  /** A sync of another user is cancelled. */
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
  /** Each sign-in has its own record: what was asked before it no longer counts, though the user be the same. */
  const { value: signIn, latest, update } = useLatestState<{ userId: string } | null>(() => null);
  /** Loaded with the first pass; before that there is nothing to cancel. */
  const cloudSync = useRef<typeof import('../../../project/sync/cloudSync') | null>(null);

  const runCloudSync = useCallback(async (): Promise<SyncResult | null> => {
    const own = latest();
    if (!own) return null;
    const isWanted = () => latest() === own;
    keeper.saveForSync();
    setSyncing(true);
    try {
      cloudSync.current ??= await import('../../../project/sync/cloudSync');
      if (!isWanted()) return null;
      const result = await cloudSync.current.syncProjects(own.userId);
      if (!isWanted()) return result;
      keeper.followCopy(result.projectIdReplacements);
      setLastSync(result);
      return result;
    } catch (error) {
      // Mostly the code for it, which comes with the first pass, hasn't arrived.
      logClientError(`sync: ${error}`);
      const failure = makeSyncFailure('error', notSynced);
      if (isWanted()) setLastSync(failure);
      return failure;
    } finally {
      if (isWanted()) setSyncing(false);
    }
  }, [latest, keeper]);

  const scheduleCloudSync = useCallback(() => {
    if (latest()) timer.start(() => void runCloudSync());
  }, [latest, timer, runCloudSync]);

  useEffect(() => {
    if (savedCount > 0) scheduleCloudSync();
  }, [savedCount, scheduleCloudSync]);

  useEffect(() => {
    if (!signIn) return;
    const sync = () => void runCloudSync();
    sync();
    const stops = [onNetworkBack(sync), onAppResume(sync)];
    return () => {
      for (const stop of stops) stop();
    };
  }, [signIn, runCloudSync]);

  const setSyncUser = useCallback(
    (userId: string | null) => {
      if (userId === (latest()?.userId ?? null)) return;
      cloudSync.current?.cancelProjectSync();
      timer.cancel();
      setSyncing(false);
      setLastSync(null);
      update(() => (userId === null ? null : { userId }));
    },
    [latest, update, timer],
  );

  return { syncing, lastSync, runCloudSync, scheduleCloudSync, setSyncUser };
}
