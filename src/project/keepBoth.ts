import { conflictCopy } from './conflictCopy';
import { copyPhotos } from './photoStore';
import {
  loadProject,
  loadProjectVersion,
  newProjectId,
  removeProjectLocally,
  saveProject,
} from './projectStore';
import type { RemoteProject } from './remoteProjectRow';
import { sameProjectContent } from './sameProjectContent';
import type { SavedProject } from './savedProject';
import { isCurrent, type Pass } from './syncPass';
import { hasUnsyncedChanges } from './syncState';
import { toLocalProject } from './toLocalProject';
import { uploadProject } from './uploadProject';

/**
 * Both versions stay, one as a copy: the device's when the cloud deleted the project, the cloud's otherwise.
 * The copy's id follows from the row, so that a pass that was cut short makes no second copy.
 */
export async function keepBoth(pass: Pass, { id }: SavedProject, row: RemoteProject): Promise<void> {
  const { run, result } = pass;
  result.conflicts += 1;
  const project = isCurrent(run) ? loadProject(id) : undefined;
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
  if (!isKept || !(await uploadCopy(pass, copyId))) {
    result.errors += 1;
    return;
  }
  result.uploaded += 1;
  if (!loadProject(id)) {
    run.needsAnotherPass = true;
    return;
  }
  const upload = await uploadProject(pass, id, row.revision);
  if (upload.state === 'sent') result.uploaded += 1;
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
  const { run, result } = pass;
  const { id } = project;
  const copy = conflictCopy(project, copyId, project.name.trim() || 'Projeto', deletedAt);
  const earlier = loadProject(copyId);
  // Another device kept its own version under this id.
  if (earlier && !sameProjectContent(earlier, copy)) copy.id = newProjectId();
  const arePhotosKept = await copyPhotos(id, copy.id);
  if (!isCurrent(run)) return;
  if (loadProjectVersion(id) !== project.updatedAt) {
    run.needsAnotherPass = true;
    return;
  }
  if (!arePhotosKept || !saveProject(copy) || !removeProjectLocally(id)) {
    result.errors += 1;
    return;
  }
  result.projectIdReplacements[id] = copy.id;
  if (await uploadCopy(pass, copy.id)) result.uploaded += 1;
  else result.errors += 1;
}

/** Answers whether the cloud has the copy. One that an earlier pass brought there goes on from its revision. */
async function uploadCopy(pass: Pass, copyId: string): Promise<boolean> {
  const copy = loadProject(copyId);
  if (copy && !hasUnsyncedChanges(copy)) return true;
  return (await uploadProject(pass, copyId, copy?.cloudRevision)).state === 'sent';
}
