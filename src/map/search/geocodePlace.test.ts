/*
 * Checks how the geocoder's answers become places, with `fetch` replaced by prepared responses,
 * and that a failed request gives undefined instead of an empty list.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { geocodePlace } from './geocodePlace';

afterEach(() => vi.unstubAllGlobals());

const answer =
  (body: unknown, status = 200) =>
  async () =>
    new Response(JSON.stringify(body), { status });

test('a place has two lines and the zoom of its kind', async () => {
  const item = {
    lat: '-2.44',
    lon: '-48.40',
    type: 'village',
    display_name: 'Vila Aurora, Porto Sereno, Pará, Brasil',
  };
  // The second item's latitude is read as NaN, so it has to be left out without spoiling the
  // first.
  vi.stubGlobal('fetch', answer([item, { ...item, lat: 'x' }]));
  expect(await geocodePlace('vila')).toEqual([
    {
      label: 'Vila Aurora, Porto Sereno',
      sublabel: 'Pará, Brasil',
      lat: -2.44,
      lon: -48.4,
      zoom: 15,
      source: 'geocode',
    },
  ]);
});

// An `administrative` outline takes its zoom from `addresstype`; `farm` is in no row of the zoom
// table and gets the default of 15.
test.each([
  [{ type: 'city' }, 12],
  [{ type: 'administrative', addresstype: 'city' }, 12],
  [{ type: 'administrative', addresstype: 'suburb' }, 15],
  [{ type: 'farm' }, 15],
])('a place of %j is shown from zoom %i', async (kind, zoom) => {
  vi.stubGlobal('fetch', answer([{ lat: '-25.4', lon: '-49.2', display_name: 'Curitiba', ...kind }]));
  expect(await geocodePlace('curitiba')).toMatchObject([{ zoom }]);
});

test.each([
  ['an error', answer([], 503)],
  ['something else than a list', answer({ error: 'blocked' })],
  ['nothing', () => Promise.reject(new TypeError('no network'))],
])('a service that answers %s is told from one that finds nothing', async (_, fetch) => {
  vi.stubGlobal('fetch', fetch);
  expect(await geocodePlace('vila')).toBeUndefined();
});
