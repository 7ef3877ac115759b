import { removeProjectLocally, saveProject } from '../projectStore';
import type { SavedProject } from '../savedProject';
import { loadSentVersion } from '../unsentChanges';
import { decideSync } from './decideSync';
import { keepBoth } from './keepBoth';
import type { RemoteProject } from './remoteProjectRow';
import type { Pass } from './syncPass';
import { toLocalProject } from './toLocalProject';
import { countUpload, noteSynced, uploadProject } from './uploadProject';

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

async function uploadEdit(pass: Pass, project: SavedProject, row: RemoteProject): Promise<void> {
  const upload = await uploadProject(pass, project.id, row.revision);
  if (upload.state === 'refused') await keepBoth(pass, project, upload.newer);
  else countUpload(pass.result, upload);
}
