/*
 * Settles one project against its cloud row. The decision draws on the record, the row and the
 * version last sent, and a single branch then carries it out. Callers get no answer: outcomes land
 * in the counters of the pass's shared result.
 */
import { decideSync } from './decideSync';
import { keepBoth } from './keepBoth';
import { removeProjectLocally, saveProject } from './projectStore';
import { type RemoteProject, toLocalProject } from './remoteProjects';
import type { SavedProject } from './savedProject';
import type { Pass } from './syncPass';
import { hasNewPhotos, loadSentVersion } from './unsentChanges';
import { countUpload, noteSynced, uploadProject } from './uploadProject';

const updateNeededMessage = 'Atualize o Velunor para abrir a versão salva na nuvem.';

/** Brings one project of this device in step with its row in the cloud. */
export async function syncDeviceProject(
  pass: Pass,
  project: SavedProject,
  row?: RemoteProject,
): Promise<void> {
  const { result } = pass;
  const decided = decideSync(project, row, loadSentVersion(project.id));
  // A project that was deleted elsewhere is kept when photos were added since: only this device has them.
  const step = decided === 'remove here' && hasNewPhotos(project.id) ? 'keep both' : decided;
  // Testing the row first also narrows its type, so the branches below can read it. No revision is
  // passed here, which marks the project as new to the cloud.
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
    // A row without a project yields undefined and counts as an error, like a failed save.
    if (newer && saveProject(newer)) result.downloaded += 1;
    else result.errors += 1;
  } else {
    // The stored message doubles as a marker: later passes skip the save but still count the
    // error.
    if (project.syncStatus !== 'error' || project.syncError !== updateNeededMessage) {
      saveProject({ ...project, syncStatus: 'error', syncError: updateNeededMessage });
    }
    result.errors += 1;
  }
}

async function uploadEdit(pass: Pass, project: SavedProject, row: RemoteProject): Promise<void> {
  const upload = await uploadProject(pass, project.id, row.revision);
  // The refusal brings the row that overtook the one read earlier: if revision 4 was expected and
  // the cloud holds 5, both are kept against 5.
  if (upload.state === 'refused') await keepBoth(pass, project, upload.newer);
  else countUpload(pass.result, upload);
}
