import { type LocalSyncFields, localSyncFields, type SavedProject } from './savedProject';

/** Whether the cloud still lacks this version. An upload that stands as under way was interrupted. */
export function hasUnsyncedChanges(project: Pick<SavedProject, 'updatedAt'> & LocalSyncFields): boolean {
  const { syncStatus, cloudRevision, lastSyncedProjectUpdatedAt, updatedAt } = project;
  if (syncStatus && syncStatus !== 'synced') return true;
  if (lastSyncedProjectUpdatedAt === undefined) return cloudRevision === undefined;
  return updatedAt > lastSyncedProjectUpdatedAt;
}

/** What a stored record knows of its sync, each field present. */
export function pickSyncFields(stored: LocalSyncFields | undefined): LocalSyncFields {
  return Object.fromEntries(localSyncFields.map((field) => [field, stored?.[field]]));
}

/**
 * Whether a save comes from the sync: it has a status, and some field differs from the stored record's. An edit made from
 * that record may carry the same fields along.
 */
export function bringsSyncNews(saved: LocalSyncFields, stored: LocalSyncFields): boolean {
  return saved.syncStatus !== undefined && localSyncFields.some((field) => saved[field] !== stored[field]);
}

/** The sync status after an edit: one that claims to be in step, or on its way there, no longer holds. */
export function editedStatus({ syncStatus, cloudRevision }: LocalSyncFields): LocalSyncFields['syncStatus'] {
  const claimsToBeInStep =
    syncStatus === 'synced' || syncStatus === 'syncing' || (!syncStatus && cloudRevision !== undefined);
  return claimsToBeInStep ? 'pending' : syncStatus;
}
