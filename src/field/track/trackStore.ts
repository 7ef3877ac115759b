import { isRecord } from '../../core/checks';
import {
  announceChange,
  announceWritten,
  openFieldDatabase,
  readOldRecords,
  removeOldRecords,
  writeToField,
} from './fieldDatabase';
import {
  hasPlaceAndTime,
  normalizeTrackPoint,
  type TakenPhoto,
  type TrackMark,
  type TrackPhoto,
  type TrackPoint,
} from './track';

const pointsPerBlock = 256;

const readPoints = (stored: readonly unknown[]) =>
  stored.map(normalizeTrackPoint).filter((point) => point !== null);

export function loadTrackPoints(): Promise<TrackPoint[] | undefined> {
  return loadWithOld('points', readPoints(readOldRecords('points')), readStoredPoints, saveTrackPoints);
}

/**
 * What the database holds, behind what an earlier version left elsewhere, which moves into it. Undefined when the device
 * doesn't hand over what it may hold.
 */
async function loadWithOld<Kept>(
  name: 'points' | 'marks',
  old: Kept[],
  load: () => Promise<Kept[]>,
  save: (all: readonly Kept[]) => Promise<boolean>,
): Promise<Kept[] | undefined> {
  try {
    const stored = await load();
    if (old.length === 0) return stored;
    const all = [...old, ...stored];
    if (await save(all)) removeOldRecords(name);
    return all;
  } catch {
    return old.length > 0 ? old : undefined;
  }
}

async function readStoredPoints(): Promise<TrackPoint[]> {
  const database = await openFieldDatabase();
  const points: TrackPoint[] = [];
  // Block by block, so that reading a long day never holds up a frame.
  for (const key of await database.getAllKeys('points')) {
    points.push(...readPoints((await database.get('points', key)) ?? []));
  }
  return points;
}

/** Stores the track from its first changed point on; false when the device refuses. */
export function saveTrackPoints(points: readonly TrackPoint[], firstChanged = 0): Promise<boolean> {
  const blocks = Math.ceil(points.length / pointsPerBlock);
  return writeToField('points', async (store) => {
    await store.delete(IDBKeyRange.lowerBound(blocks));
    for (let block = Math.floor(firstChanged / pointsPerBlock); block < blocks; block += 1) {
      await store.put(points.slice(block * pointsPerBlock, (block + 1) * pointsPerBlock), block);
    }
  });
}

export async function clearTrackPoints(): Promise<void> {
  removeOldRecords('points');
  await announceWritten(saveTrackPoints([]));
}

export function loadTrackMarks(): Promise<TrackMark[] | undefined> {
  const readStored = async () =>
    ((await (await openFieldDatabase()).get('lists', 'marks')) ?? []).filter(isTrackMark);
  return loadWithOld('marks', readOldRecords('marks').filter(isTrackMark), readStored, saveTrackMarks);
}

function isTrackMark(value: unknown): value is TrackMark {
  return isRecord(value) && typeof value.name === 'string' && hasPlaceAndTime(value);
}

export function saveTrackMarks(marks: readonly TrackMark[]): Promise<boolean> {
  return announceWritten(writeToField('lists', (store) => store.put([...marks], 'marks')));
}

export async function clearTrackMarks(): Promise<void> {
  removeOldRecords('marks');
  await saveTrackMarks([]);
}

/** When a recording that was never ended was last seen running. */
export async function loadRecordingAliveAt(): Promise<number | undefined> {
  try {
    return await (await openFieldDatabase()).get('session', 'aliveAt');
  } catch {
    return undefined;
  }
}

export function noteRecordingAlive(): Promise<boolean> {
  return writeToField('session', (store) => store.put(Date.now(), 'aliveAt'));
}

/** Other windows hear that a recording began or ended. */
export async function markRecording(isRunning: boolean): Promise<void> {
  await announceWritten(
    isRunning ? noteRecordingAlive() : writeToField('session', (store) => store.delete('aliveAt')),
  );
}

/** The window that records hears that this one waits for its turn. */
export function announceWaiting(): void {
  announceChange();
}

/** Without their pictures, which are read one by one: those of some days together fill a phone's memory. */
export async function loadTrackPhotos(): Promise<TrackPhoto[]> {
  const left = await takeOverOldPhotos();
  try {
    const photos: TrackPhoto[] = [];
    const { store } = (await openFieldDatabase()).transaction('photos');
    for (let cursor = await store.openCursor(); cursor; cursor = await cursor.continue()) {
      const { dataUrl, ...photo } = cursor.value;
      if (isTrackPhoto(cursor.value)) photos.push(photo);
    }
    return [...left, ...photos];
  } catch {
    return left;
  }
}

/** Answers those that the database has no room for. */
async function takeOverOldPhotos(): Promise<TakenPhoto[]> {
  const left: TakenPhoto[] = [];
  for (const photo of readOldRecords('photos').filter(isTrackPhoto)) {
    if (!(await saveTrackPhoto(photo))) left.push(photo);
  }
  if (left.length === 0) removeOldRecords('photos');
  return left;
}

function isTrackPhoto(value: unknown): value is TakenPhoto {
  return isRecord(value) && typeof value.dataUrl === 'string' && hasPlaceAndTime(value);
}

/** False when the device has no room left; the photos that it holds stay. */
export function saveTrackPhoto(photo: TakenPhoto): Promise<boolean> {
  return announceWritten(writeToField('photos', (store) => store.put(photo, photo.t)));
}

/** Changes what stands beside the picture. */
export function changeTrackPhoto(t: number, change: Partial<TrackPhoto>): Promise<boolean> {
  return announceWritten(
    writeToField('photos', async (store) => {
      const photo = await store.get(t);
      // Removed in another window.
      if (photo) await store.put({ ...photo, ...change }, t);
    }),
  );
}

export function deleteTrackPhoto(t: number): Promise<boolean> {
  return announceWritten(writeToField('photos', (store) => store.delete(t)));
}

/** The picture of a photo as a data address. */
export async function readTrackPicture({
  t,
  dataUrl,
}: Pick<TrackPhoto, 't' | 'dataUrl'>): Promise<string | undefined> {
  if (dataUrl) return dataUrl;
  try {
    return (await (await openFieldDatabase()).get('photos', t))?.dataUrl;
  } catch {
    return undefined;
  }
}

export async function clearTrackPhotos(): Promise<void> {
  removeOldRecords('photos');
  await announceWritten(writeToField('photos', (store) => store.clear()));
}
