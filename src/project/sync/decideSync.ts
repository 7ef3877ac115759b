import { sameProjectContent } from '../projectVersions';
import type { SavedProject } from '../savedProject';
import { hasUnsyncedChanges } from '../syncState';
import type { RemoteProject } from './remoteProjects';

/** What brings a project of this device and its row in the cloud in step. */
export type SyncStep =
  | 'upload as new'
  | 'upload edit'
  | 'note as synced'
  | 'ask for an update'
  | 'take newer'
  | 'remove here'
  | 'keep both';

/** What this device knows of the project beside its record. */
interface DeviceNotes {
  /** Last sent, without noting that it arrived: finding that in the cloud is no conflict. */
  sentVersion: number | undefined;
  /** They never leave the device: with the project they would go for good. */
  hasPhotos: boolean;
}

export function decideSync(
  project: SavedProject,
  row: RemoteProject | undefined,
  { sentVersion, hasPhotos }: DeviceNotes,
): SyncStep {
  if (!row) return 'upload as new';
  const isEdited = hasUnsyncedChanges(project);
  if (row.isKnown && !row.deletedAt) return isEdited ? 'upload edit' : 'note as synced';
  // Never overwritten: a newer program wrote it.
  if (!row.project && !row.isKnown) return 'ask for an update';
  if (row.deletedAt) return isEdited || hasPhotos ? 'keep both' : 'remove here';
  if (row.project && sameProjectContent(project, row.project)) return 'note as synced';
  if (isEdited) {
    const isSameBase = project.cloudRevision === row.revision || row.project?.updatedAt === sentVersion;
    return isSameBase ? 'upload edit' : 'keep both';
  }
  const isOlder = project.cloudRevision !== undefined && project.cloudRevision < row.revision;
  return isOlder ? 'take newer' : 'keep both';
}
