import type { DBSchema, IDBPObjectStore } from 'idb';
import { databaseOpener } from '../../platform/store/database';
import { readJson, readText, removeKey, writeText } from '../../platform/store/keyValueStore';
import { protectWork } from '../../platform/store/storageRoom';
import { userKey } from '../../platform/store/userScope';
import type { TakenPhoto, TrackMark, TrackPoint } from './track';

/**
 * What a day in the field leaves. The device's small-record store is no place for it: browsers write that one
 * down only once a minute, and its few megabytes are the projects'. Points stand in blocks, so that one more
 * rewrites a few kilobytes and not the whole day.
 */
interface FieldSchema extends DBSchema {
  /** By number of the block. */
  points: { key: number; value: TrackPoint[] };
  /** By the time of the photo. */
  photos: { key: number; value: TakenPhoto };
  lists: { key: 'marks'; value: TrackMark[] };
  /** When the recording was last seen running; nothing while there is none. */
  session: { key: 'aliveAt'; value: number };
}

type StoreName = 'points' | 'photos' | 'lists' | 'session';

const firstDatabase = 'velunor-field';

/** Whose tracks are open: the last points of a walk get into their own store also when somebody else signs in. */
let databaseName: string | undefined;

export const openFieldDatabase = databaseOpener<FieldSchema>(
  () => (databaseName ??= userKey(firstDatabase)),
  {
    version: 1,
    upgrade(database) {
      for (const name of ['points', 'photos', 'lists', 'session'] as const) database.createObjectStore(name);
    },
  },
);

export function areTracksOfOtherUser(): boolean {
  return databaseName !== undefined && databaseName !== userKey(firstDatabase);
}

/** Turns to the tracks of who is signed in now. */
export function openTracksOfUser(): void {
  databaseName = userKey(firstDatabase);
}

/** In whose tracks the way belongs that the phone's recorder holds. */
const recorderKey = 'velunor:track:recorder-of:v1';

export function isRecorderOfOtherUser(): boolean {
  const name = readText(recorderKey);
  return name !== null && name !== databaseName;
}

export function noteRecorderOfUser(): void {
  // Without a name the way is that of whoever is signed in.
  if (!databaseName || !writeText(recorderKey, databaseName)) removeKey(recorderKey);
}

/**
 * Writes and waits until the device has it, so that not even a dead battery takes it back. False when the device
 * refuses; what was stored before stays then.
 */
export async function writeToField<Name extends StoreName>(
  name: Name,
  change: (store: IDBPObjectStore<FieldSchema, [Name], Name, 'readwrite'>) => Promise<unknown>,
): Promise<boolean> {
  protectWork();
  const transaction = await openFieldDatabase()
    .then((database) => database.transaction(name, 'readwrite', { durability: 'strict' }))
    .catch(() => undefined);
  if (!transaction) return false;
  const done = transaction.done.then(
    () => true,
    () => false,
  );
  try {
    await change(transaction.store);
  } catch {
    abort(transaction);
  }
  return done;
}

/** Takes a failed transaction back: else what it had changed before the failure would be kept. */
function abort(transaction: { abort: () => void }): void {
  try {
    transaction.abort();
  } catch {
    // The device did so itself.
  }
}

/** Other windows of the program hear of what changed, except of single points. */
const changes = typeof BroadcastChannel === 'undefined' ? undefined : new BroadcastChannel('velunor-field');

export function onTrackStoreChange(listener: () => void): void {
  if (changes) changes.onmessage = listener;
}

export function announceChange(): void {
  changes?.postMessage('changed');
}

/** Tells the other windows once something was written, or refused. */
export async function announceWritten(writing: Promise<boolean>): Promise<boolean> {
  const isWritten = await writing;
  announceChange();
  return isWritten;
}

/** Where everything stood before it had a database of its own: what the device's first user recorded. */
const oldKeys = {
  points: 'velunor:track:v1',
  photos: 'velunor:track-photos:v1',
  marks: 'velunor:track-marks:v1',
} as const;

export function readOldRecords(name: keyof typeof oldKeys): unknown[] {
  const key = oldKeys[name];
  const old = userKey(key) === key ? readJson(key) : undefined;
  return Array.isArray(old) ? old : [];
}

export function removeOldRecords(name: keyof typeof oldKeys): void {
  removeKey(oldKeys[name]);
}
