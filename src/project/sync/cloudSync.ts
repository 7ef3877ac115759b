import { readBackendUser } from '../../platform/backend/askBackend';
import { hasBackend } from '../../platform/backend/backend';
import { isOnline } from '../../platform/network/connectivity';
import { readText, writeText } from '../../platform/store/keyValueStore';
import { getUserScope, setUserScope } from '../../platform/store/userScope';
import { hasPhotos } from '../photoStore';
import { listProjectHeads, loadProject, prepareUserProjectStore, saveProject } from '../projectStore';
import type { ProjectHead } from '../projectText';
import type { PendingCloudDeletion } from '../savedProject';
import {
  cancelled,
  conflictMessage,
  goesOn,
  hasUnsyncedChanges,
  isCurrent,
  listPendingCloudDeletions,
  makeSyncFailure,
  type Pass,
  type SyncResult,
  type SyncRun,
  startResult,
} from '../syncState';
import {
  listingFailure,
  listRemoteProjects,
  noBackend,
  type RemoteProject,
  toLocalProject,
} from './remoteProjects';
import { deleteInCloud, syncDeviceProject } from './syncDeviceProject';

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

async function runPasses(run: SyncRun): Promise<SyncResult> {
  let total: SyncResult | undefined;
  do {
    run.needsAnotherPass = false;
    const result = await runProjectSyncPass(run);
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

/** Brings the user's projects on this device and in the cloud in step, once. */
export async function runProjectSyncPass(run: SyncRun): Promise<SyncResult> {
  const hindrance = await findHindrance(run);
  if (hindrance) return hindrance;
  if (getUserScope() !== run.userId) setUserScope(run.userId);
  prepareUserProjectStore(run.userId);

  const pass: Pass = { run, busySince: performance.now(), result: startResult() };
  // Read before the listing. A project that is deleted while the listing is on its way waits for the next pass: its
  // upload may have arrived only after it.
  const pendingDeletions = listPendingCloudDeletions();
  const listing = await listRemoteProjects(listKnownRevisions());
  if (!isCurrent(run)) return cancelled();
  if (!listing.ok) return makeSyncFailure('error', listing.message);

  const listed: Listed = {
    rowsLeft: new Map(listing.data.map((row) => [row.clientProjectId, row])),
    deletedHere: new Set(listPendingCloudDeletions().map(({ id }) => id)),
  };
  const isWhole =
    (await sendDeletions(pass, listed, pendingDeletions)) &&
    (await syncDeviceProjects(pass, listed)) &&
    (await downloadNewProjects(pass, listed));
  return isWhole && isCurrent(run) ? finish(pass) : cancelled();
}

/** Why no pass can begin now; none when the user's projects are ready for one. */
async function findHindrance(run: SyncRun): Promise<SyncResult | undefined> {
  if (!hasBackend()) return makeSyncFailure('disabled', noBackend);
  if (!isOnline()) {
    return makeSyncFailure('offline', 'Sem internet. Os projetos continuam salvos neste aparelho.');
  }
  const currentUser = await readBackendUser().catch(() => undefined);
  if (run.isCancelled) return cancelled();
  // A backend that can't be reached says nothing about the session: whoever signed out for it couldn't come back.
  if (currentUser === undefined) return makeSyncFailure('error', listingFailure);
  if (currentUser?.id !== run.userId) {
    return makeSyncFailure('unauthenticated', 'Entre novamente na conta para sincronizar.');
  }
  return undefined;
}

/** 0 means that the device neither received the project nor sent it whole: the cloud has to send its version. */
function listKnownRevisions(): Record<string, number> {
  return Object.fromEntries(
    listProjectHeads().map(({ id, cloudRevision, syncStatus }) => [
      id,
      syncStatus === 'error' || syncStatus === 'conflict' ? 0 : (cloudRevision ?? 0),
    ]),
  );
}

interface Listed {
  /** Each step takes its project's row away; what is left in the end is new to this device. */
  rowsLeft: Map<string, RemoteProject>;
  deletedHere: ReadonlySet<string>;
}

/** Like the next steps it answers false when the run has ended meanwhile. */
async function sendDeletions(
  pass: Pass,
  { rowsLeft }: Listed,
  deletions: readonly PendingCloudDeletion[],
): Promise<boolean> {
  for (const { id, expectedRevision } of deletions) {
    if (!(await goesOn(pass))) return false;
    const isSettled = await deleteInCloud(pass, id, rowsLeft.get(id), expectedRevision);
    if (!isCurrent(pass.run)) return false;
    if (isSettled) rowsLeft.delete(id);
  }
  return true;
}

async function syncDeviceProjects(pass: Pass, { rowsLeft, deletedHere }: Listed): Promise<boolean> {
  for (const state of listProjectHeads()) {
    if (!(await goesOn(pass))) return false;
    const { id } = state;
    if (deletedHere.has(id)) continue;
    const row = rowsLeft.get(id);
    // Even if the project was deleted here since the pass began: what is left there is downloaded as new.
    rowsLeft.delete(id);
    if (row && !row.deletedAt && isInStep(state, row)) continue;
    const arePhotosAtStake = !!row?.deletedAt && (await hasPhotos(id));
    if (!isCurrent(pass.run)) return false;
    const project = loadProject(id);
    if (project) await syncDeviceProject(pass, project, arePhotosAtStake, row);
  }
  return true;
}

/** In step since an earlier pass: there is nothing to compare or write. */
function isInStep(state: ProjectHead, row: RemoteProject): boolean {
  return state.syncStatus === 'synced' && state.cloudRevision === row.revision && !hasUnsyncedChanges(state);
}

async function downloadNewProjects(pass: Pass, { rowsLeft, deletedHere }: Listed): Promise<boolean> {
  for (const [id, row] of rowsLeft) {
    if (!(await goesOn(pass))) return false;
    if (!deletedHere.has(id) && !row.deletedAt) download(pass, row);
  }
  return true;
}

function download({ run, result }: Pass, row: RemoteProject): void {
  // The project changed on this device since the listing was asked for.
  if (row.isKnown || loadProject(row.clientProjectId)) {
    run.needsAnotherPass = true;
    return;
  }
  const project = toLocalProject(row);
  if (project && saveProject(project)) result.downloaded += 1;
  else result.errors += 1;
}

function finish({ result }: Pass): SyncResult {
  const lastSyncAt = Date.now();
  if (result.errors === 0 && result.conflicts === 0) return { ...result, lastSyncAt };
  const message =
    result.conflicts > 0 ? conflictMessage : 'Alguns projetos aguardam nova tentativa de sincronização.';
  return { ...result, ok: false, status: 'partial', message, lastSyncAt };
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
