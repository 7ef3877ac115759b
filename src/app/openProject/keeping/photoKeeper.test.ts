/*
 * Runs PhotoKeeper against a fake store that keeps its photos in a Map, and compares what that Map
 * holds with what the keeper reported. Overlapping calls are the main concern: while one keep is
 * at work, another only replaces the wanted photos and leaves the storing to the first.
 */
import { expect, test, vi } from 'vitest';
import type { PhotoEntry, PhotoMap } from '../../../core/records';
import { PhotoKeeper } from './photoKeeper';

const listPhotos = (...ids: string[]): PhotoMap =>
  new Map(ids.map((pointId) => [pointId, { pointId, dataUrl: `data:${pointId}`, note: '' } as PhotoEntry]));

function openKeeper(before = listPhotos()) {
  const device = new Map(before);
  const store = {
    loadPhotos: vi.fn(async () => new Map(device)),
    savePhotos: vi.fn(async (_: string, known: PhotoMap, photos: PhotoMap) => {
      // Only differences from known are applied, compared by object identity, so a keeper with a
      // wrong idea of what is held leaves wrong photos here.
      for (const id of known.keys()) if (!photos.has(id)) device.delete(id);
      for (const [id, photo] of photos) if (known.get(id) !== photo) device.set(id, photo);
      return true;
    }),
  };
  const loadStore = vi.fn(async () => store);
  const told = { onFound: vi.fn(), onTried: vi.fn() };
  const keeper = new PhotoKeeper({ projectId: 'p', loadStore, ...told });
  return { keeper, store, loadStore, listHeld: () => [...device.keys()], ...told };
}

test('photos taken before the code that stores them is there are stored once it is', async () => {
  const { keeper, loadStore, onTried, listHeld } = openKeeper();
  loadStore.mockRejectedValueOnce(new TypeError('Failed to fetch'));
  await keeper.keep(listPhotos('a'));
  expect(onTried).toHaveBeenLastCalledWith('not loaded');
  await keeper.keep(listPhotos('a', 'b'));
  expect(onTried).toHaveBeenLastCalledWith('kept');
  expect(listHeld()).toEqual(['a', 'b']);
});

test('photos that the device had stay, beside those taken while they were read', async () => {
  const { keeper, onFound, listHeld } = openKeeper(listPhotos('old'));
  const opening = keeper.keep(listPhotos());
  await Promise.all([opening, keeper.keep(listPhotos('new'))]);
  expect(onFound).toHaveBeenCalledExactlyOnceWith(listPhotos('old'));
  expect(listHeld()).toEqual(['old', 'new']);
});

test('a photo that was refused while another was taken is stored with that one', async () => {
  const { keeper, store, onTried, listHeld } = openKeeper();
  // Uses up one real save, since the empty map is another object than the one loaded. The refusal
  // set up next therefore hits the save of a.
  await keeper.keep(listPhotos());
  store.savePhotos.mockResolvedValueOnce(false);
  await Promise.all([keeper.keep(listPhotos('a')), keeper.keep(listPhotos('a', 'b'))]);
  expect(onTried).toHaveBeenLastCalledWith('refused');
  // The refusal left the held photos at the empty map, so a and b both count as new.
  await keeper.keep(listPhotos('b', 'a'));
  expect(listHeld().sort()).toEqual(['a', 'b']);
});
