/*
 * Checks which zooms are picked for an area and what the user reads after a download. Choosing
 * zooms, listing addresses and wording the outcome run as they are; only the prefetch is replaced,
 * so no tile is fetched. The tests put the results it answers into `store` and read back the
 * addresses it was asked for.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { LonLatBox } from '../core/records';
import type { PrefetchResult } from '../platform/tiles/tilePrefetch';
import { chooseOfflineZooms, downloadOfflineSatellite } from './offlineSatellite';

/**
 * `vi.mock` is lifted above the imports, so what its factory uses has to be hoisted too.
 */
const store = vi.hoisted(() => ({
  satellite: { ok: 0, fail: 0 },
  terrain: { ok: 0, fail: 0 },
  asked: [] as string[],
}));
vi.mock('../platform/tiles/tilePrefetch', async (importActual) => ({
  ...(await importActual<object>()),
  prefetchTileUrls: async (
    addresses: readonly string[],
    tell: (done: number) => void,
    signal: AbortSignal,
  ): Promise<PrefetchResult> => {
    store.asked.push(...addresses);
    // A wide view hands over no terrain addresses. Without the check for an empty list the
    // satellite result would be answered, and 9 heights would be reported as saved.
    if (signal.aborted || addresses.length === 0) return { ok: 0, fail: 0 };
    tell(addresses.length);
    return addresses.some((address) => address.includes('terrarium')) ? store.terrain : store.satellite;
  },
}));

const farm: LonLatBox = [-48.5, -2.5, -48.49, -2.49];
const unending = new AbortController().signal;

beforeEach(() => {
  vi.unstubAllGlobals();
  // The stub appends to `asked`, so each test needs a new array.
  Object.assign(store, { satellite: { ok: 9, fail: 0 }, terrain: { ok: 2, fail: 0 }, asked: [] });
});

test.each([
  [20, [17, 18, 19]],
  [24, [17, 18, 19]],
  [15, [13, 14, 15, 16, 17]],
  [0, [3]],
])('of a map at zoom %i the zooms %j are kept while there is room for no more', (zoom, kept) => {
  // One zoom more than expected goes over both budgets. From 20, zooms 19 and 18 are taken near
  // the view, 17 as an overview, and 16 would be the fourth: it ends the list.
  const countTiles = (zooms: readonly number[]) => (zooms.length > kept.length ? 9999 : 1);
  expect(chooseOfflineZooms(zoom, countTiles)).toEqual(kept);
});

test.each([
  [
    { ok: 9, fail: 0 },
    { ok: 2, fail: 0 },
    /9 tiles \+ 2 de elevação salvos\. O mapa .* já abrem sem internet/,
  ],
  [{ ok: 1, fail: 149 }, { ok: 2, fail: 0 }, /149 falharam\. Parte desta área ainda não abre/],
  [{ ok: 9, fail: 0 }, { ok: 0, fail: 2 }, /Parte desta área ainda não abre/],
  [{ ok: 0, fail: 9 }, { ok: 0, fail: 2 }, /^Não foi possível baixar/],
])('an area counts as kept only when all of it is: %o, %o', async (satellite, terrain, text) => {
  Object.assign(store, { satellite, terrain });
  expect(await downloadOfflineSatellite(farm, 15, () => {}, unending)).toMatch(text);
});

test('the whole country stays within the bound, and its progress ends when all is there', async () => {
  const told: number[] = [];
  const outcome = await downloadOfflineSatellite(
    [-74, -34, -34, 5],
    4,
    ({ done, total }) => told.push(done / total),
    unending,
  );
  expect(store.asked.length).toBeLessThanOrEqual(2600);
  expect(outcome).toContain('Para ter também a elevação, aproxime o mapa');
  // The empty terrain list reports no progress, so the last report is that of the satellite tiles,
  // which are then the whole total.
  expect(told.at(-1)).toBe(1);
});

test('a download that was ended says what is missing; a device without room is left alone', async () => {
  const ended = AbortSignal.abort();
  expect(await downloadOfflineSatellite(farm, 15, () => {}, ended)).toMatch(/^Download parado: 0 de \d+/);
  // The stub notes the addresses even when the signal has ended, so those of the first download
  // must go.
  store.asked = [];
  vi.stubGlobal('navigator', { storage: { estimate: async () => ({ quota: 5e7, usage: 4e7 }) } });
  expect(await downloadOfflineSatellite(farm, 15, () => {}, unending)).toMatch(/^Pouco espaço/);
  expect(store.asked).toEqual([]);
});
