/*
 * Checks the track store against an in-memory IndexedDB: how many blocks a save writes, how an
 * older track is taken over, and what a full device keeps. Most checks load again after saving, so
 * they see what was stored and not just the answer.
 */
import 'fake-indexeddb/auto';
import { beforeEach, expect, test, vi } from 'vitest';
import { MemoryStorage } from '../platform/memoryStorage';
import { stepTo } from './testTrack';
import type { TrackPhoto } from './track';
import {
  clearTrackPhotos,
  clearTrackPoints,
  loadTrackPhotos,
  loadTrackPoints,
  saveTrackPhotos,
  saveTrackPoints,
} from './trackStore';

vi.stubGlobal('BroadcastChannel', undefined);

// The database outlives a test, so it is emptied each time, and a new localStorage drops old keys.
beforeEach(async () => {
  vi.restoreAllMocks();
  vi.stubGlobal('localStorage', new MemoryStorage());
  await Promise.all([clearTrackPoints(), clearTrackPhotos()]);
});

test('one more point writes one block; a shorter track leaves none behind', async () => {
  const points = Array.from({ length: 1000 }, (_, step) => stepTo(step * 12, 0, step));
  await saveTrackPoints(points);
  // Spied on only now, so that the first save isn't counted. Point 1000 falls into block 3 (1000 /
  // 256, rounded down), which held 768 to 999: one put.
  const put = vi.spyOn(IDBObjectStore.prototype, 'put');
  const longer = [...points, stepTo(12_000, 0, 1000)];
  await saveTrackPoints(longer, points.length);
  expect(put).toHaveBeenCalledTimes(1);
  expect(await loadTrackPoints()).toEqual(longer);
  await saveTrackPoints(points.slice(0, 300));
  expect(await loadTrackPoints()).toHaveLength(300);
});

test('a track from before this store is taken over, its broken points left out', async () => {
  localStorage.setItem('velunor:track:v1', JSON.stringify([stepTo(0, 0, 0), { lat: 'x' }, stepTo(9, 0, 9)]));
  expect(await loadTrackPoints()).toHaveLength(2);
  expect(localStorage.getItem('velunor:track:v1')).toBeNull();
  // Still two and not four: the second load finds the points in the database alone.
  expect(await loadTrackPoints()).toHaveLength(2);
});

const takePhotos = (count: number): TrackPhoto[] =>
  Array.from({ length: count }, (_, index) => ({ ...stepTo(index, 0, index), dataUrl: `data:${index}` }));

/** A device with room for so many photos. */
function limitRoom(room: number) {
  // Kept before the spy takes its place; else the mock would call itself.
  const put = IDBObjectStore.prototype.put;
  // Counted by transaction, so that a new attempt starts with all the room again.
  const used = new Map<IDBTransaction, number>();
  vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(function (this: IDBObjectStore, ...values) {
    const count = (used.get(this.transaction) ?? 0) + 1;
    used.set(this.transaction, count);
    if (count > room) throw new DOMException('full', 'QuotaExceededError');
    return put.apply(this, values);
  });
}

test('a full device keeps the newest photos that fit, and what it had when none does', async () => {
  limitRoom(10);
  // Seven, although ten would fit: the newest are kept, but not as many as possible.
  expect(await saveTrackPhotos(takePhotos(50))).toBe(7);
  expect((await loadTrackPhotos()).map(({ dataUrl }) => dataUrl)).toEqual(
    [43, 44, 45, 46, 47, 48, 49].map((index) => `data:${index}`),
  );
  vi.restoreAllMocks();
  limitRoom(0);
  expect(await saveTrackPhotos(takePhotos(3))).toBe(0);
  expect(await loadTrackPhotos()).toHaveLength(7);
});
