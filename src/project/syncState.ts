import { nextTask } from '../core/tasks';
import { listKeys, readJson, readText, removeKey, writeJson } from '../platform/store/keyValueStore';
import { getUserScope } from '../platform/store/userScope';
import { keyPrefix } from './projectChanges';
import {
  type LocalSyncFields,
  localSyncFields,
  type PendingCloudDeletion,
  type SavedProject,
} from './savedProject';

/** Whether the cloud still lacks this version. An upload that stands as under way was interrupted. */
export function hasUnsyncedChanges(project: Pick<SavedProject, 'updatedAt'> & LocalSyncFields): boolean {
  const { syncStatus, cloudRevision, lastSyncedProjectUpdatedAt, updatedAt } = project;
  if (syncStatus && syncStatus !== 'synced') return true;
  if (lastSyncedProjectUpdatedAt === undefined) return cloudRevision === undefined;
  return updatedAt > lastSyncedProjectUpdatedAt;
}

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

/** The sync status after an edit: one that claims to be in step, or on its way there, no longer holds. */
export function editedStatus({ syncStatus, cloudRevision }: LocalSyncFields): LocalSyncFields['syncStatus'] {
  const claimsToBeInStep =
    syncStatus === 'synced' || syncStatus === 'syncing' || (!syncStatus && cloudRevision !== undefined);
  return claimsToBeInStep ? 'pending' : syncStatus;
}

/**
 * The project with the sync fields that it doesn't carry, as the stored record has them. Only the sync sets a status and
 * changes a field with it. Any other save is an edit, and so waits for its upload whatever the clocks say.
 */
export function keepSyncState(project: SavedProject, stored: LocalSyncFields | undefined): SavedProject {
  if (!stored) return project;
  const kept = Object.fromEntries(localSyncFields.map((field) => [field, stored[field]]));
  const isOfSync =
    project.syncStatus !== undefined && localSyncFields.some((field) => project[field] !== stored[field]);
  return { ...kept, ...project, ...(!isOfSync && { syncStatus: editedStatus(stored) }) };
}

// --- Deletions that the cloud has not heard of ---

export function listPendingCloudDeletions(): PendingCloudDeletion[] {
  const prefix = keyPrefix('deletion');
  return listKeys(prefix).map((key) => {
    const id = key.slice(prefix.length);
    const expectedRevision = readJson(key);
    return typeof expectedRevision === 'number' ? { id, expectedRevision } : { id };
  });
}

export function addPendingCloudDeletion(id: string, expectedRevision?: number): boolean {
  return writeJson(keyPrefix('deletion') + id, expectedRevision ?? null);
}

export function clearPendingCloudDeletion(id: string): boolean {
  const key = keyPrefix('deletion') + id;
  return readText(key) !== null && removeKey(key);
}

// --- Uploads whose arrival is not noted on the record yet ---

/** The `updatedAt` of the version that was sent last: the connection was cut, or the user went on editing. */
export function loadSentVersion(id: string): number | undefined {
  const updatedAt = readJson(keyPrefix('sent') + id);
  return typeof updatedAt === 'number' ? updatedAt : undefined;
}

export function noteSentVersion(id: string, updatedAt: number): void {
  writeJson(keyPrefix('sent') + id, updatedAt);
}

export function forgetSentVersion(id: string): void {
  removeKey(keyPrefix('sent') + id);
}

export interface SyncResult {
  /** Only for a pass without errors and conflicts. */
  ok: boolean;
  status: 'synced' | 'partial' | 'disabled' | 'offline' | 'unauthenticated' | 'cancelled' | 'error';
  /** For the user. */
  message: string;
  uploaded: number;
  downloaded: number;
  deleted: number;
  conflicts: number;
  errors: number;
  /** From a project's id to that of the conflict copy that took its place. */
  projectIdReplacements: Record<string, string>;
  /** When a pass finished, in milliseconds since the epoch. */
  lastSyncAt?: number;
}

/** One user's sync, from its first pass to its last. */
export interface SyncRun {
  userId: string;
  /** The user changed: the run ends at its next step. */
  isCancelled: boolean;
  /** Something changed after the pass under way had looked at it. */
  needsAnotherPass: boolean;
}

/** One pass over a user's projects. */
export interface Pass {
  run: SyncRun;
  /** Since when the pass holds the thread. */
  busySince: number;
  result: SyncResult;
}

const longestWorkMs = 8;

/** What a pass answers that had nothing to do; a pass counts on from it. */
export function startResult(): SyncResult {
  return {
    ok: true,
    status: 'synced',
    message: 'Projetos sincronizados.',
    uploaded: 0,
    downloaded: 0,
    deleted: 0,
    conflicts: 0,
    errors: 0,
    projectIdReplacements: {},
  };
}

/** Whether the run still works for the user who is signed in. */
export function isCurrent({ userId, isCancelled }: SyncRun): boolean {
  return !isCancelled && getUserScope() === userId;
}

/** Before each item: lets the screen answer a finger now and then, and tells whether the pass is still wanted. */
export async function goesOn(pass: Pass): Promise<boolean> {
  if (performance.now() - pass.busySince > longestWorkMs) {
    await nextTask();
    pass.busySince = performance.now();
  }
  return isCurrent(pass.run);
}

export const conflictMessage = 'Projetos preservados; existe uma cópia de conflito para revisão.';

export function makeSyncFailure(status: SyncResult['status'], message: string): SyncResult {
  return { ...startResult(), ok: false, status, message, errors: 1 };
}

export const cancelled = () => makeSyncFailure('cancelled', 'Sincronização cancelada.');
