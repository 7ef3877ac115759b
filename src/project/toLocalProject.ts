import { companyImageFields } from './companyImages';
import type { RemoteProject } from './remoteProjectRow';
import type { SavedProject } from './savedProject';

/** What a project says of itself once device and cloud hold the same version of it. */
export function syncedFields({ updatedAt }: SavedProject, revision: number) {
  return {
    cloudRevision: revision,
    syncStatus: 'synced',
    syncError: undefined,
    lastSyncedAt: Date.now(),
    lastSyncedProjectUpdatedAt: updatedAt,
  } as const;
}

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
