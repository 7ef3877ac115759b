/*
 * Runs the track store against an in-memory IndexedDB, with local storage as the old place of its
 * records. The tests cover writing points by blocks, moving old records into the database, keeping
 * pictures out of the photo list, and a device without room. They share one database, so it is
 * emptied before each test.
 */
import 'fake-indexeddb/auto';
import { beforeEach, expect, test, vi } from 'vitest';
import { MemoryStorage } from '../../platform/store/memoryStorage.testkit';
import type { TakenPhoto } from './track';
import { stepTo } from './track.testkit';
import {
  changeTrackPhoto,
  clearTrackPhotos,
  clearTrackPoints,
  deleteTrackPhoto,
  loadTrackPhotos,
  loadTrackPoints,
  readTrackPicture,
  saveTrackPhoto,
  saveTrackPoints,
} from './trackStore';

vi.stubGlobal('BroadcastChannel', undefined);

// The storage is replaced before the clearing, because both clear functions also remove old
// records.
beforeEach(async () => {
  vi.restoreAllMocks();
  vi.stubGlobal('localStorage', new MemoryStorage());
  await Promise.all([clearTrackPoints(), clearTrackPhotos()]);
});

test('one more point writes one block; a shorter track leaves none behind', async () => {
  const points = Array.from({ length: 1000 }, (_, step) => stepTo(step * 12, 0, step));
  await saveTrackPoints(points);
  const put = vi.spyOn(IDBObjectStore.prototype, 'put');
  const longer = [...points, stepTo(12_000, 0, 1000)];
  // Points 0 to 999 fill blocks 0 to 3. Point 1000 falls in block floor(1000 / 256) = 3, so that
  // one alone is put again.
  await saveTrackPoints(longer, points.length);
  expect(put).toHaveBeenCalledTimes(1);
  expect(await loadTrackPoints()).toEqual(longer);
  // 300 points need two blocks; blocks 2 and 3 must go, or the next load would append their old
  // points.
  await saveTrackPoints(points.slice(0, 300));
  expect(await loadTrackPoints()).toHaveLength(300);
});

test('a track from before this store is taken over, its broken points left out', async () => {
  localStorage.setItem('velunor:track:v1', JSON.stringify([stepTo(0, 0, 0), { lat: 'x' }, stepTo(9, 0, 9)]));
  expect(await loadTrackPoints()).toHaveLength(2);
  expect(localStorage.getItem('velunor:track:v1')).toBeNull();
  // The first load moved both points and dropped the old key, so these come from the database.
  expect(await loadTrackPoints()).toHaveLength(2);
});

const takePhoto = (index: number): TakenPhoto => ({ ...stepTo(index, 0, index), dataUrl: `data:${index}` });

test('every photo of a long day stays, its picture read only when it is asked for', async () => {
  for (let index = 0; index < 40; index++) expect(await saveTrackPhoto(takePhoto(index))).toBe(true);
  await changeTrackPhoto(takePhoto(0).t, { note: 'porteira' });
  await deleteTrackPhoto(takePhoto(39).t);
  const photos = await loadTrackPhotos();
  expect(photos).toHaveLength(39);
  expect(photos[0]).toMatchObject({ note: 'porteira' });
  expect(photos[0]).not.toHaveProperty('dataUrl');
  expect(await Promise.all(photos.slice(0, 2).map(readTrackPicture))).toEqual(['data:0', 'data:1']);
});

test('a full device refuses the new photo and keeps those it has, also those of the old store', async () => {
  await saveTrackPhoto(takePhoto(1));
  localStorage.setItem('velunor:track-photos:v1', JSON.stringify([takePhoto(2)]));
  vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(() => {
    throw new DOMException('full', 'QuotaExceededError');
  });
  expect(await saveTrackPhoto(takePhoto(3))).toBe(false);
  expect(await loadTrackPhotos()).toHaveLength(2);
  // Brings back the real put but leaves the stubbed storage in place, so the old photo can move
  // now.
  vi.restoreAllMocks();
  expect(await loadTrackPhotos()).toHaveLength(2);
  expect(localStorage.getItem('velunor:track-photos:v1')).toBeNull();
  expect(await readTrackPicture(takePhoto(2))).toBe('data:2');
});
