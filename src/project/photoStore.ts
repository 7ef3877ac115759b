import type { DBSchema } from 'idb';
import type { PhotoEntry, PhotoMap } from '../core/records';
import { databaseOpener } from '../platform/store/database';
import { isStoreReadable } from '../platform/store/keyValueStore';
import { isRestoring } from '../platform/store/restoreWrites';
import { getUserScope } from '../platform/store/userScope';
import { isProjectStored } from './projectStore';

/** Photos are large: they stand beside the projects, never in them, and never leave the device. */
interface PhotoDatabase extends DBSchema {
  /** By user, project and survey point. */
  photos: { key: PhotoKey; value: PhotoEntry };
}

type PhotoKey = [user: string, projectId: string, pointId: string];

const openDatabase = databaseOpener<PhotoDatabase>('velunor-project-photos-v1', {
  version: 1,
  upgrade: (database) => {
    database.createObjectStore('photos');
  },
});

const currentUser = () => getUserScope() ?? '';
/** All keys that begin like this: an array sorts after every text. */
const keysOf = (...start: string[]) => IDBKeyRange.bound(start, [...start, []]);

/** Empty when the device has no store for them, or can't read it. */
export function loadPhotos(projectId: string): Promise<PhotoMap> {
  return readPhotos(projectId).catch(() => new Map());
}

async function readPhotos(projectId: string): Promise<PhotoMap> {
  const database = await openDatabase();
  const { store } = database.transaction('photos');
  // One by one: an answer with sixty photos at once would block the page.
  const keys = await store.getAllKeys(keysOf(currentUser(), projectId));
  const photos = await Promise.all(keys.map((key) => store.get(key)));
  return new Map(photos.map((photo) => [photo!.pointId, photo!]));
}

/** Also true when the device can't tell: what it has may be readable later. */
export async function hasPhotos(projectId: string): Promise<boolean> {
  // Where there is no store, there never were any.
  if (typeof indexedDB === 'undefined') return false;
  try {
    const database = await openDatabase();
    return (await database.count('photos', keysOf(currentUser(), projectId))) > 0;
  } catch {
    return true;
  }
}

/** Stores what differs from `before`. False when the device refuses it, which leaves the stored photos as they were. */
export async function savePhotos(projectId: string, before: PhotoMap, after: PhotoMap): Promise<boolean> {
  const user = currentUser();
  try {
    const database = await openDatabase();
    const change = database.transaction('photos', 'readwrite', { durability: 'strict' });
    const changed = [...after].filter(([pointId, photo]) => before.get(pointId) !== photo);
    const deleted = [...before.keys()].filter((pointId) => !after.has(pointId));
    const requests = [
      change.done,
      ...changed.map(([pointId, photo]) => change.store.put(photo, [user, projectId, pointId])),
      ...deleted.map((pointId) => change.store.delete([user, projectId, pointId])),
    ];
    // The page may be gone before the answers come.
    change.commit();
    await Promise.all(requests);
    return true;
  } catch {
    return false;
  }
}

/**
 * Has a copy of the project keep its photos too. False when the device can't read them or has no room for them: with the
 * project they would go for good.
 */
export async function copyPhotos(projectId: string, copyId: string): Promise<boolean> {
  if (typeof indexedDB === 'undefined') return true;
  const photos = await readPhotos(projectId).catch(() => undefined);
  return photos !== undefined && (photos.size === 0 || savePhotos(copyId, new Map(), photos));
}

/** Deletes the photos of the user's projects that are no longer on the device. */
export async function dropOrphanedPhotos(): Promise<void> {
  const user = currentUser();
  // A project that can't be seen now is not gone.
  if (!isStoreReadable() || isRestoring()) return;
  try {
    const database = await openDatabase();
    const keys = await database.getAllKeys('photos', keysOf(user));
    const owners = new Set(keys.map(([, projectId]) => projectId));
    for (const projectId of owners) {
      if (currentUser() !== user || isProjectStored(projectId)) continue;
      await database.delete('photos', keysOf(user, projectId));
    }
  } catch {
    // They are looked for again after the next deletion.
  }
}
