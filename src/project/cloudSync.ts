import { nextTask } from '../core/nextTask';
import { hasBackend } from '../platform/backend';
import { readBackendUser } from '../platform/backendUser';
import { isOnline } from '../platform/connectivity';
import { readText, writeText } from '../platform/keyValueStore';
import { getUserScope, setUserScope } from '../platform/userScope';
import { companyImageFields } from './companyImages';
import { conflictCopy } from './conflictCopy';
import { decideSync } from './decideSync';
import { copyPhotos } from './photoStore';
import {
  addPendingCloudDeletion,
  clearPendingCloudDeletion,
  forgetNewPhotos,
  forgetSentVersion,
  hasNewPhotos,
  hasUnsyncedChanges,
  listPendingCloudDeletions,
  listProjectHeads,
  loadProject,
  loadProjectVersion,
  loadSentVersion,
  newProjectId,
  noteSentVersion,
  patchProjectIfUnchanged,
  prepareUserProjectStore,
  removeProjectLocally,
  saveProject,
} from './projectStore';
import {
  deleteRemoteProject,
  listingFailure,
  listRemoteProjects,
  type RemoteProject,
  sameProjectContent,
  upsertRemoteProject,
} from './remoteProjects';
import type { SavedProject } from './savedProject';

export interface SyncResult {
  /** Only for a pass without errors and conflicts. */
  ok: boolean;
  status: 'synced' | 'partial' | 'disabled' | 'offline' | 'unauthenticated' | 'cancelled' | 'error';
  /** For the user. */
  message: string;
  uploaded: number;
  downloaded: number;
  deleted: number;
  conflicts: number;
  errors: number;
  /** From a project's id to that of the conflict copy that took its place. */
  projectIdReplacements: Record<string, string>;
  /** When a pass finished, in milliseconds since the epoch. */
  lastSyncAt?: number;
}

/** One pass over a user's projects. It ends early once the user changed. */
interface Pass {
  userId: string;
  generation: number;
  /** Since when the pass holds the thread. */
  busySince: number;
  result: SyncResult;
}

const conflictMessage = 'Projetos preservados; existe uma cópia de conflito para revisão.';
const updateNeededMessage = 'Atualize o Velunor para abrir a versão salva na nuvem.';
const longestWorkMs = 8;

let syncGeneration = 0;
const runningSyncs = new Map<string, Promise<SyncResult>>();
const usersToRunAgain = new Set<string>();

/** Keeps the user's projects in step with the cloud. A call during a sync joins it and has it run once more. */
export function syncProjects(userId: string): Promise<SyncResult> {
  const user = userId.trim();
  if (!user) return Promise.resolve(makeSyncFailure('unauthenticated', 'Entre na conta para sincronizar.'));
  const running = runningSyncs.get(user);
  if (running) {
    usersToRunAgain.add(user);
    return running;
  }
  const sync = runPasses(user).finally(() => {
    if (runningSyncs.get(user) !== sync) return;
    runningSyncs.delete(user);
    usersToRunAgain.delete(user);
  });
  runningSyncs.set(user, sync);
  return sync;
}

/** Makes every running sync stop at its next step; called whenever the user changes. */
export function cancelProjectSync(): void {
  syncGeneration += 1;
  runningSyncs.clear();
  usersToRunAgain.clear();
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
  return {
    ok: false,
    status,
    message,
    uploaded: 0,
    downloaded: 0,
    deleted: 0,
    conflicts: 0,
    errors: 1,
    projectIdReplacements: {},
  };
}

const cancelled = () => makeSyncFailure('cancelled', 'Sincronização cancelada.');

