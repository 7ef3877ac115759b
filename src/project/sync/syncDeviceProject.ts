import { copyPhotos } from '../photoStore';
import {
  loadProject,
  loadProjectVersion,
  newProjectId,
  type PatchAnswer,
  type ProjectPatch,
  patchProjectIfUnchanged,
  removeProjectLocally,
  saveProject,
} from '../projectStore';
import { conflictCopy, sameProjectContent } from '../projectVersions';
import type { SavedProject } from '../savedProject';
import {
  addPendingCloudDeletion,
  clearPendingCloudDeletion,
  forgetSentVersion,
  hasUnsyncedChanges,
  isCurrent,
  loadSentVersion,
  noteSentVersion,
  type Pass,
  type SyncResult,
  type SyncRun,
  syncedFields,
} from '../syncState';
import { decideSync } from './decideSync';
import {
  deleteRemoteProject,
  type MutationAnswer,
  type RemoteProject,
  toLocalProject,
  upsertRemoteProject,
} from './remoteProjects';

/** Brings one project of this device in step with its row in the cloud. */
export async function syncDeviceProject(
  pass: Pass,
  project: SavedProject,
  hasPhotos: boolean,
  row?: RemoteProject,
): Promise<void> {
  const { result } = pass;
  const step = decideSync(project, row, {
    sentVersion: loadSentVersion(project.id),
    hasPhotos,
  });
  if (!row || step === 'upload as new') return countUpload(result, await uploadProject(pass, project.id));
  switch (step) {
    case 'upload edit':
      return uploadEdit(pass, project, row);
    case 'note as synced':
      noteSynced(pass.run, project, row.revision);
      return;
    case 'keep both':
      return keepBoth(pass, project, row);
    case 'remove here':
      if (removeProjectLocally(project.id)) result.deleted += 1;
      return;
    case 'take newer':
      return takeNewer(pass, project, row);
    case 'ask for an update':
      askForUpdate(project);
      result.errors += 1;
  }
}

type Upload =
  | { state: 'sent' | 'failed' }
  /** The run ended: another user signed in, or nobody is. */
  | { state: 'cancelled' }
  /** The record changed while it was read; another pass follows. */
  | { state: 'outdated' }
  /** The cloud has a newer version. */
  | { state: 'refused'; newer: RemoteProject };

export function countUpload(result: SyncResult, { state }: Upload): void {
  if (state === 'sent') result.uploaded += 1;
  else if (state === 'failed' || state === 'refused') result.errors += 1;
}

/** Without an expected revision the project is taken to be new to the cloud. */
export async function uploadProject(pass: Pass, id: string, expectedRevision?: number): Promise<Upload> {
  const { run } = pass;
  if (!isCurrent(run)) return { state: 'cancelled' };
  const project = loadProject(id);
  if (!project) {
    run.needsAnotherPass = true;
    return { state: 'outdated' };
  }
  const started = patchVersion(run, project, {
    syncStatus: 'syncing',
    syncError: undefined,
    // Noted before the upload: if its answer is lost, the next one goes on from the revision that the cloud had.
    cloudRevision: expectedRevision,
  });
  if (started !== 'updated') return { state: started === 'refused' ? 'failed' : 'outdated' };
  noteSentVersion(id, project.updatedAt);
  const answer = await upsertRemoteProject(project, expectedRevision);
  pass.busySince = performance.now();
  return isCurrent(run) ? noteAnswer(run, project, answer) : { state: 'cancelled' };
}

/** Patches the version that the pass read. When it is no longer the stored one, another pass follows. */
function patchVersion(run: SyncRun, { id, updatedAt }: SavedProject, patch: ProjectPatch): PatchAnswer {
  const answer = patchProjectIfUnchanged(id, updatedAt, patch);
  // Not for a refused write: a full store refuses it each time, and the passes would never end.
  if (answer === 'changed' || answer === 'missing') run.needsAnotherPass = true;
  return answer;
}

/** Leaves on the record what came of its upload. */
function noteAnswer(run: SyncRun, project: SavedProject, answer: MutationAnswer): Upload {
  const { id } = project;
  if (!answer.ok) {
    patchVersion(run, project, { syncStatus: 'error', syncError: answer.message });
    return { state: 'failed' };
  }
  const { status, revision, conflict } = answer.data;
  if (status === 'success' && revision !== undefined) {
    const noted = noteSynced(run, project, revision);
    if (noted === 'updated') forgetSentVersion(id);
    // The project was deleted here during its upload.
    if (noted === 'missing') addPendingCloudDeletion(id, revision);
    return { state: 'sent' };
  }
  if (status === 'conflict') {
    const syncError = 'Outra versão deste projeto foi salva em outro dispositivo.';
    patchVersion(run, project, { syncStatus: 'conflict', syncError });
    return conflict ? { state: 'refused', newer: conflict } : { state: 'failed' };
  }
  const syncError = 'O projeto não pôde ser confirmado na nuvem.';
  patchVersion(run, project, { syncStatus: 'error', syncError });
  return { state: 'failed' };
}

export function noteSynced(run: SyncRun, project: SavedProject, revision: number) {
  return patchVersion(run, project, syncedFields(project, revision));
}

