import { isRecord } from '../../core/isRecord';
import { openFieldDatabase, writeToField } from './fieldDatabase';
import { readOldRecords, removeOldRecords } from './oldTrackRecords';
import { hasPlaceAndTime, normalizeTrackPoint, type TrackMark, type TrackPoint } from './track';
import { announceChange, announceWritten } from './trackChanges';

const pointsPerBlock = 256;

const readPoints = (stored: readonly unknown[]) =>
  stored.map(normalizeTrackPoint).filter((point) => point !== null);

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

export function loadTrackPoints(): Promise<TrackPoint[] | undefined> {
  return loadWithOld('points', readPoints(readOldRecords('points')), readStoredPoints, saveTrackPoints);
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
