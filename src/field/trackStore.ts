import { type DBSchema, type IDBPDatabase, openDB } from 'idb';
import { isRecord } from '../core/isRecord';
import { readJson, removeKey, writeJson } from '../platform/keyValueStore';
import {
  isFiniteNumber,
  normalizeTrackPoint,
  type TrackMark,
  type TrackPhoto,
  type TrackPoint,
} from './track';

/**
 * A day's track and its photos are too large for the device's small-record store, which the projects need.
 * Points are stored in blocks, so that one more point rewrites a few kilobytes and not the whole day.
 */
interface FieldSchema extends DBSchema {
  /** By number of the block. */
  points: { key: number; value: TrackPoint[] };
  /** By the time of the photo. */
  photos: { key: number; value: TrackPhoto };
}

const pointsPerBlock = 256;
const maxPhotos = 30;

/** Where both stood before they had a store of their own. */
const oldTrackKey = 'velunor:track:v1';
const oldPhotosKey = 'velunor:track-photos:v1';
const marksKey = 'velunor:track-marks:v1';

let opened: Promise<IDBPDatabase<FieldSchema>> | undefined;

function openStore(): Promise<IDBPDatabase<FieldSchema>> {
  opened ??= openDB<FieldSchema>('velunor-field', 1, {
    upgrade(database) {
      database.createObjectStore('points');
      database.createObjectStore('photos');
    },
    terminated: forget,
  });
  opened.catch(forget);
  return opened;
}

function forget(): void {
  opened = undefined;
}

export async function loadTrackPoints(): Promise<TrackPoint[]> {
  const old = readJson(oldTrackKey);
  try {
    const database = await openStore();
    const points: TrackPoint[] = [];
    // Block by block, so that reading a long day never holds up a frame.
    for (const key of await database.getAllKeys('points')) {
      points.push(...normalizeAll((await database.get('points', key)) ?? []));
    }
    if (!Array.isArray(old)) return points;
    const all = [...normalizeAll(old), ...points];
    if (await saveTrackPoints(all)) removeKey(oldTrackKey);
    return all;
  } catch {
    return normalizeAll(Array.isArray(old) ? old : []);
  }
}

function normalizeAll(values: readonly unknown[]): TrackPoint[] {
  return values.map(normalizeTrackPoint).filter((point) => point !== null);
}

/** Stores the track from its first changed point on; false when the device refuses. */
export async function saveTrackPoints(points: readonly TrackPoint[], firstChanged = 0): Promise<boolean> {
  try {
    const transaction = (await openStore()).transaction('points', 'readwrite');
    const { store } = transaction;
    const firstBlock = Math.floor(firstChanged / pointsPerBlock);
    const blocks = Math.ceil(points.length / pointsPerBlock);
    const writes: Promise<unknown>[] = [store.delete(IDBKeyRange.lowerBound(blocks))];
    for (let block = firstBlock; block < blocks; block += 1) {
      writes.push(store.put(points.slice(block * pointsPerBlock, (block + 1) * pointsPerBlock), block));
    }
    await Promise.all([...writes, transaction.done]);
    return true;
  } catch {
    return false;
  }
}

export async function clearTrackPoints(): Promise<void> {
  removeKey(oldTrackKey);
  await saveTrackPoints([]);
}

export function loadTrackMarks(): TrackMark[] {
  const stored = readJson(marksKey);
  return Array.isArray(stored) ? stored.filter(isTrackMark) : [];
}

function isTrackMark(value: unknown): value is TrackMark {
  return isRecord(value) && typeof value.name === 'string' && hasPlace(value) && isFiniteNumber(value.t);
}

function hasPlace({ lat, lon }: Record<string, unknown>): boolean {
  return isFiniteNumber(lat) && isFiniteNumber(lon);
}

export function saveTrackMarks(marks: readonly TrackMark[]): boolean {
  return writeJson(marksKey, marks);
}

export function clearTrackMarks(): void {
  removeKey(marksKey);
}

export async function loadTrackPhotos(): Promise<TrackPhoto[]> {
  const old = readJson(oldPhotosKey);
  const oldPhotos = Array.isArray(old) ? old.filter(isTrackPhoto) : [];
  try {
    const photos = (await (await openStore()).getAll('photos')).filter(isTrackPhoto);
    if (!oldPhotos.length) return photos;
    const all = [...oldPhotos, ...photos];
    if (await saveTrackPhotos(all)) removeKey(oldPhotosKey);
    return all;
  } catch {
    return oldPhotos;
  }
}

function isTrackPhoto(value: unknown): value is TrackPhoto {
  return isRecord(value) && typeof value.dataUrl === 'string' && hasPlace(value);
}

/**
 * Stores the newest photos that fit and answers how many. When not even one fits, those already stored stay.
 */
export async function saveTrackPhotos(photos: readonly TrackPhoto[]): Promise<number> {
  let count = Math.min(photos.length, maxPhotos);
  do {
    if (await replacePhotos(photos.slice(photos.length - count))) return count;
    count = Math.floor(count / 2);
  } while (count > 0);
  return 0;
}

async function replacePhotos(photos: readonly TrackPhoto[]): Promise<boolean> {
  try {
    const transaction = (await openStore()).transaction('photos', 'readwrite');
    const { store } = transaction;
    await Promise.all([
      store.clear(),
      ...photos.map((photo, index) => store.put(photo, photo.t ?? index)),
      transaction.done,
    ]);
    return true;
  } catch {
    return false;
  }
}

export async function clearTrackPhotos(): Promise<void> {
  removeKey(oldPhotosKey);
  await replacePhotos([]);
}
