import { conflictCopy } from '../conflictCopy';
import { copyPhotos } from '../photoStore';
import {
  loadProject,
  loadProjectVersion,
  newProjectId,
  removeProjectLocally,
  saveProject,
} from '../projectStore';
import { sameProjectContent } from '../sameProjectContent';
import type { SavedProject } from '../savedProject';
import { hasUnsyncedChanges } from '../syncState';
import type { RemoteProject } from './remoteProjectRow';
import { isCurrent, type Pass } from './syncPass';
import { toLocalProject } from './toLocalProject';
import { uploadProject } from './uploadProject';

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
