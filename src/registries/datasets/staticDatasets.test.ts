/*
 * Drives the dataset loader end to end against a simulated web: each test publishes parcels as
 * files of a layer, loads a view or a box, and checks the features, the counts and the read state
 * that come back. What the loader keeps between calls lives in its module, so it is imported anew
 * before each test, after the web has been set up. Several tests rely on that memory within one
 * test: a second load shows what was kept and what is asked for again. The area reader is plain
 * computation and is imported once.
 */
import type { LonLatBox } from '../../core/records';
import 'fake-indexeddb/auto';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { TestWeb } from './datasets.testkit';
import { readAreaAttribute } from './registryFeature';

const layerId = 'car-area-imovel';
/**
 * A tenth of a degree each way, so the margin of 0.1 keeps features up to 0.01 degrees beyond an
 * edge.
 */
const view: LonLatBox = [-47.1, -13.1, -47, -13];
const west = { code: 'GO-1', lon: -47.09, lat: -13.05 };
const east = { code: 'GO-2', lon: -47.02, lat: -13.05, attributes: { nome_imovel: 'Boa Vista', cpf: '1' } };

let web: TestWeb;
let load: typeof import('./staticDatasets');

beforeEach(async () => {
  // Without this the import below would return the module of the previous test, with its cached
  // features.
  vi.resetModules();
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  web = new TestWeb();
  // Each list becomes a file of its own, so west and east can fail separately.
  web.publish('car', layerId, 'v1', [west], [east]);
  load = await import('./staticDatasets');
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

it('reads the properties of a view, without personal data', async () => {
  const { features, ...counts } = await load.loadFeaturesInView('car', layerId, view);
  expect(counts).toMatchObject({ state: 'complete', loadedChunks: 2, tooManyFeatures: false });
  expect(features.map(({ id }) => id)).toEqual([`car_${layerId}_GO-1`, `car_${layerId}_GO-2`]);
  expect(features[1]!.properties).toEqual({ cod_imovel: 'GO-2', nome_imovel: 'Boa Vista' });
  expect(features[1]!.diagnosticMessage).toContain('O CAR é declaratório');
  await load.loadFeaturesInView('car', layerId, view);
  // Still 2 after the second load: both files came out of the cache.
  expect(web.countAsked('.geojson')).toBe(2);
});

it('says what it could not read, and asks for it again', async () => {
  const file = [...web.files.keys()].find((address) => address.endsWith('c1.geojson'))!;
  const content = web.files.get(file);
  const empty = { type: 'FeatureCollection', features: [] };
  // The west file is cached after the first round and goes on giving its one feature. The east
  // file is not kept as long as its read isn't whole, so each round meets the next failure.
  for (const failure of [500, new Response('<html>Entrar</html>'), empty]) {
    web.files.set(file, failure);
    const answer = await load.loadFeaturesInView('car', layerId, view);
    expect([answer.state, answer.features.length]).toEqual(['partial', 1]);
  }
  web.files.set(file, content);
  expect((await load.loadFeaturesInView('car', layerId, view)).state).toBe('complete');
});

it('takes a file that the publication lists and does not have for not read, and asks for it again', async () => {
  const file = [...web.files.keys()].find((address) => address.endsWith('c1.geojson'))!;
  const content = web.files.get(file);
  web.files.delete(file);
  expect((await load.loadFeaturesInView('car', layerId, view)).state).toBe('partial');
  web.files.set(file, content);
  expect((await load.loadFeaturesInView('car', layerId, view)).state).toBe('complete');
});

it.each([
  [
    'no answer',
    () => {
      web.isDown = true;
    },
    'failed',
  ],
  ['a refused manifest', () => web.files.set(manifestAddress(), 403), 'failed'],
  ['a login page', () => web.files.set(manifestAddress(), new Response('<html>')), 'failed'],
])('fails with %s, and asks again after 5 seconds', async (_, fail, state) => {
  // Only the date is faked and stands still; timers stay real, so that awaited work can go on.
  vi.useFakeTimers({ toFake: ['Date'] });
  fail();
  expect((await load.loadFeaturesInView('car', layerId, view)).state).toBe(state);
  await load.loadFeaturesInView('car', layerId, view);
  // Two loads, one request: the failure is remembered for a while.
  expect(web.countAsked('manifest')).toBe(1);
  web.isDown = false;
  // Puts back the manifest that two of the cases replaced.
  web.publish('car', layerId, 'v1', [west], [east]);
  vi.setSystemTime(Date.now() + 5001);
  expect((await load.loadFeaturesInView('car', layerId, view)).state).toBe('complete');
});

/**
 * Declared below the table that uses it, which works because the table's functions run only once
 * the tests do.
 */
const manifestAddress = () => [...web.files.keys()].find((address) => address.endsWith('manifest.json'))!;

it('shares one manifest request, and asks for nothing without a network', async () => {
  await Promise.all([
    load.loadFeaturesInView('car', layerId, view),
    load.loadFeaturesInView('car', 'car-outra', view),
  ]);
  expect(web.countAsked('manifest')).toBe(1);
  const asked = web.asked.length;
  // Nothing of this dataset was loaded before, so no kept answer can stand in.
  expect((await load.loadFeaturesInView('sigef', 'sigef-parcela', view, { offline: true })).state).toBe(
    'offline',
  );
  expect(web.asked.length).toBe(asked);
});

it('keeps features just beyond the view, drops repeated ones, and caps what the map draws', async () => {
  // All on the same ground, but with codes of their own, so their ids differ.
  const many = Array.from({ length: 1600 }, (_, i) => ({ code: `GO-${i}`, lon: -47.05, lat: -13.05 }));
  web.publish('car', layerId, 'v2', [
    ...many,
    ...many,
    { code: 'near', lon: -46.995, lat: -13.05 },
    { code: 'far', lon: -46.9, lat: -13.05 },
  ]);
  const answer = await load.loadFeaturesInView('car', layerId, view);
  // 2 × 1600 + 2 = 3202 are read; "far" lies outside the margin, which leaves 3201; the repeated
  // codes fall away, which leaves 1600 and "near".
  expect(answer).toMatchObject({
    tooManyFeatures: true,
    rawCount: 3202,
    visibleCount: 3201,
    dedupedCount: 1601,
  });
  expect(answer.features.length).toBe(1500);
  // The box has neither margin nor cap: "near" drops out, and the 1600 all come.
  const all = await load.loadAllFeaturesInBbox('car', layerId, view);
  expect(all.features.length).toBe(1600);
});

it.each([
  ['the whole publication', () => web.files.set(manifestAddress(), 404)],
  ['the layer', () => web.publish('car', 'car-outra', 'v1', [west])],
  ['any of its files', () => web.publish('car', layerId, 'v1')],
])(
  'a strict reader takes %s that is not published for not read, also after the map saw it',
  async (_, remove) => {
    remove();
    // For the map, what isn't published is simply empty. This load comes first so that its
    // remembered answer could mislead the strict one.
    expect((await load.loadFeaturesInView('car', layerId, view)).state).toBe('complete');
    const { state } = await load.loadAllFeaturesInBbox('car', layerId, view, { isStrict: true });
    expect(state).not.toBe('complete');
  },
);

it('fails when it is cancelled, and remembers nothing of it', async () => {
  const cancel = new AbortController();
  const answer = load.loadFeaturesInView('car', layerId, view, { signal: cancel.signal });
  // Aborted before the answer is awaited, while the load is still under way.
  cancel.abort();
  await expect(answer).rejects.toThrow(/abort/i);
  expect((await load.loadFeaturesInView('car', layerId, view)).features.length).toBe(2);
});

// Zero and negative areas count as not stated, so the next key is tried: 0 and -1 lead on to
// 250.5.
it.each([
  [{ area_ha: '12,5' }, 12.5],
  [{ area_ha: '1.234,56 ha' }, 1234.56],
  [{ area: 1234567.891 }, 1234567.891],
  [{ area_ha: 0, area: -1, qtd_area_p: '250.5' }, 250.5],
  [{ nome: 'x' }, undefined],
])('reads the declared area of %j', (attributes, area) => {
  expect(readAreaAttribute(attributes)).toBe(area);
});

// With parcel codes, the two B are one. With empty ones the outline decides, and the second and
// third parcels share theirs.
it.each([
  ['sigef-parcela', ['A', 'B', 'B']],
  ['sigef-snci', ['', '', '']],
])('keeps every parcel of one property in %s', async (layer, codes) => {
  const parcels = codes.map((code, i) => ({
    code: '',
    lon: i === 0 ? -47.05 : -47.06,
    lat: -13.05,
    attributes: { parcela_co: code, codigo_imo: '9500413354019' },
  }));
  web.publish('sigef', layer, 'v1', parcels);
  const { features } = await load.loadFeaturesInView('sigef', layer, view);
  expect(features.length).toBe(2);
  expect(new Set(features.map(({ id }) => id)).size).toBe(2);
});

it('keeps neighbours of one property that begin at the corner they share, each once', async () => {
  const parcel = { code: '9500413354019', lon: -47.05, lat: -13.05 };
  // A negative width extends to the other side of the same corner, so the three outlines begin
  // alike and get the same id at first.
  const parcels = [0.01, -0.01, -0.02].map((width) => ({ ...parcel, width }));
  // The second file holds them in reverse. Its first, of width -0.02, differs from the plain id
  // and from ~2, then matches ~3 and is dropped.
  web.publish('sigef', 'sigef-snci', 'v1', parcels, parcels.toReversed());
  const { features } = await load.loadFeaturesInView('sigef', 'sigef-snci', view);
  const id = 'sigef_sigef-snci_9500413354019~-47.05000,-13.05000~-47.05000,-13.05000~5';
  expect(features.map((feature) => feature.id)).toEqual([id, `${id}~2`, `${id}~3`]);
});

it('counts two embargoes on the same ground twice, and one that two files hold once', async () => {
  const embargo = (num_tad: string) => ({ code: '', lon: -47.05, lat: -13.05, attributes: { num_tad } });
  // Same outline, same id: only the attributes tell 7 from 8, which becomes ~2. The 8 of the
  // second file matches that one and is dropped.
  web.publish('ambiental', 'ibama-embargo', 'v1', [embargo('7'), embargo('8')], [embargo('8')]);
  const { features } = await load.loadAllFeaturesInBbox('ambiental', 'ibama-embargo', view);
  expect(features.map(({ properties }) => properties.num_tad)).toEqual(['7', '8']);
});

it('tells how far the yearly clearings go in the region, also where the box has older ones only', async () => {
  const clearing = (lon: number, year: number) => ({ code: '', lon, lat: -13.05, attributes: { year } });
  web.publish('ambiental', 'prodes-desmatamento', 'v1', [clearing(-47.05, 2012), clearing(-47.9, 2026)]);
  const box: LonLatBox = [-47.06, -13.06, -47.04, -13.04];
  const { features, latestYear } = await load.loadAllFeaturesInBbox('ambiental', 'prodes-desmatamento', box);
  // The clearing of 2026 lies outside the box but was read with the same file, so it counts for
  // the year and not among the features.
  expect([features.length, latestYear]).toEqual([1, 2026]);
});

it('shows nothing of a person in layers that keep every attribute', async () => {
  const attributes = { proprietario: 'Ana', num_tad: '7', qtd_area_embargada: 3 };
  web.publish('ambiental', 'ibama-embargo', 'v1', [{ code: '', lon: -47.05, lat: -13.05, attributes }]);
  const { features } = await load.loadFeaturesInView('ambiental', 'ibama-embargo', view);
  expect(features[0]!.properties.proprietario).toBe('Ana');
  expect(features[0]!.sanitizedProperties).toEqual({ codigo_imo: '', num_tad: '7', qtd_area_embargada: 3 });
  // Without a code the id ends in the outline: first point, last point and number of points. A
  // closed square ends where it began and has 5.
  expect(features[0]!.id).toMatch(/_-47\.05000,-13\.05000~-47\.05000,-13\.05000~5$/);
});
