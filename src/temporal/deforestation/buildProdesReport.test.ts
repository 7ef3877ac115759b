/*
 * Tests the report builder with the registry call and the network replaced. `answer` sets what the
 * two registry layers and the two alert services return; a test then builds the report for one
 * small square property and looks at the parts that came out. Measuring is not replaced, so a
 * clearing or an alert counts only if its square really overlaps the property.
 */
import { afterEach, expect, test, vi } from 'vitest';
import type { PolygonGeometry, PublicFeature } from '../../core/earth/publicFeature';
import { askRegistries } from '../../registries/askRegistries';
import { identifyProperty } from '../reportParts/reportProperty';
import { buildProdesReport } from './buildProdesReport';

// Vitest lifts this call above the imports, so the builder already receives the mock. It has no
// behaviour until `answer` gives it one.
vi.mock('../../registries/askRegistries', () => ({ askRegistries: vi.fn() }));

/**
 * Longitude comes first: box(-55, -12, 0.01) reaches from -55 to -54.99 and from -12 to -11.99,
 * the very numbers the first test expects in the query.
 */
const box = (west: number, south: number, size: number): PolygonGeometry => ({
  type: 'Polygon',
  coordinates: [
    [
      [west, south],
      [west + size, south],
      [west + size, south + size],
      [west, south + size],
    ],
  ],
});
const property = {
  geometry: box(-55, -12, 0.01),
  properties: { cod_imovel: 'MT-1', municipio: 'Sorriso', num_area: 120 },
  sourceLabel: 'CAR',
} as unknown as PublicFeature;
/**
 * Shares the property's south-west corner and has half its side, so it lies wholly inside.
 */
const clearing = { geometry: box(-55, -12, 0.005), properties: { year: 2012, main_class: 'DESMATAMENTO' } };
/**
 * An empty day stays empty instead of becoming a bare time.
 */
const alert = (viewDate: string, classname = 'DESMATAMENTO_CR') => ({
  type: 'Feature',
  geometry: box(-54.999, -11.999, 0.001),
  properties: { classname, view_date: viewDate && `${viewDate}T00:00:00`, municipality: ' Sorriso ' },
});

// Otherwise the stubbed `fetch` would outlive its test.
afterEach(() => vi.unstubAllGlobals());

/** The layers' states and what each of the two alert services answers. */
function answer(states: { prodes: string; ibama: string }, alerts: (unknown[] | null)[]) {
  vi.mocked(askRegistries).mockImplementation((async (_work: string, _base: string, layerId: string) => {
    const isProdes = layerId === 'prodes-desmatamento';
    return {
      features: isProdes ? [clearing] : [],
      loadedChunks: 2,
      state: isProdes ? states.prodes : states.ibama,
    };
  }) as never);
  const fetch = vi.fn(async (url: string) => {
    // The first list belongs to the address without "cerrado", the second to the one with it. Null
    // becomes a 503, while an empty list is a proper answer without alerts.
    const features = alerts[url.includes('cerrado') ? 1 : 0];
    return features ? Response.json({ features }) : new Response('', { status: 503 });
  });
  vi.stubGlobal('fetch', fetch);
  return fetch;
}

test('the report brings the property, its clearings and its alerts together', async () => {
  const fetch = answer({ prodes: 'complete', ibama: 'complete' }, [[alert('2026-03-01')], []]);
  const report = (await buildProdesReport(property))!;
  expect(report.property).toEqual({
    code: 'MT-1',
    label: 'MT-1',
    municipio: 'Sorriso',
    uf: '',
    sourceLabel: 'CAR',
  });
  expect(report.analysis).toMatchObject({ declaredAreaHa: 120, distinctYears: 1 });
  expect(report.deter).toMatchObject({ available: true, totalAlerts: 1, lastDate: '2026-03-01' });
  expect(report.collection).toMatchObject({ prodesChunks: 2, embargoChunks: 2, partial: false });
  const query = new URL(fetch.mock.calls[0]![0]).searchParams;
  expect(query.get('bbox')).toBe('-55,-12,-54.99,-11.99,EPSG:4326');
});

// The mock reports two loaded chunks in every state, so the -1 comes from the state alone.
test.each(['partial', 'failed', 'offline'])('a base that was read %s says nothing', async (state) => {
  answer({ prodes: 'complete', ibama: state }, [[], []]);
  const report = (await buildProdesReport(property))!;
  expect(report.collection).toMatchObject({ prodesChunks: 2, embargoChunks: -1, partial: true });
});

// The last column is the number of alerts, or null where the report must have no alert summary at
// all. Zero is expected only when both services gave a usable answer.
test.each([
  ['both services are silent', [null, null], null],
  ['one is silent and the other knows of nothing', [[], null], null],
  ['one is silent and the other has an alert', [[alert('2026-03-01')], null], 1],
  ['both know of nothing', [[], []], 0],
  ['both have the same one', [[alert('2026-03-01')], [alert('2026-03-01')]], 1],
  ['one has no place', [[{ ...alert('2026-03-01'), geometry: null }], []], null],
  ['one lies where nobody asked', [[{ ...alert('2026-03-01'), geometry: box(-12, -55, 0.001) }], []], null],
] as [string, (unknown[] | null)[], number | null][])('alerts where %s', async (_, alerts, count) => {
  answer({ prodes: 'complete', ibama: 'complete' }, alerts);
  const report = (await buildProdesReport(property))!;
  expect(report.deter?.totalAlerts ?? null).toBe(count);
  // Where a service was silent there may be others.
  if (count !== null) expect(report.deter!.available).toBe(alerts.every(Boolean));
});

test('an area that somebody brought is called as on its card, and no registry declares anything of it', async () => {
  answer({ prodes: 'complete', ibama: 'complete' }, [[], []]);
  // The name becomes the label, but the number under `area` must not turn into a declared area.
  const properties = { name: 'Talhão Norte', area: 1_231_000.5 };
  const brought = { ...property, sourceId: 'imported-vector', sourceLabel: 'talhoes', properties };
  const report = (await buildProdesReport({ ...brought, sanitizedProperties: properties }))!;
  expect(report.property).toMatchObject({
    label: 'Talhão Norte',
    sourceLabel: 'Perímetro informado pelo usuário',
  });
  expect(report.analysis.declaredAreaHa).toBeNull();
  // Without a name the label falls back to the source's label.
  expect(identifyProperty({ ...brought, properties: {}, sanitizedProperties: {} }).label).toBe('talhoes');
});
