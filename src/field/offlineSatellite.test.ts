import { expect, test, vi } from 'vitest';
import { downloadOfflineSatellite } from './offlineSatellite';

const store = vi.hoisted(() => ({ satellite: { ok: 0, fail: 0 }, terrain: { ok: 0, fail: 0 } }));
vi.mock('../platform/tileStore', async (importActual) => ({
  ...(await importActual<object>()),
  prefetchTilesForArea: async () => store.satellite,
  prefetchTileUrls: async () => store.terrain,
}));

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
  expect(await downloadOfflineSatellite([-48.5, -2.5, -48.49, -2.49], 15, () => {})).toMatch(text);
});
