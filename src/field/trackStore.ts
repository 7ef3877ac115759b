import type { DBSchema } from 'idb';
import { isRecord } from '../core/isRecord';
import { databaseOpener } from '../platform/database';
import { readJson, readText, removeKey, writeText } from '../platform/keyValueStore';
import { protectWork } from '../platform/storageRoom';
import { userKey } from '../platform/userScope';
import {
  isFiniteNumber,
  normalizeTrackPoint,
  type TakenPhoto,
  type TrackMark,
  type TrackPhoto,
  type TrackPoint,
} from './track';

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
const pointsPerBlock = 256;

/** Where everything stood before it had a store of its own. */
const oldKeys = {
  points: 'velunor:track:v1',
  photos: 'velunor:track-photos:v1',
  marks: 'velunor:track-marks:v1',
} as const;

/** Whose tracks are open: the last points of a walk get into their own store also when somebody else signs in. */
let databaseName: string | undefined;

const openStore = databaseOpener<FieldSchema>(() => (databaseName ??= userKey(firstDatabase)), {
  version: 1,
  upgrade(database) {
    for (const name of ['points', 'photos', 'lists', 'session'] as const) database.createObjectStore(name);
  },
});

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

/** Other windows of the program hear of what changed, except of single points. */
const changes = typeof BroadcastChannel === 'undefined' ? undefined : new BroadcastChannel('velunor-field');

export function onTrackStoreChange(listener: () => void): void {
  if (changes) changes.onmessage = listener;
}

/**
 * Writes and waits until the device has it, so that not even a dead battery takes it back. False when the device
 * refuses; what was stored before stays then.
 */
