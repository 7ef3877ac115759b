/*
 * Checks both ways a text becomes a place: parseCoordinateQuery directly, and geocodePlace with
 * the global fetch stubbed, so no request leaves the tests. The two coordinate tables hold
 * accepted spellings and refused ones. The geocoder tests keep apart a list, which is a real
 * answer, and undefined, which means that the service gave none.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { geocodePlace, parseCoordinateQuery } from './placeSearch';

// Five decimals are compared, so rounded values will do: 15°47'38.5 is 15 + 47/60 + 38.5/3600 =
// 15.794028, negative for S.
test.each<[string, number, number]>([
  ['lat: -15.7939 lon: -47.8828', -15.7939, -47.8828],
  ['Latitude -15,7939; Longitude -47,8828', -15.7939, -47.8828],
  [`Marco em 15°47'38.5S, 47°52'58W.`, -15.794028, -47.882778],
  ['15° 47′ 38,50″ S, 47° 52′ 58,00″ O', -15.794028, -47.882778],
  [`15°47'38,50"S 47°52'58,00"W`, -15.794028, -47.882778],
  ['193000 E 8250000 N 23S', -15.809894, -47.865665],
  ['8250000 N 193000 E 23s', -15.809894, -47.865665],
  ['193000 8250000 23S', -15.809894, -47.865665],
  ['193000,00 8250000,00 23S', -15.809894, -47.865665],
  ['23S  E 193.000,00  N 8.250.000,00', -15.809894, -47.865665],
  [' -15.7939, -47.8828 ', -15.7939, -47.8828],
  ['-15.7939 -47.8828', -15.7939, -47.8828],
  ['-15,7939 -47,8828', -15.7939, -47.8828],
  ['-15,7939, -47,8828', -15.7939, -47.8828],
  ['-15,7939;-47,8828', -15.7939, -47.8828],
  ['-15, -47', -15, -47],
])('%s is a position', (text, lat, lon) => {
  const position = parseCoordinateQuery(text);
  expect(position?.lat).toBeCloseTo(lat, 5);
  expect(position?.lon).toBeCloseTo(lon, 5);
  expect(position?.zoom).toBe(17);
});

// Refused in turn: no text, a single decimal number, a latitude above 90, a zone above 60, too few
// decimals for a pair parted by a space, words before the pair, and UTM without its zone.
test.each(['', '-15,79', '91, 10', '193000 8250000 61S', '-15.7 -47.8', 'Rua 15, 47', '193000 E 8250000 N'])(
  '"%s" is none',
  (text) => {
    expect(parseCoordinateQuery(text)).toBeUndefined();
  },
);

afterEach(() => vi.unstubAllGlobals());

/**
 * Builds a new Response at each call, because a body can be read only once.
 */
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
  // The second item's latitude parses to NaN, so it must be dropped without spoiling the first.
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

test.each([
  ['an error', answer([], 503)],
  ['something else than a list', answer({ error: 'blocked' })],
  ['nothing', () => Promise.reject(new TypeError('no network'))],
])('a service that answers %s is told from one that finds nothing', async (_, fetch) => {
  vi.stubGlobal('fetch', fetch);
  expect(await geocodePlace('vila')).toBeUndefined();
});
