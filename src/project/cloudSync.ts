import { hasBackend } from '../platform/backend';
import { readBackendUser } from '../platform/backendUser';
import { isOnline } from '../platform/connectivity';
import { readText, writeText } from '../platform/keyValueStore';
import { getUserScope, setUserScope } from '../platform/userScope';
import { decideSync } from './decideSync';
import { keepBoth } from './keepBoth';
import {
  hasUnsyncedChanges,
  listProjectHeads,
  loadProject,
  prepareUserProjectStore,
  removeProjectLocally,
  saveProject,
} from './projectStore';
import {
  deleteRemoteProject,
  listingFailure,
  listRemoteProjects,
  type RemoteProject,
  toLocalProject,
} from './remoteProjects';
import type { SavedProject } from './savedProject';
import { goesOn, isCurrent, type Pass, type SyncResult, type SyncRun, startResult } from './syncPass';
import {
  clearPendingCloudDeletion,
  forgetNewPhotos,
  forgetSentVersion,
  hasNewPhotos,
  listPendingCloudDeletions,
  loadSentVersion,
} from './unsentChanges';
import { countUpload, noteSynced, uploadProject } from './uploadProject';

export type { SyncResult } from './syncPass';

const conflictMessage = 'Projetos preservados; existe uma cópia de conflito para revisão.';
const updateNeededMessage = 'Atualize o Velunor para abrir a versão salva na nuvem.';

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

function makeSyncFailure(status: SyncResult['status'], message: string): SyncResult {
  return { ...startResult(), ok: false, status, message, errors: 1 };
}

const cancelled = () => makeSyncFailure('cancelled', 'Sincronização cancelada.');

async function runPasses(run: SyncRun): Promise<SyncResult> {
  let total: SyncResult | undefined;
  do {
    run.needsAnotherPass = false;
    const result = await runProjectSyncPass(run);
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

/** Why no pass can begin now; none when the user's projects are ready for one. */
async function findHindrance(run: SyncRun): Promise<SyncResult | undefined> {
  if (!hasBackend()) return makeSyncFailure('disabled', 'Sincronização indisponível.');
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

async function runProjectSyncPass(run: SyncRun): Promise<SyncResult> {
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

  /** Each step takes its project's row away; what is left in the end is new to this device. */
  const rowsLeft = new Map(listing.data?.map((row) => [row.clientProjectId, row]));
  const deletedHere = new Set(listPendingCloudDeletions().map((deletion) => deletion.id));
  for (const { id, expectedRevision } of pendingDeletions) {
    if (!(await goesOn(pass))) return cancelled();
    const row = rowsLeft.get(id);
    const isSettled = await deleteInCloud(pass, id, row, expectedRevision);
    if (!isCurrent(run)) return cancelled();
    if (isSettled) rowsLeft.delete(id);
  }
  for (const state of listProjectHeads()) {
    if (!(await goesOn(pass))) return cancelled();
    const { id } = state;
    if (deletedHere.has(id)) continue;
    const row = rowsLeft.get(id);
    // Even if the project was deleted here since the pass began: what is left there is downloaded as new.
    rowsLeft.delete(id);
    if (row && !row.deletedAt) {
      forgetNewPhotos(id);
      if (isInStep(state, row)) continue;
    }
    const project = loadProject(id);
    if (project) await syncDeviceProject(pass, project, row);
  }
  for (const [id, row] of rowsLeft) {
    if (!(await goesOn(pass))) return cancelled();
    if (!deletedHere.has(id) && !row.deletedAt) download(pass, row);
  }
  if (!isCurrent(run)) return cancelled();
  return finish(pass);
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

/** In step since an earlier pass: there is nothing to compare or write. */
function isInStep(state: Parameters<typeof hasUnsyncedChanges>[0], row: RemoteProject): boolean {
  return state.syncStatus === 'synced' && state.cloudRevision === row.revision && !hasUnsyncedChanges(state);
}

function finish({ run, result }: Pass): SyncResult {
  const lastSyncAt = Date.now();
  saveLastProjectSyncTime(run.userId, lastSyncAt);
  if (result.errors === 0 && result.conflicts === 0) return { ...result, lastSyncAt };
  const message =
    result.conflicts > 0 ? conflictMessage : 'Alguns projetos aguardam nova tentativa de sincronização.';
  return { ...result, ok: false, status: 'partial', message, lastSyncAt };
}

/** Whether this device itself sent the cloud's version and only missed the answer: then there is no conflict. */
function isOwnUpload({ clientProjectId, project }: RemoteProject): boolean {
  return project !== undefined && project.updatedAt === loadSentVersion(clientProjectId);
}

/** Answers whether the deletion is settled; otherwise a later pass tries again. */
async function deleteInCloud(
  { run, result }: Pass,
  id: string,
  row: RemoteProject | undefined,
  expectedRevision: number | undefined,
): Promise<boolean> {
  if (row && !row.deletedAt) {
    // An upload of this device whose answer was lost has the first revision; a higher one is an edit of another
    // device.
    const answer = await deleteRemoteProject(id, isOwnUpload(row) ? row.revision : (expectedRevision ?? 1));
    if (!isCurrent(run)) return false;
    const current = answer.data?.conflict && toLocalProject(answer.data.conflict);
    if (current && (loadProject(id) || saveProject(current))) {
      // Another device saved a newer version: it comes back in place of the deletion.
      clearPendingCloudDeletion(id);
      result.downloaded += 1;
      result.conflicts += 1;
      return true;
    }
    if (answer.data?.status !== 'deleted' && answer.data?.status !== 'not_found') {
      result.errors += 1;
      return false;
    }
  }
  clearPendingCloudDeletion(id);
  forgetSentVersion(id);
  result.deleted += 1;
  return true;
}

/** Brings one project of this device in step with its row in the cloud. */
async function syncDeviceProject(pass: Pass, project: SavedProject, row?: RemoteProject): Promise<void> {
  const { result } = pass;
  const decided = decideSync(project, row, loadSentVersion(project.id));
  // A project that was deleted elsewhere is kept when photos were added since: only this device has them.
  const step = decided === 'remove here' && hasNewPhotos(project.id) ? 'keep both' : decided;
  if (!row || step === 'upload as new') {
    countUpload(result, await uploadProject(pass, project.id));
  } else if (step === 'upload edit') {
    await uploadEdit(pass, project, row);
  } else if (step === 'note as synced') {
    noteSynced(pass.run, project, row.revision);
  } else if (step === 'keep both') {
    await keepBoth(pass, project, row);
  } else if (step === 'remove here') {
    if (removeProjectLocally(project.id)) result.deleted += 1;
  } else if (step === 'take newer') {
    const newer = toLocalProject(row, project);
    if (newer && saveProject(newer)) result.downloaded += 1;
    else result.errors += 1;
  } else {
    if (project.syncStatus !== 'error' || project.syncError !== updateNeededMessage) {
      saveProject({ ...project, syncStatus: 'error', syncError: updateNeededMessage });
    }
    result.errors += 1;
  }
}

async function uploadEdit(pass: Pass, project: SavedProject, row: RemoteProject): Promise<void> {
  const upload = await uploadProject(pass, project.id, row.revision);
  if (upload.state === 'refused') await keepBoth(pass, project, upload.newer);
  else countUpload(pass.result, upload);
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
