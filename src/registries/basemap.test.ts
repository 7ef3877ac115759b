/*
 * Checks that the cap on answered features doesn't cost a view its own roads. One chunk holds 2500
 * roads outside the view and a single one inside; the answer is cut to 2000 and must still contain
 * that one.
 */
import 'fake-indexeddb/auto';
import { expect, test } from 'vitest';
import type { LonLatBox } from '../core/webMercator';
import { loadBasemapFeaturesInView } from './basemap';
import { datasetFolder } from './datasets';
import { TestWeb } from './datasets.testkit';

const layerId = 'basemap-vias';
const view: LonLatBox = [-47.02, -2.01, -47, -1.99];

const road = (lon: number) => ({
  type: 'Feature',
  properties: { nome: `BR ${lon}` },
  geometry: {
    type: 'LineString',
    coordinates: [
      [lon, -2],
      [lon + 0.001, -2],
    ],
  },
});

test('a view shows its own roads, however many the same file has elsewhere', async () => {
  const web = new TestWeb();
  const folder = datasetFolder('basemap');
  // These start between -48 and -47.7501, well west of the view's edge at -47.02. The road in view
  // comes after them in the file, so simply keeping the first 2000 would lose it.
  const elsewhere = Array.from({ length: 2500 }, (_, i) => road(-48 + i / 10_000));
  const features = [...elsewhere, road(-47.01)];
  const chunk = { id: 'c', file: 'c.json', bbox: [-48, -3, -47, -1], count: features.length };
  web.files.set(`${folder}/manifest.json`, {
    generatedAt: 'v1',
    layers: [{ id: layerId, label: 'Vias', chunks: [chunk] }],
  });
  web.files.set(`${folder}/c.json`, { type: 'FeatureCollection', features });
  const answer = await loadBasemapFeaturesInView(layerId, view);
  expect(answer).toMatchObject({ state: 'complete', tooMany: true });
  expect(answer.features).toHaveLength(2000);
  expect(answer.features.map(({ name }) => name)).toContain('BR -47.01');
});
