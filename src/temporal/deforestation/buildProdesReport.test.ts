import { afterEach, expect, test, vi } from 'vitest';
import type { PolygonGeometry, PublicFeature } from '../../core/publicFeature';
import { askRegistries } from '../../registries/askRegistries';
import { identifyProperty } from '../reportParts/reportProperty';
import { buildProdesReport } from './buildProdesReport';
import { deterCategory, summarizeDeter } from './deterAlerts';
import { parseDeterFeature } from './fetchDeterAlerts';

vi.mock('../../registries/askRegistries', () => ({ askRegistries: vi.fn() }));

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
const clearing = { geometry: box(-55, -12, 0.005), properties: { year: 2012, main_class: 'DESMATAMENTO' } };
const alert = (viewDate: string, classname = 'DESMATAMENTO_CR') => ({
  type: 'Feature',
  geometry: box(-54.999, -11.999, 0.001),
  properties: { classname, view_date: viewDate && `${viewDate}T00:00:00`, municipality: ' Sorriso ' },
});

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

test.each(['partial', 'failed', 'offline'])('a base that was read %s says nothing', async (state) => {
  answer({ prodes: 'complete', ibama: state }, [[], []]);
  const report = (await buildProdesReport(property))!;
  expect(report.collection).toMatchObject({ prodesChunks: 2, embargoChunks: -1, partial: true });
});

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

test('the latest fourteen alerts are listed, and a year back is counted from the latest', () => {
  const dates = Array.from({ length: 20 }, (_, i) => `2025-${String(1 + (i % 12)).padStart(2, '0')}-15`);
  const alerts = [...dates, '2024-02-28', ''].map((date) => parseDeterFeature(alert(date))!);
  const summary = summarizeDeter(property.geometry, alerts, true);
  expect(summary.totalAlerts).toBe(22);
  expect(summary.alerts).toHaveLength(14);
  expect(summary).toMatchObject({ firstDate: '2024-02-28', lastDate: '2025-12-15' });
  expect(summary.recentAreaHa / summary.totalAreaHa).toBeCloseTo(20 / 22, 6);
  expect(parseDeterFeature({ geometry: { type: 'LineString' }, properties: {} })).toBeNull();
});

test.each([
  ['CS_GEOMETRICO', 'corte_seletivo'],
  ['MINERACAO_DESMATAMENTO', 'mineracao'],
  ['CICATRIZ_DE_QUEIMADA', 'queimada'],
  ['DEGRADACAO', 'degradacao'],
  ['NUVEM', 'outro'],
])('the alert class %s is of the category %s', (text, category) => {
  expect(deterCategory(text)).toBe(category);
});

test.each([
  [
    { nome_area: 'Fazenda Modelo', municipio_: 'Porto Sereno', uf_id: 'PA' },
    'Fazenda Modelo',
    'Porto Sereno',
    'PA',
  ],
  [{ nome_area: 'Fazenda Modelo', municipio_: 1500800, uf_id: 15 }, 'Fazenda Modelo', '', ''],
  [
    { no_ti: 'Rio das Pedras', no_municipio: 'Porto Sereno', sg_uf: 'PA' },
    'Rio das Pedras',
    'Porto Sereno',
    'PA',
  ],
  [{ nome_proje: 'PA Boa Vista', municipio: 'Porto Sereno' }, 'PA Boa Vista', 'Porto Sereno', ''],
])('the registry attributes %j name the property', (properties, label, municipio, uf) => {
  expect(identifyProperty({ ...property, properties })).toMatchObject({ label, municipio, uf });
});

test('an area that somebody brought is called as on its card, and no registry declares anything of it', async () => {
  answer({ prodes: 'complete', ibama: 'complete' }, [[], []]);
  const properties = { name: 'Talhão Norte', area: 1_231_000.5 };
  const brought = { ...property, sourceId: 'imported-vector', sourceLabel: 'talhoes', properties };
  const report = (await buildProdesReport({ ...brought, sanitizedProperties: properties }))!;
  expect(report.property).toMatchObject({
    label: 'Talhão Norte',
    sourceLabel: 'Perímetro informado pelo usuário',
  });
  expect(report.analysis.declaredAreaHa).toBeNull();
  expect(identifyProperty({ ...brought, properties: {}, sanitizedProperties: {} }).label).toBe('talhoes');
});
