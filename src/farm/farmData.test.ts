/*
 * Checks the farm's data from the raw outline to the figures on the screen: geometry, kept
 * answers, requests to the services, and the pure functions that turn codes and amounts into
 * words. Tests of the sources run against simulated services and an in-memory IndexedDB, or
 * replace fetch to send one exact body. Because answers are kept on the device, a second question
 * in the same test needs another place or a later date to reach the service again. The tables at
 * the end call the functions directly, apart from the one on retries.
 */
import 'fake-indexeddb/auto';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { signedRingArea } from '../core/geometry/ring';
import { setFieldMode } from '../platform/network/fieldMode';
import { readJson, writeJson } from '../platform/store/keyValueStore';
import { endOfOldFirePeriod } from './dossier/oldAnswers';
import { placeVigour } from './dossier/screen/DossierNdviCard';
import { classifySoilTexture } from './dossier/soilTexture';
import { largestOuterRing, thinRing } from './farmOutline';
import { geometryBbox } from './farmRecords';
import { exampleLot, startServices } from './services.testkit';
import { buildClimateCsv, type ClimateDay, fetchClimate, summarizeClimate } from './sources/climate';
import { fetchFireSpots } from './sources/fireSpots';
import { aptitudeLayText, fetchLandAptitude } from './sources/landAptitude';
import { fetchMiningProcesses, mineralFamily } from './sources/mining';
import { fetchNdviSeries } from './sources/ndvi';
import { fetchSoil } from './sources/soil';
import { findNearbyWarehouses } from './sources/warehouses';

