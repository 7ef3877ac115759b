import { listKeys, readJson, readText, removeKey, writeJson } from '../platform/keyValueStore';
import { keyPrefix } from './keyPrefix';
import type { PendingCloudDeletion } from './savedProject';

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
