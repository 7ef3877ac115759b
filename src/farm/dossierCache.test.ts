/*
 * Runs the dossier's sources against simulated services and an in-memory IndexedDB, and checks
 * when a kept answer is used, renewed or refused. A typical test asks once to fill the store, then
 * moves the date, lets a service fail or damages the record, and asks again; the number of
 * requests tells whether the network was touched. The closing table sends bodies that arrive with
 * status 200 and still hold no answer: they have to end as null, not as an empty finding.
 */
import 'fake-indexeddb/auto';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { setFieldMode } from '../platform/network/fieldMode';
import { readJson, writeJson } from '../platform/store/keyValueStore';
import { geometryBbox } from './farmRecords';
import { exampleLot, startServices } from './services.testkit';
import { fetchClimate } from './sources/climate';
import { fetchFireSpots } from './sources/fireSpots';
import { fetchLandAptitude } from './sources/landAptitude';
import { fetchMiningProcesses } from './sources/mining';
import { fetchNdviSeries } from './sources/ndvi';
import { fetchSoil } from './sources/soil';
import { findNearbyWarehouses } from './sources/warehouses';

let services: ReturnType<typeof startServices>;
beforeEach(() => {
  services = startServices();
});
// Also runs after a failed test, so neither a replaced fetch nor a frozen date reaches the next
// one.
afterEach(() => {
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

const box = geometryBbox(exampleLot)!;
/**
 * The same outline moved 0.02 degrees east: as another place it must not get the answer kept for
 * the first.
 */
const neighbour = {
  type: 'Polygon' as const,
  coordinates: exampleLot.coordinates.map((ring) =>
    ring.map(([lon, lat]): [number, number] => [lon + 0.02, lat]),
  ),
};

describe('an answer of the services', () => {
  test('is kept: a young one is not asked again, an old one stands in for a failed request', async () => {
    // Only Date is faked. Real timers go on running, so nothing that waits for one gets stuck.
    vi.useFakeTimers({ toFake: ['Date'], now: Date.parse('2027-01-10T12:00:00Z') });
    services.edition = 2;
    const first = await fetchMiningProcesses(exampleLot);
    expect(first!.data.length).toBeGreaterThan(0);
    services.failing = ['anm'];
    // Mining answers count as new for a day. At 23 h 59 min the kept one is returned although the
    // service now fails; at 24 h 01 min the service is asked, fails, and the same answer comes
    // back as stale.
    vi.setSystemTime(Date.parse('2027-01-11T11:59:00Z'));
    expect(await fetchMiningProcesses(exampleLot)).toEqual(first);
    vi.setSystemTime(Date.parse('2027-01-11T12:01:00Z'));
    expect(await fetchMiningProcesses(exampleLot)).toEqual({ ...first, stale: true });
    expect(await fetchMiningProcesses(neighbour)).toBeNull();
    // The first answer, the failed renewal and the neighbour's failed request; the call at 11:59
    // adds none.
    expect(services.requests).toHaveLength(3);
  });

  test('does in field mode however old it is, and nothing is asked', async () => {
    vi.useFakeTimers({ toFake: ['Date'], now: Date.parse('2027-01-10T12:00:00Z') });
    const first = await fetchMiningProcesses(exampleLot);
    vi.setSystemTime(Date.parse('2027-01-12T12:00:00Z'));
    setFieldMode(true);
    try {
      expect(await fetchMiningProcesses(exampleLot)).toEqual({ ...first, stale: true });
      // Nothing was kept for soil or vegetation, so without the network there is nothing to fall
      // back on.
      expect(await fetchSoil(-2.46, -48.49)).toBeNull();
      expect(await fetchNdviSeries(exampleLot)).toBeNull();
      expect(services.requests).toHaveLength(1);
    } finally {
      // Field mode outlives the test unless it is put back, also when an expectation fails.
      setFieldMode(false);
    }
  });

  test('that was kept while the clock ran ahead is asked for again', async () => {
    vi.useFakeTimers({ toFake: ['Date'], now: Date.parse('2031-01-10T12:00:00Z') });
    await fetchMiningProcesses(exampleLot);
    vi.setSystemTime(Date.parse('2027-01-10T12:00:00Z'));
    // The kept answer is dated four years ahead. Its negative age must not pass for young, or it
    // would stay in use until 2031.
    expect(await fetchMiningProcesses(exampleLot)).toMatchObject({ fetchedAt: Date.now(), stale: false });
  });

  test('that covers the country stands beside the small records, and leaves from among them', async () => {
    vi.useFakeTimers({ toFake: ['Date'], now: Date.parse('2027-01-10T12:00:00Z') });
    writeJson('velunor:dossie:conab:all', { data: [], fetchedAt: 1 });
    const first = await findNearbyWarehouses(-2.46, -48.49);
    expect(first!.data.length).toBeGreaterThan(0);
    // Writing to the large store first removes the record of the same name among the small ones.
    expect(readJson('velunor:dossie:conab:all')).toBeUndefined();
    expect(await findNearbyWarehouses(-2.46, -48.49)).toEqual(first);
    services.failing = ['publishedData'];
    // Eight days later, past the seven that this source's answers last.
    vi.setSystemTime(Date.parse('2027-01-18T12:00:00Z'));
    expect(await findNearbyWarehouses(-2.46, -48.49)).toEqual({ ...first, stale: true });
    expect(services.requests).toHaveLength(2);
  });

  // The last two are dated now, so age can't be why they are refused: the form of the data is,
  // down to a number kept as text.
  test.each([
    { data: {}, fetchedAt: 'ontem' },
    { data: 'x', fetchedAt: Date.now() },
    {
      data: { clayPct: '30', sandPct: 40, siltPct: 30, wrb: null, wrbProbabilidade: null },
      fetchedAt: Date.now(),
    },
  ])('is asked for again when the store holds %j', async (stored) => {
    const key = 'velunor:dossie:solo:-2.46,-48.49';
    writeJson(key, stored);
    expect((await fetchSoil(-2.46, -48.49))!.data.clayPct).toEqual(expect.any(Number));
    expect(readJson(key)).toMatchObject({ fetchedAt: expect.any(Number) });
    // The damaged record is put back to show that it doesn't serve as a stale answer either.
    writeJson(key, stored);
    services.failing = ['soilGrids'];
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
    expect(distances).toEqual([...distances].sort((a, b) => a - b));
    expect(distances.at(-1)).toBeLessThanOrEqual(50);
    // Latitude comes first in this filter, unlike in GeoJSON positions.
    expect(services.requests.find(({ name }) => name === 'embrapa')!.url.searchParams.get('cql_filter')).toBe(
      'INTERSECTS(geometry,POINT(-2.46 -48.49))',
    );
  });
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
  // A new Response for each call, since a body can be read only once.
  vi.stubGlobal('fetch', async () => new Response(body));
  // Mining is held to the bodies without a feature list and to the one that admits it was cut
  // short.
  if (!body.includes('"features"') || body.includes('exceeded'))
    expect(await fetchMiningProcesses(exampleLot)).toBeNull();
  expect(await fetchFireSpots(box)).toBeNull();
  expect(await fetchClimate(-2.46, -48.49)).toBeNull();
  expect(await fetchLandAptitude(-2.46, -48.49)).toBeNull();
});
