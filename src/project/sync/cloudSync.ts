import { readText, writeText } from '../../platform/keyValueStore';
import { getUserScope } from '../../platform/userScope';
import { runSyncPass } from './runSyncPass';
import { conflictMessage, isCurrent, makeSyncFailure, type SyncResult, type SyncRun } from './syncPass';

const runningSyncs = new Map<string, { run: SyncRun; ended: Promise<SyncResult> }>();

/** Keeps the user's projects in step with the cloud. A call during a sync joins it and has it run once more. */
export function syncProjects(userId: string): Promise<SyncResult> {
  const user = userId.trim();
  if (!user) return Promise.resolve(makeSyncFailure('unauthenticated', 'Entre na conta para sincronizar.'));
  const running = runningSyncs.get(user);
  if (running) {
    running.run.needsAnotherPass = true;
    return running.ended;
  }
  const run: SyncRun = { userId: user, isCancelled: false, needsAnotherPass: false };
  const ended = runPasses(run).finally(() => {
    if (runningSyncs.get(user)?.run === run) runningSyncs.delete(user);
  });
  runningSyncs.set(user, { run, ended });
  return ended;
}

/** Makes every running sync stop at its next step; called whenever the user changes. */
export function cancelProjectSync(): void {
  for (const { run } of runningSyncs.values()) run.isCancelled = true;
  runningSyncs.clear();
}

function lastSyncKey(userId: string): string {
  return `velunor:projects:last-sync:v1:${userId}`;
}

export function loadLastProjectSyncTime(userId = getUserScope()): number | undefined {
  const time = userId ? Number(readText(lastSyncKey(userId))) : 0;
  return Number.isFinite(time) && time > 0 ? time : undefined;
}

export function saveLastProjectSyncTime(userId: string, time: number): void {
  writeText(lastSyncKey(userId), String(time));
}

async function runPasses(run: SyncRun): Promise<SyncResult> {
  let total: SyncResult | undefined;
  do {
    run.needsAnotherPass = false;
    const result = await runSyncPass(run);
    if (result.lastSyncAt !== undefined) saveLastProjectSyncTime(run.userId, result.lastSyncAt);
    total = total ? mergeResults(total, result) : result;
  } while (isCurrent(run) && run.needsAnotherPass);
  return total;
}

function mergeResults(before: SyncResult, last: SyncResult): SyncResult {
  const merged: SyncResult = {
    ...last,
    uploaded: before.uploaded + last.uploaded,
    downloaded: before.downloaded + last.downloaded,
    deleted: before.deleted + last.deleted,
    conflicts: before.conflicts + last.conflicts,
    projectIdReplacements: { ...before.projectIdReplacements, ...last.projectIdReplacements },
  };
  return merged.conflicts > 0
    ? { ...merged, ok: false, status: 'partial', message: conflictMessage }
    : merged;
}