async function runPasses(userId: string): Promise<SyncResult> {
  const generation = syncGeneration;
  let total: SyncResult | undefined;
  do {
    usersToRunAgain.delete(userId);
    const result = await runProjectSyncPass(userId, generation);
    total = total ? mergeResults(total, result) : result;
  } while (generation === syncGeneration && getUserScope() === userId && usersToRunAgain.has(userId));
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

async function runProjectSyncPass(userId: string, generation: number): Promise<SyncResult> {
  if (!hasBackend()) return makeSyncFailure('disabled', 'Sincronização indisponível.');
  if (!isOnline()) {
    return makeSyncFailure('offline', 'Sem internet. Os projetos continuam salvos neste aparelho.');
  }
  const currentUser = await readBackendUser().catch(() => undefined);
  if (generation !== syncGeneration) return cancelled();
  // A backend that can't be reached says nothing about the session: whoever signed out for it couldn't come back.
  if (currentUser === undefined) return makeSyncFailure('error', listingFailure);
  if (currentUser?.id !== userId) {
    return makeSyncFailure('unauthenticated', 'Entre novamente na conta para sincronizar.');
  }
  if (getUserScope() !== userId) setUserScope(userId);
  prepareUserProjectStore(userId);

  const pass: Pass = {
    userId,
    generation,
    busySince: performance.now(),
    result: {
      ...makeSyncFailure('synced', 'Projetos sincronizados.'),
      ok: true,
      errors: 0,
    },
  };
  // Read before the listing. A project that is deleted while the listing is on its way waits for the next pass: its
  // upload may have arrived only after it.
  const pendingDeletions = listPendingCloudDeletions();
  const listing = await listRemoteProjects(listKnownRevisions());
  if (!isCurrent(pass)) return cancelled();
  if (!listing.ok) return makeSyncFailure('error', listing.message);

  const rows = new Map(listing.data?.map((row) => [row.clientProjectId, row]));
  const deletedHere = new Set(listPendingCloudDeletions().map((deletion) => deletion.id));
  for (const { id, expectedRevision } of pendingDeletions) {
    if (!(await goesOn(pass))) return cancelled();
    await deleteInCloud(pass, rows, id, expectedRevision);
    if (!isCurrent(pass)) return cancelled();
  }
  for (const state of listProjectHeads()) {
    if (!(await goesOn(pass))) return cancelled();
    const { id } = state;
    const row = rows.get(id);
    if (deletedHere.has(id)) continue;
    if (row && !row.deletedAt) forgetNewPhotos(id);
    if (row && !row.deletedAt && isInStep(state, row)) {
      rows.delete(id);
      continue;
    }
    // Taken off the list even if the project was deleted here since the pass began: what is left there is downloaded
    // as new.
    rows.delete(id);
    const project = loadProject(id);
    if (project) await syncDeviceProject(pass, project, row);
  }
  for (const [id, row] of rows) {
    if (!(await goesOn(pass))) return cancelled();
    if (!deletedHere.has(id) && !row.deletedAt) download(pass, row);
  }
  if (!isCurrent(pass)) return cancelled();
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

function finish({ userId, result }: Pass): SyncResult {
  const lastSyncAt = Date.now();
  saveLastProjectSyncTime(userId, lastSyncAt);
  if (result.errors === 0 && result.conflicts === 0) return { ...result, lastSyncAt };
  const message =
    result.conflicts > 0 ? conflictMessage : 'Alguns projetos aguardam nova tentativa de sincronização.';
  return { ...result, ok: false, status: 'partial', message, lastSyncAt };
}

function isCurrent({ userId, generation }: Pass): boolean {
  return generation === syncGeneration && getUserScope() === userId;
}

/** Before each item: lets the screen answer a finger now and then, and tells whether the pass is still wanted. */
async function goesOn(pass: Pass): Promise<boolean> {
  if (performance.now() - pass.busySince > longestWorkMs) {
    await nextTask();
    pass.busySince = performance.now();
  }
  return isCurrent(pass);
}

/** Whether this device itself sent the cloud's version and only missed the answer: then there is no conflict. */
function isOwnUpload({ clientProjectId, project }: RemoteProject): boolean {
  return project !== undefined && project.updatedAt === loadSentVersion(clientProjectId);
}

async function deleteInCloud(
  pass: Pass,
  rows: Map<string, RemoteProject>,
  id: string,
  expectedRevision: number | undefined,
): Promise<void> {
  const { result } = pass;
  const row = rows.get(id);
  if (row && !row.deletedAt) {
    // An upload of this device whose answer was lost has the first revision; a higher one is an edit of another
    // device.
    const answer = await deleteRemoteProject(id, isOwnUpload(row) ? row.revision : (expectedRevision ?? 1));
    if (!isCurrent(pass)) return;
    const current = answer.data?.conflict && toLocalProject(answer.data.conflict);
    if (current && (loadProject(id) || saveProject(current))) {
      // Another device saved a newer version: it comes back in place of the deletion.
      clearPendingCloudDeletion(id);
      rows.delete(id);
      result.downloaded += 1;
      result.conflicts += 1;
      return;
    }
    if (answer.data?.status !== 'deleted' && answer.data?.status !== 'not_found') {
      result.errors += 1;
      return;
    }
  }
  clearPendingCloudDeletion(id);
  forgetSentVersion(id);
  rows.delete(id);
  result.deleted += 1;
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
    noteSynced(pass, project, row.revision);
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
  if (upload.conflict) await keepBoth(pass, project, upload.conflict);
  else countUpload(pass.result, upload);
}

function download({ userId, result }: Pass, row: RemoteProject): void {
  // The project changed on this device since the listing was asked for.
  if (row.isKnown || loadProject(row.clientProjectId)) {
    usersToRunAgain.add(userId);
    return;
  }
  const project = toLocalProject(row);
  if (project && saveProject(project)) result.downloaded += 1;
  else result.errors += 1;
}

/** The row's project as this device stores it, with the images of the version it had before. */
function toLocalProject(row: RemoteProject, before?: SavedProject): SavedProject | undefined {
  if (!row.project) return undefined;
  const companyInfo = { ...row.project.snapshot.companyInfo };
  for (const field of companyImageFields) {
    companyInfo[field] = before?.snapshot.companyInfo[field] ?? '';
  }
  return {
    ...row.project,
    snapshot: { ...row.project.snapshot, companyInfo },
    id: row.clientProjectId,
    cloudRevision: row.revision,
    syncStatus: 'synced',
    syncError: undefined,
    lastSyncedAt: Date.now(),
    lastSyncedProjectUpdatedAt: row.project.updatedAt,
  };
}

// --- Uploads ---

interface Upload {
  ok: boolean;
  /** The record changed while it was read; another pass follows. */
  retry?: boolean;
  /** The newer row for which the cloud refused the upload. */
  conflict?: RemoteProject;
}

function countUpload(result: SyncResult, upload: Upload): void {
  if (upload.ok) result.uploaded += 1;
  else if (!upload.retry) result.errors += 1;
}

/** Patches the version that the pass read. When it is no longer the stored one, another pass follows. */
function patchVersion(
  { userId }: Pass,
  { id, updatedAt }: SavedProject,
  patch: Parameters<typeof patchProjectIfUnchanged>[2],
): 'updated' | 'changed' | 'missing' | 'refused' {
  const answer = patchProjectIfUnchanged(id, updatedAt, patch);
  if (answer === 'updated') return answer;
  // A full store refuses the write each time: running again for it would never end.
  if (answer === 'changed' && loadProject(id)?.updatedAt === updatedAt) return 'refused';
  usersToRunAgain.add(userId);
  return answer;
}

function noteSynced(pass: Pass, project: SavedProject, revision: number) {
  return patchVersion(pass, project, {
    cloudRevision: revision,
    syncStatus: 'synced',
    syncError: undefined,
    lastSyncedAt: Date.now(),
    lastSyncedProjectUpdatedAt: project.updatedAt,
  });
}

async function uploadProject(pass: Pass, id: string, expectedRevision?: number): Promise<Upload> {
  if (!isCurrent(pass)) return { ok: false };
  const project = loadProject(id);
  const started =
    project &&
    patchVersion(pass, project, {
      syncStatus: 'syncing',
      syncError: undefined,
      // Noted before the upload: if its answer is lost, the next one goes on from the revision that the cloud had.
      cloudRevision: expectedRevision,
    });
  if (!project || started !== 'updated') {
    if (!project) usersToRunAgain.add(pass.userId);
    return { ok: false, retry: started !== 'refused' };
  }
  noteSentVersion(id, project.updatedAt);
  const { data, message } = await upsertRemoteProject(project, expectedRevision);
  pass.busySince = performance.now();
  if (!isCurrent(pass)) return { ok: false };
  if (data?.status === 'success' && data.revision !== undefined) {
    const noted = noteSynced(pass, project, data.revision);
    if (noted === 'updated') forgetSentVersion(id);
    // The project was deleted here during its upload.
    if (noted === 'missing') addPendingCloudDeletion(id, data.revision);
    return { ok: true };
  }
  if (data?.status === 'conflict') {
    patchVersion(pass, project, {
      syncStatus: 'conflict',
      syncError: 'Outra versão deste projeto foi salva em outro dispositivo.',
    });
    return { ok: false, conflict: data.conflict };
  }
  const syncError = data ? 'O projeto não pôde ser confirmado na nuvem.' : message || 'Falha ao sincronizar.';
  patchVersion(pass, project, { syncStatus: 'error', syncError });
  return { ok: false };
}

// --- Conflicts ---

/**
 * Both versions stay, one as a copy: the device's when the cloud deleted the project, the cloud's otherwise.
 * The copy's id follows from the row, so that a pass that was cut short makes no second copy.
 */
async function keepBoth(pass: Pass, { id }: SavedProject, row: RemoteProject): Promise<void> {
  const { result } = pass;
  result.conflicts += 1;
  const project = isCurrent(pass) ? loadProject(id) : undefined;
  if (!project) {
    result.errors += 1;
    return;
  }
  const copyId = `conflict:${row.remoteId}:${row.deletedAt ? 'deleted' : 'remote'}:${row.revision}`;
  if (row.deletedAt) {
    await moveToCopy(pass, project, copyId, Date.parse(row.deletedAt));
    return;
  }
  const other = toLocalProject(row, project);
  const savedAt = Date.parse(row.updatedAt) || other?.updatedAt || Date.now();
  const isKept =
    !!loadProject(copyId) ||
    (!!other && saveProject(conflictCopy(other, copyId, other.name.trim() || 'Projeto remoto', savedAt)));
  if (!isKept || !(await uploadCopy(pass, copyId)).ok) {
    result.errors += 1;
    return;
  }
  result.uploaded += 1;
  if (!loadProject(id)) {
    usersToRunAgain.add(pass.userId);
    return;
  }
  if ((await uploadProject(pass, id, row.revision)).ok) result.uploaded += 1;
  else result.errors += 1;
}

/**
 * A project that was edited here and deleted elsewhere goes on under another id, with the photos that only this
 * device has.
 */
async function moveToCopy(
  pass: Pass,
  project: SavedProject,
  copyId: string,
  deletedAt: number,
): Promise<void> {
  const { userId, result } = pass;
  const { id } = project;
  const copy = conflictCopy(project, copyId, project.name.trim() || 'Projeto', deletedAt);
  const earlier = loadProject(copyId);
  // Another device kept its own version under this id.
  if (earlier && !sameProjectContent(earlier, copy)) copy.id = newProjectId();
  const arePhotosKept = await copyPhotos(id, copy.id);
  if (!isCurrent(pass)) return;
  if (loadProjectVersion(id) !== project.updatedAt) {
    usersToRunAgain.add(userId);
    return;
  }
  if (!arePhotosKept || !saveProject(copy) || !removeProjectLocally(id)) {
    result.errors += 1;
    return;
  }
  result.projectIdReplacements[id] = copy.id;
  if ((await uploadCopy(pass, copy.id)).ok) result.uploaded += 1;
  else result.errors += 1;
}

/** A copy that an earlier pass brought to the cloud goes on from the revision it has there. */
async function uploadCopy(pass: Pass, copyId: string): Promise<Upload> {
  const copy = loadProject(copyId);
  if (copy && !hasUnsyncedChanges(copy)) return { ok: true };
  return uploadProject(pass, copyId, copy?.cloudRevision);
}