async function uploadEdit(pass: Pass, project: SavedProject, row: RemoteProject): Promise<void> {
  const upload = await uploadProject(pass, project.id, row.revision);
  if (upload.state === 'refused') await keepBoth(pass, project, upload.newer);
  else countUpload(pass.result, upload);
}

/** What came of keeping both versions. One that failed is tried again by the next pass. */
interface Outcome {
  uploaded: number;
  hasFailed?: true;
}

const failed: Outcome = { uploaded: 0, hasFailed: true };

/**
 * Both versions stay, one as a copy: the device's when the cloud deleted the project, the cloud's otherwise.
 * The copy's id follows from the row, so that a pass that was cut short makes no second copy.
 */
export async function keepBoth(pass: Pass, { id }: SavedProject, row: RemoteProject): Promise<void> {
  const project = isCurrent(pass.run) ? loadProject(id) : undefined;
  const { uploaded, hasFailed } = project ? await keepVersions(pass, project, row) : failed;
  pass.result.conflicts += 1;
  pass.result.uploaded += uploaded;
  if (hasFailed) pass.result.errors += 1;
}

function keepVersions(pass: Pass, project: SavedProject, row: RemoteProject): Promise<Outcome> {
  const { remoteId, revision, deletedAt } = row;
  return deletedAt
    ? moveToCopy(pass, project, `conflict:${remoteId}:deleted:${revision}`, Date.parse(deletedAt))
    : copyRemoteVersion(pass, project, `conflict:${remoteId}:remote:${revision}`, row);
}

/** The cloud's version becomes a copy, and the device's takes its place there. */
async function copyRemoteVersion(
  pass: Pass,
  project: SavedProject,
  copyId: string,
  row: RemoteProject,
): Promise<Outcome> {
  const { id } = project;
  const other = toLocalProject(row, project);
  const savedAt = Date.parse(row.updatedAt) || other?.updatedAt || Date.now();
  const isKept =
    !!loadProject(copyId) ||
    (!!other && saveProject(conflictCopy(other, copyId, other.name.trim() || 'Projeto remoto', savedAt)));
  if (!isKept || !(await uploadCopy(pass, copyId))) return failed;
  if (!loadProject(id)) {
    pass.run.needsAnotherPass = true;
    return { uploaded: 1 };
  }
  const upload = await uploadProject(pass, id, row.revision);
  return upload.state === 'sent' ? { uploaded: 2 } : { uploaded: 1, hasFailed: true };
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
): Promise<Outcome> {
  const { run, result } = pass;
  const { id } = project;
  const copy = conflictCopy(project, copyId, project.name.trim() || 'Projeto', deletedAt);
  const earlier = loadProject(copyId);
  // Another device kept its own version under this id.
  if (earlier && !sameProjectContent(earlier, copy)) copy.id = newProjectId();
  const arePhotosKept = await copyPhotos(id, copy.id);
  if (!isCurrent(run)) return { uploaded: 0 };
  if (loadProjectVersion(id) !== project.updatedAt) {
    run.needsAnotherPass = true;
    return { uploaded: 0 };
  }
  if (!arePhotosKept || !saveProject(copy) || !removeProjectLocally(id)) return failed;
  result.projectIdReplacements[id] = copy.id;
  return (await uploadCopy(pass, copy.id)) ? { uploaded: 1 } : failed;
}

/** Answers whether the cloud has the copy. One that an earlier pass brought there goes on from its revision. */
async function uploadCopy(pass: Pass, copyId: string): Promise<boolean> {
  const copy = loadProject(copyId);
  if (copy && !hasUnsyncedChanges(copy)) return true;
  return (await uploadProject(pass, copyId, copy?.cloudRevision)).state === 'sent';
}

function takeNewer({ result }: Pass, project: SavedProject, row: RemoteProject): void {
  const newer = toLocalProject(row, project);
  if (newer && saveProject(newer)) result.downloaded += 1;
  else result.errors += 1;
}

function askForUpdate(project: SavedProject): void {
  const syncError = 'Atualize o Velunor para abrir a versão salva na nuvem.';
  // Said once: each save would announce a change.
  if (project.syncStatus === 'error' && project.syncError === syncError) return;
  saveProject({ ...project, syncStatus: 'error', syncError });
}

/** Answers whether the deletion is settled; otherwise a later pass tries again. */
export async function deleteInCloud(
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
    const change = answer.ok ? answer.data : undefined;
    const current = change?.conflict && toLocalProject(change.conflict);
    if (current && (loadProject(id) || saveProject(current))) {
      // Another device saved a newer version: it comes back in place of the deletion.
      clearPendingCloudDeletion(id);
      result.downloaded += 1;
      result.conflicts += 1;
      return true;
    }
    if (change?.status !== 'deleted' && change?.status !== 'not_found') {
      result.errors += 1;
      return false;
    }
  }
  clearPendingCloudDeletion(id);
  forgetSentVersion(id);
  result.deleted += 1;
  return true;
}

/** Whether this device itself sent the cloud's version and only missed the answer: then there is no conflict. */
function isOwnUpload({ clientProjectId, project }: RemoteProject): boolean {
  return project !== undefined && project.updatedAt === loadSentVersion(clientProjectId);
}