let services: ReturnType<typeof startServices>;
// Each test gets its own services, so the requests counted and the failures set in one don't carry
// over.
beforeEach(() => {
  services = startServices();
});
// Puts back the real fetch and clock even when a test stopped halfway.
afterEach(() => {
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

const box = geometryBbox(exampleLot)!;
/**
 * Moved 0.02 degrees east, the width of the lot: it begins where the lot ends and has an outline
 * of its own.
 */
const neighbour = {
  type: 'Polygon' as const,
  coordinates: exampleLot.coordinates.map((ring) =>
    ring.map(([lon, lat]): [number, number] => [lon + 0.02, lat]),
  ),
};

describe('the geometry of a farm', () => {
  test('gives a box whatever its kind, and none without a finite position', () => {
    expect(box).toEqual({ minLon: -48.5, minLat: -2.47, maxLon: -48.48, maxLat: -2.45 });
    const parts = {
      type: 'MultiPolygon',
      coordinates: [
        exampleLot.coordinates,
        [
          [
            [Number.NaN, 1],
            [-47, -2],
          ],
        ],
      ],
    };
    // A position with one bad number is dropped whole. Were only the NaN left out, the latitude 1
    // beside it would become maxLat instead of -2.
    expect(geometryBbox(parts)).toEqual({ ...box, maxLon: -47, maxLat: -2 });
    expect(geometryBbox({ type: 'Polygon', coordinates: [] })).toBeNull();
    expect(geometryBbox(null)).toBeNull();
  });

  test('is thinned to every k-th vertex and closed', () => {
    // An open ring along a line: vertex i lies at [i, 0], so a result shows which vertices were
    // taken.
    const ring = (count: number) => Array.from({ length: count }, (_, i): [number, number] => [i, 0]);
    // Eighty vertices all stay, and the closing one makes 81.
    expect(thinRing(ring(80))).toHaveLength(81);
    const thinned = thinRing(ring(81));
    expect(thinned.slice(0, 3)).toEqual([
      [0, 0],
      [2, 0],
      [4, 0],
    ]);
    // From 81 vertices on, every second is taken: 0, 2, up to 80 are 41, and the first one
    // repeated at the end makes 42.
    expect([thinned.length, thinned.at(-1)]).toEqual([42, [0, 0]]);
    // Both rings are flat and have no area; the one with six vertices is expected over the one
    // with four.
    expect(largestOuterRing({ type: 'MultiPolygon', coordinates: [[ring(4)], [ring(6)]] })).toHaveLength(6);
  });
});

describe('an answer of the services', () => {
  test('is kept: a young one is not asked again, an old one stands in for a failed request', async () => {
    vi.useFakeTimers({ toFake: ['Date'], now: Date.parse('2027-01-10T12:00:00Z') });
    services.edition = 2;
    const first = await fetchMiningProcesses(exampleLot);
    expect(first!.data.length).toBeGreaterThan(0);
    services.failing = ['anm'];
    // One minute short of the day a mining answer lasts: the failing service isn't noticed,
    // because it isn't asked.
    vi.setSystemTime(Date.parse('2027-01-11T11:59:00Z'));
    expect(await fetchMiningProcesses(exampleLot)).toEqual(first);
    // Now a day and a minute old, the answer is due. The request fails, and the old data comes
    // back with its first fetchedAt, marked stale.
    vi.setSystemTime(Date.parse('2027-01-11T12:01:00Z'));
    expect(await fetchMiningProcesses(exampleLot)).toEqual({ ...first, stale: true });
    // A failure with nothing kept for this outline gives null, not the answer of the lot next
    // door.
    expect(await fetchMiningProcesses(neighbour)).toBeNull();
    expect(services.requests).toHaveLength(3);
  });

  test('does in field mode however old it is, and nothing is asked', async () => {
    vi.useFakeTimers({ toFake: ['Date'], now: Date.parse('2027-01-10T12:00:00Z') });
    const first = await fetchMiningProcesses(exampleLot);
    // Two days old, twice what a mining answer lasts, and still better than nothing when the
    // network may not be used.
    vi.setSystemTime(Date.parse('2027-01-12T12:00:00Z'));
    setFieldMode(true);
    try {
      expect(await fetchMiningProcesses(exampleLot)).toEqual({ ...first, stale: true });
      expect(await fetchSoil(-2.46, -48.49)).toBeNull();
      expect(await fetchNdviSeries(exampleLot)).toBeNull();
      // The one request was made before field mode; the three calls since then sent none.
      expect(services.requests).toHaveLength(1);
    } finally {
      // In a finally, because a failed expectation would otherwise leave the later tests without a
      // network.
      setFieldMode(false);
    }
  });

  test('that was kept while the clock ran ahead is asked for again', async () => {
    vi.useFakeTimers({ toFake: ['Date'], now: Date.parse('2031-01-10T12:00:00Z') });
    await fetchMiningProcesses(exampleLot);
    vi.setSystemTime(Date.parse('2027-01-10T12:00:00Z'));
    // The date is frozen, so the new answer carries exactly this moment. An entry from 2031 would
    // look unexpired for years if only its age were compared with the limit.
    expect(await fetchMiningProcesses(exampleLot)).toMatchObject({ fetchedAt: Date.now(), stale: false });
  });

  test('that covers the country stands beside the small records, and leaves from among them', async () => {
    vi.useFakeTimers({ toFake: ['Date'], now: Date.parse('2027-01-10T12:00:00Z') });
    // An entry where the small records are, under the name the large store uses too; it must be
    // gone after the first write there.
    writeJson('velunor:dossie:conab:all', { data: [], fetchedAt: 1 });
    const first = await findNearbyWarehouses(-2.46, -48.49);
    expect(first!.data.length).toBeGreaterThan(0);
    expect(readJson('velunor:dossie:conab:all')).toBeUndefined();
    // Served from the large store: the request count below leaves no room for a second question
    // here.
    expect(await findNearbyWarehouses(-2.46, -48.49)).toEqual(first);
    services.failing = ['publishedData'];
    // Eight days on, one more than warehouse answers last, so the failing service is asked and the
    // old list returns as stale.
    vi.setSystemTime(Date.parse('2027-01-18T12:00:00Z'));
    expect(await findNearbyWarehouses(-2.46, -48.49)).toEqual({ ...first, stale: true });
    expect(services.requests).toHaveLength(2);
  });

  // A date in words, data that is no record, and a percentage kept as text. Each alone is enough
  // to refuse the whole entry.
  test.each([
    { data: {}, fetchedAt: 'ontem' },
    { data: 'x', fetchedAt: Date.now() },
    {
      data: { clayPct: '30', sandPct: 40, siltPct: 30, wrb: null, wrbProbabilidade: null },
      fetchedAt: Date.now(),
    },
  ])('is asked for again when the store holds %j', async (stored) => {
    // The name holds the point rounded to two decimals, as the cache writes it; any other spelling
    // would leave the damaged entry unread and the test empty.
    const key = 'velunor:dossie:solo:-2.46,-48.49';
    writeJson(key, stored);
    expect((await fetchSoil(-2.46, -48.49))!.data.clayPct).toEqual(expect.any(Number));
    // The new answer has taken the place of the damaged one.
    expect(readJson(key)).toMatchObject({ fetchedAt: expect.any(Number) });
    writeJson(key, stored);
    services.failing = ['soilGrids'];
    // With the service failing too, null shows that a refused entry isn't handed out as stale.
    expect(await fetchSoil(-2.46, -48.49)).toBeNull();
  });

  test('reads as the farm’s facts', async () => {
    const climate = (await fetchClimate(-2.46, -48.49))!.data;
    const soil = (await fetchSoil(-2.46, -48.49))!.data;
    const aptitude = (await fetchLandAptitude(-2.46, -48.49))!.data;
    const fires = (await fetchFireSpots(box))!.data;
    const warehouses = (await findNearbyWarehouses(-2.46, -48.49))!.data;
    expect(climate.dias.length).toBeGreaterThan(30);
    expect(soil.clayPct + soil.sandPct + soil.siltPct).toBeCloseTo(100, 6);
    expect(soil.wrb).toMatch(/sols$/);
    expect(aptitude.aptidaoLeigo).not.toBe('');
    expect(fires.focosProximos.length).toBeLessThanOrEqual(fires.focos48h);
    const distances = warehouses.map(({ distanciaKm }) => distanciaKm);
    // Sorted as a copy, since sort would reorder the very list it is compared with.
    expect(distances).toEqual([...distances].sort((a, b) => a - b));
    // The list runs from near to far, so its last distance speaks for all. An empty list fails
    // here as well.
    expect(distances.at(-1)).toBeLessThanOrEqual(50);
    expect(services.requests.find(({ name }) => name === 'embrapa')!.url.searchParams.get('cql_filter')).toBe(
      'INTERSECTS(geometry,POINT(-2.46 -48.49))',
    );
  });
});

// The parts span longitudes -48.5 to -48.48 and -47.5 to -47.48. The fire at -48.0 lies inside the
// box around both, yet some 53 km from the nearer part.
test('fires between the far parts of a property are none of its surroundings', async () => {
  const fires = [-48.49, -48.0, -47.49].map((lon) => ({ geometry: { coordinates: [lon, -2.46] } }));
  vi.stubGlobal('fetch', async () => Response.json({ features: fires }));
  const farAway = exampleLot.coordinates.map((ring) =>
    ring.map(([lon, lat]): [number, number] => [lon + 1, lat]),
  );
  const parts = { type: 'MultiPolygon' as const, coordinates: [exampleLot.coordinates, farAway] };
  const answer = await fetchFireSpots(geometryBbox(parts)!, { around: parts });
  expect(answer!.data.focosProximos.map(({ lon }) => lon)).toEqual([-48.49, -47.49]);
  // Without the outline only the box counts, and it holds all three.
  expect((await fetchFireSpots(geometryBbox(parts)!))!.data.focosProximos).toHaveLength(3);
});

/** Each by what the services sent instead of an answer. */
test.each([
  ['a login page', '<html>Entrar</html>'],
  ['an error in place of a list', '{"message":"Service unavailable"}'],
  ['no month', '{"properties":{"parameter":{"T2M_MAX":{"20270101":31.2}}}}'],
  ['fires without a place', '{"numberMatched":1,"features":[{"geometry":null}]}'],
  ['a place of which nothing is known', '{"features":[{"properties":{"legenda":null}}]}'],
  ['fewer fires than it counts', '{"numberMatched":3,"features":[]}'],
  ['none of what there is', '{"totalFeatures":3,"exceededTransferLimit":true,"features":[]}'],
])('%s is no all-clear', async (_, body) => {
  // Status 200 passes the check for HTTP errors, so the refusal has to come from reading the body.
  vi.stubGlobal('fetch', async () => new Response(body));
  if (!body.includes('"features"') || body.includes('exceeded'))
    expect(await fetchMiningProcesses(exampleLot)).toBeNull();
  // An empty list of fires would tell the farmer that nothing burns; null says that nobody knows.
  expect(await fetchFireSpots(box)).toBeNull();
  expect(await fetchClimate(-2.46, -48.49)).toBeNull();
  expect(await fetchLandAptitude(-2.46, -48.49)).toBeNull();
});

test('mining is asked for the outline, holes and parts included, and not for the box around it', async () => {
  const hole: [number, number][] = [
    [-48.495, -2.465],
    [-48.485, -2.465],
    [-48.485, -2.455],
    [-48.495, -2.465],
  ];
  // Three rings go out: the lot, its hole and the neighbour.
  await fetchMiningProcesses({
    type: 'MultiPolygon',
    coordinates: [[...exampleLot.coordinates, hole], neighbour.coordinates],
  });
  const asked = new URLSearchParams(services.requests[0]!.body);
  expect(asked.get('geometryType')).toBe('esriGeometryPolygon');
  const { rings } = JSON.parse(asked.get('geometry')!);
  // The service tells holes by their direction.
  const turns = rings.map((ring: [number, number][]) =>
    Math.sign(signedRingArea(ring.map(([x, y]) => ({ x, y })))),
  );
  // The rings are sent in one flat list, where direction alone sets a hole apart. The hole above
  // runs east, then north, which is counterclockwise and gives 1; the two outer rings must turn
  // the other way.
  expect(turns).toEqual([-1, 1, -1]);
});

test('a mining process is read once, in whatever letters the service names its columns', async () => {
  const attributes = { processo: '850.1/2020', subs: 'OURO', ano: 2020, fase: 'Licenciamento' };
  // The same process comes twice, as two features, and has to be listed once.
  vi.stubGlobal('fetch', async () => Response.json({ features: [{ attributes }, { attributes }] }));
  const [process, ...others] = (await fetchMiningProcesses(exampleLot))!.data;
  expect(others).toEqual([]);
  expect(process).toMatchObject({ processo: '850.1/2020', familia: 'Ouro', fase: 'LICENCIAMENTO' });
  // Columns of other names: nobody could tell an old process from a new one.
  vi.stubGlobal('fetch', async () => Response.json({ features: [{ attributes: { numero: '850.1/2020' } }] }));
  // Asked for the neighbour, since the lot already has a young answer that would be returned
  // without a request.
  expect(await fetchMiningProcesses(neighbour)).toBeNull();
});

test('rain is told also of days without a temperature', async () => {
  // The first of January has rain but no temperature. Days taken from the temperatures alone would
  // lose its 12 mm, and the total would be 3 instead of 15.
  const parameter = { T2M_MAX: { 20270102: 31 }, PRECTOTCORR: { 20270101: 12, 20270102: 3 } };
  vi.stubGlobal('fetch', async () => Response.json({ properties: { parameter } }));
  const { dias, chuvaTotalMm } = (await fetchClimate(-2.46, -48.49))!.data;
  expect(dias.map(({ date, tMax }) => [date, tMax])).toEqual([
    ['2027-01-01', null],
    ['2027-01-02', 31],
  ]);
  expect(chuvaTotalMm).toBe(15);
});

test('figures of 30 days cover 30 days, the list all of them', () => {
  const day = (index: number, facts: Partial<ClimateDay> = {}): ClimateDay => ({
    date: `2026-12-${String(index + 1).padStart(2, '0')}`,
    tMax: 30,
    tMin: 20,
    chuvaMm: 2,
    ...facts,
  });
  // Of 33 days the last 30 are those at index 3 to 32. The extremes put at index 1 fall outside;
  // the gaps at index 10 fall inside.
  const days = Array.from({ length: 33 }, (_, index) => day(index));
  days[1] = day(1, { tMax: 44, tMin: 2, chuvaMm: 500 });
  days[10] = day(10, { tMax: 35.5, tMin: null, chuvaMm: null });
  const summary = summarizeClimate(days);
  // Rain of 2 mm on 29 days makes 58, as the day without a reading adds neither an amount nor a
  // rainy day. The 44 degrees, the 2 degrees and the 500 mm of the second day don't show.
  expect(summary).toMatchObject({ tMaxAbs: 35.5, tMinAbs: 20, chuvaTotalMm: 58, diasComChuva: 29 });
  const lines = buildClimateCsv(summary).split('\n');
  expect(lines).toHaveLength(35);
  expect([lines[2], lines[11]]).toEqual(['2026-12-02;44,0;2,0;500,0', '2026-12-11;35,5;;']);
  expect(summarizeClimate([])).toEqual({
    dias: [],
    tMaxAbs: null,
    tMinAbs: null,
    chuvaTotalMm: 0,
    diasComChuva: 0,
  });
});

// Letter case doesn't matter, and a name with two substances gets a single family: here iron goes
// before manganese.
test.each([
  ['MINÉRIO DE MANGANÊS E FERRO', 'Ferro'],
  ['areia quartzosa', 'Areia'],
  ['ÁGUA MINERAL', 'Água mineral'],
])('the substance %s belongs to %s', (substance, family) => {
  expect(mineralFamily(substance)).toBe(family);
});

// Space around a code is ignored, an unknown code comes back as it was, and a blank one gives an
// empty text.
test.each([
  ['1aBC', 'Boa para LAVOURAS'],
  ['4p', 'Restrita para PASTAGEM PLANTADA'],
  ['5(s)', 'Restrita para SILVICULTURA'],
  [' 6', 'SEM aptidão agrícola (preservação)'],
  ['7x', '7x'],
  [' ', ''],
])('the aptitude %j reads %j', (code, text) => {
  expect(aptitudeLayText(code)).toBe(text);
});

// Only proportions count: 300, 500 and 200 add up to 1000 and are read as 30, 50 and 20 per cent.
test.each([
  [10, 85, 5, 'Areia Franca', 'arenosa'],
  [5, 90, 5, 'Areia', 'arenosa'],
  [300, 500, 200, 'Franco Argilo Arenosa', 'média'],
  [65, 20, 15, 'Muito Argilosa', 'muito argilosa'],
  [20, 40, 40, 'Franco', 'média'],
  [10, 25, 65, 'Franco Siltosa', 'siltosa'],
])('%d clay, %d sand and %d silt are %s', (clay, sand, silt, classe, grupamento) => {
  expect(classifySoilTexture({ clay, sand, silt })).toMatchObject({ classe, grupamento });
});

test.each([
  ['NetworkError', 2],
  ['TimeoutError', 1],
])('after a %s the vegetation service is asked %i time(s)', async (name, times) => {
  // Rejects each call, so a second try fails too and the count shows whether there was one: a
  // broken connection is tried again, a timeout is not.
  const ask = vi.fn().mockRejectedValue(new DOMException('', name));
  vi.stubGlobal('fetch', ask);
  expect(await fetchNdviSeries(exampleLot)).toBeNull();
  expect(ask).toHaveBeenCalledTimes(times);
});

test('the line of the vegetation goes from the least value to the greatest, in equal steps', () => {
  const serie = [
    { date: '2026-01-01', ndvi: 0.4 },
    { date: '2026-01-11', ndvi: 0.8 },
    { date: '2026-04-11', ndvi: 0.6 },
  ];
  // The steps in x are equal although 10 days lie between the first two dates and 90 between the
  // last two. The least value sits at y 48 and the greatest at 8, so 0.6, halfway between 0.4 and
  // 0.8, lands at 28, give or take a rounding error.
  expect(placeVigour(serie)).toEqual([
    { x: 0, y: 48 },
    { x: 150, y: 8 },
    { x: 300, y: expect.closeTo(28) },
  ]);
});

test('no amounts, no texture', () => {
  expect(classifySoilTexture({ clay: 0, sand: 0, silt: 0 })).toBeUndefined();
  // These add up to 100, so a check of the sum alone would let the negative share through.
  expect(classifySoilTexture({ clay: -1, sand: 50, silt: 51 })).toBeUndefined();
});

// Twenty hours before noon on 10 January is 16:00 the day before, told with its hour; a week back,
// the date is enough. A count dated 60 days ahead is treated as old too and shows its date, 11
// March.
test.each([
  ['a moment ago', 0, undefined],
  ['twenty hours ago', 20, '09/01/2027 16:00'],
  ['last week', 24 * 7, '03/01/2027'],
  ['under a clock that ran ahead', -24 * 60, '11/03/2027'],
])('fires counted %s are no answer about the hours since', (_, hours, end) => {
  // Built from local parts, so the expected hour holds in whatever time zone the test runs.
  const now = new Date(2027, 0, 10, 12);
  vi.useFakeTimers({ toFake: ['Date'], now });
  expect(endOfOldFirePeriod(now.getTime() - hours * 3_600_000)).toBe(end);
  vi.useRealTimers();
});