async function write<Name extends StoreName>(
  name: Name,
  change: (store: Awaited<ReturnType<typeof beginWriting<Name>>>['store']) => Promise<unknown>,
): Promise<boolean> {
  const transaction = await beginWriting(name).catch(() => undefined);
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

async function beginWriting<Name extends StoreName>(name: Name) {
  protectWork();
  return (await openStore()).transaction(name, 'readwrite', { durability: 'strict' });
}

function announce<Answer>(answer: Answer): Answer {
  changes?.postMessage('changed');
  return answer;
}

/** Undefined when the device doesn't hand over what it may hold. */
export async function loadTrackPoints(): Promise<TrackPoint[] | undefined> {
  const old = readOld('points').map(normalizeTrackPoint).filter(isPresent);
  try {
    const database = await openStore();
    const points: TrackPoint[] = [];
    // Block by block, so that reading a long day never holds up a frame.
    for (const key of await database.getAllKeys('points')) {
      const block = (await database.get('points', key)) ?? [];
      points.push(...block.map(normalizeTrackPoint).filter(isPresent));
    }
    if (!old.length) return points;
    const all = [...old, ...points];
    if (await saveTrackPoints(all)) removeKey(oldKeys.points);
    return all;
  } catch {
    return old.length > 0 ? old : undefined;
  }
}

function readOld(name: keyof typeof oldKeys): unknown[] {
  const old = userKey(firstDatabase) === firstDatabase ? readJson(oldKeys[name]) : undefined;
  return Array.isArray(old) ? old : [];
}

function isPresent<Value>(value: Value | null): value is Value {
  return value !== null;
}

/** Stores the track from its first changed point on; false when the device refuses. */
export function saveTrackPoints(points: readonly TrackPoint[], firstChanged = 0): Promise<boolean> {
  const blocks = Math.ceil(points.length / pointsPerBlock);
  return write('points', async (store) => {
    await store.delete(IDBKeyRange.lowerBound(blocks));
    for (let block = Math.floor(firstChanged / pointsPerBlock); block < blocks; block += 1) {
      await store.put(points.slice(block * pointsPerBlock, (block + 1) * pointsPerBlock), block);
    }
  });
}

export async function clearTrackPoints(): Promise<void> {
  removeKey(oldKeys.points);
  announce(await saveTrackPoints([]));
}

/** Undefined when the device doesn't hand over what it may hold. */
export async function loadTrackMarks(): Promise<TrackMark[] | undefined> {
  const old = readOld('marks').filter(isTrackMark);
  try {
    const marks = ((await (await openStore()).get('lists', 'marks')) ?? []).filter(isTrackMark);
    if (!old.length) return marks;
    const all = [...old, ...marks];
    if (await saveTrackMarks(all)) removeKey(oldKeys.marks);
    return all;
  } catch {
    return old.length > 0 ? old : undefined;
  }
}

function isTrackMark(value: unknown): value is TrackMark {
  return isRecord(value) && typeof value.name === 'string' && hasPlace(value) && isFiniteNumber(value.t);
}

function hasPlace({ lat, lon }: Record<string, unknown>): boolean {
  return isFiniteNumber(lat) && isFiniteNumber(lon);
}

export async function saveTrackMarks(marks: readonly TrackMark[]): Promise<boolean> {
  return announce(await write('lists', (store) => store.put([...marks], 'marks')));
}

export async function clearTrackMarks(): Promise<void> {
  removeKey(oldKeys.marks);
  await saveTrackMarks([]);
}

/** Without their pictures, which are read one by one: those of some days together fill a phone's memory. */
export async function loadTrackPhotos(): Promise<TrackPhoto[]> {
  const left = await takeOverOldPhotos();
  try {
    const photos: TrackPhoto[] = [];
    const { store } = (await openStore()).transaction('photos');
    for (let cursor = await store.openCursor(); cursor; cursor = await cursor.continue()) {
      const { dataUrl, ...photo } = cursor.value;
      if (isTrackPhoto(cursor.value)) photos.push(photo);
    }
    return [...left, ...photos];
  } catch {
    return left;
  }
}

/** Answers those that this store has no room for. */
async function takeOverOldPhotos(): Promise<TakenPhoto[]> {
  const left: TakenPhoto[] = [];
  for (const photo of readOld('photos').filter(isTrackPhoto)) {
    if (!(await saveTrackPhoto(photo))) left.push(photo);
  }
  if (left.length === 0) removeKey(oldKeys.photos);
  return left;
}

function isTrackPhoto(value: unknown): value is TakenPhoto {
  return isRecord(value) && typeof value.dataUrl === 'string' && hasPlace(value) && isFiniteNumber(value.t);
}

/** False when the device has no room left; the photos that it holds stay. */
export async function saveTrackPhoto(photo: TakenPhoto): Promise<boolean> {
  return announce(await write('photos', (store) => store.put(photo, photo.t)));
}

/** Changes what stands beside the picture. */
export async function changeTrackPhoto(t: number, change: Partial<TrackPhoto>): Promise<boolean> {
  const isChanged = await write('photos', async (store) => {
    const photo = await store.get(t);
    // Removed in another window.
    if (photo) await store.put({ ...photo, ...change }, t);
  });
  return announce(isChanged);
}

export async function deleteTrackPhoto(t: number): Promise<void> {
  announce(await write('photos', (store) => store.delete(t)));
}

/** The picture of a photo as a data address. */
export async function readTrackPicture({ t, dataUrl }: TrackPhoto): Promise<string | undefined> {
  if (dataUrl) return dataUrl;
  try {
    return (await (await openStore()).get('photos', t))?.dataUrl;
  } catch {
    return undefined;
  }
}

export async function clearTrackPhotos(): Promise<void> {
  removeKey(oldKeys.photos);
  announce(await write('photos', (store) => store.clear()));
}

/** When a recording that was never ended was last seen running. */
export async function loadRecordingAliveAt(): Promise<number | undefined> {
  try {
    return await (await openStore()).get('session', 'aliveAt');
  } catch {
    return undefined;
  }
}

export function noteRecordingAlive(): Promise<boolean> {
  return write('session', (store) => store.put(Date.now(), 'aliveAt'));
}

/** Other windows hear that a recording began or ended. */
export async function markRecording(isRunning: boolean): Promise<void> {
  announce(await (isRunning ? noteRecordingAlive() : write('session', (store) => store.delete('aliveAt'))));
}

/** The window that records hears that this one waits for its turn. */
export function announceWaiting(): void {
  announce(undefined);
}
