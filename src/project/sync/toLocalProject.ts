import { companyImageFields } from '../companyImages';
import type { SavedProject } from '../savedProject';
import { syncedFields } from '../syncState';
import type { RemoteProject } from './remoteProjectRow';

/** The row's project as this device stores it, with the images of the version it had before. */
export function toLocalProject(row: RemoteProject, before?: SavedProject): SavedProject | undefined {
  if (!row.project) return undefined;
  const companyInfo = { ...row.project.snapshot.companyInfo };
  for (const field of companyImageFields) {
    companyInfo[field] = before?.snapshot.companyInfo[field] ?? '';
  }
  return {
    ...row.project,
    snapshot: { ...row.project.snapshot, companyInfo },
    id: row.clientProjectId,
    ...syncedFields(row.project, row.revision),
  };
}
