import { loadProject, type PatchAnswer, type ProjectPatch, patchProjectIfUnchanged } from '../projectStore';
import type { SavedProject } from '../savedProject';
import { syncedFields } from '../syncState';
import { addPendingCloudDeletion, forgetSentVersion, noteSentVersion } from '../unsentChanges';
import type { RemoteProject } from './remoteProjectRow';
import { type MutationAnswer, upsertRemoteProject } from './remoteProjects';
import { isCurrent, type Pass, type SyncResult, type SyncRun } from './syncPass';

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

/** Patches the version that the pass read. When it is no longer the stored one, another pass follows. */
function patchVersion(run: SyncRun, { id, updatedAt }: SavedProject, patch: ProjectPatch): PatchAnswer {
  const answer = patchProjectIfUnchanged(id, updatedAt, patch);
  // Not for a refused write: a full store refuses it each time, and the passes would never end.
  if (answer === 'changed' || answer === 'missing') run.needsAnotherPass = true;
  return answer;
}

export function noteSynced(run: SyncRun, project: SavedProject, revision: number) {
  return patchVersion(run, project, syncedFields(project, revision));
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
