import { logClientError } from '../../platform/errorLog';
import { deleteProject, loadProject, removeProjectLocally, saveProject } from '../../project/projectStore';
import type { SavedProject } from '../../project/savedProject';

/** What a division changes among the saved projects. */
export interface ProjectChanges {
  toSave: readonly SavedProject[];
  toDelete: readonly SavedProject[];
}

/** Makes all of the changes, or none when the device has no room for them. */
export function storeChanges({ toSave, toDelete }: ProjectChanges): boolean {
  const before = toSave.map(({ id }) => loadProject(id));
  const refused = toSave.findIndex((project) => !saveProject(project));
  if (refused < 0) {
    for (const { id } of toDelete) deleteProject(id);
    return true;
  }
  logClientError('storage: aplicar subdivisão falhou (cota do localStorage?)');
  // Backwards there is room for each step, since there was on the way here.
  for (let i = refused - 1; i >= 0; i -= 1) {
    const former = before[i];
    // New ones never left the device, so the cloud has nothing to delete.
    if (former) saveProject(former);
    else removeProjectLocally(toSave[i]!.id);
  }
  return false;
}
