import { loadProject, saveProject } from '../projectStore';
import { clearPendingCloudDeletion, forgetSentVersion, loadSentVersion } from '../unsentChanges';
import type { RemoteProject } from './remoteProjectRow';
import { deleteRemoteProject } from './remoteProjects';
import { isCurrent, type Pass } from './syncPass';
import { toLocalProject } from './toLocalProject';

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
