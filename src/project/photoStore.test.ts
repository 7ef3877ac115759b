/*
 * Runs the photo store against an IndexedDB in memory, which the first import puts in place. Each
 * test gets an empty local storage, but the photo database lasts through the file, so photos of
 * one test may still be there in the next.
 */
import 'fake-indexeddb/auto';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { PhotoMap } from '../core/records';
import { MemoryStorage } from '../platform/store/memoryStorage.testkit';
import { restoreWrites } from '../platform/store/restoreWrites';
import { setUserScope } from '../platform/store/userScope';
import { dropOrphanedPhotos, loadPhotos, savePhotos } from './photoStore';
import { deleteProject, saveProject } from './projectStore';
import { buildTestProject } from './savedProject.testkit';

beforeEach(() => {
  vi.stubGlobal('localStorage', new MemoryStorage());
  setUserScope('ana');
});
afterEach(() => vi.unstubAllGlobals());

const photo = (pointId: string, note = '') => ({ pointId, dataUrl: `data:${pointId}`, note });
const photosOf = (...entries: ReturnType<typeof photo>[]): PhotoMap =>
  new Map(entries.map((entry) => [entry.pointId, entry]));

test('photos and notes stay with their project and their user until the project is deleted', async () => {
  saveProject(buildTestProject('a'));
  // One id begins with the other: dropping the photos of `a` must not reach those of `ab`.
  saveProject(buildTestProject('ab'));
  const first = photosOf(photo('p1'), photo('p2'));
  expect(await savePhotos('a', new Map(), first)).toBe(true);
  await savePhotos('ab', new Map(), photosOf(photo('p9')));
  // Against `first`, p1 is another object and is written again, p2 is missing and is deleted, and
  // p3 is added.
  const second = photosOf(photo('p1', 'marco'), photo('p3'));
  await savePhotos('a', first, second);
  expect(await loadPhotos('a')).toEqual(second);

  setUserScope('bia');
  expect(await loadPhotos('a')).toEqual(new Map());
  // Cleaning up as another user must leave the first user's photos alone.
  await dropOrphanedPhotos();
  setUserScope('ana');

  deleteProject('a');
  await dropOrphanedPhotos();
  expect(await loadPhotos('a')).toEqual(new Map());
  expect([...(await loadPhotos('ab')).keys()]).toEqual(['p9']);
});

test('photos outlast the moment in which their project can not be seen', async () => {
  await savePhotos('late', new Map(), photosOf(photo('p1')));
  // Not awaited yet: the cleanup has to run while writes are still being restored, when a missing
  // project proves nothing.
  const restored = restoreWrites();
  await dropOrphanedPhotos();
  await restored;
  vi.stubGlobal('localStorage', undefined);
  await dropOrphanedPhotos();
  expect((await loadPhotos('late')).size).toBe(1);

  // Now the storage can be read and holds no such project, so the photos go.
  vi.stubGlobal('localStorage', new MemoryStorage());
  await dropOrphanedPhotos();
  expect((await loadPhotos('late')).size).toBe(0);
});
