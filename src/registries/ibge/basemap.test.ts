/*
 * Tests the background map loader against files published on a fake web, with one layer made of a
 * single chunk. Each test hands its features to readRoads, which publishes them, loads a fresh
 * copy of the loader and returns what it answers for one small fixed view.
 */
import type { LonLatBox } from '../../core/records';
import 'fake-indexeddb/auto';
import { expect, test, vi } from 'vitest';
import { datasetFolder } from '../datasets/datasets';
import { TestWeb } from '../datasets/datasets.testkit';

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

/** What a view shows of a published file with these features. */
async function readRoads(features: readonly unknown[]) {
  const web = new TestWeb();
  const folder = datasetFolder('basemap');
  const chunk = { id: 'c', file: 'c.json', bbox: [-48, -3, -47, -1], count: features.length };
  web.files.set(`${folder}/manifest.json`, {
    generatedAt: 'v1',
    layers: [{ id: layerId, label: 'Vias', chunks: [chunk] }],
  });
  web.files.set(`${folder}/c.json`, { type: 'FeatureCollection', features });
  // What was read before is remembered.
  vi.resetModules();
  // Imported here and not at the top, so that the module is evaluated after the reset and starts
  // with an empty chunk cache.
  const { loadBasemapFeaturesInView } = await import('./basemap');
  return loadBasemapFeaturesInView(layerId, view);
}

test('a view shows its own roads, however many the same file has elsewhere', async () => {
  // These run from -48 to -47.7501, all west of the view. The road at -47.01 comes last of 2501,
  // so simply cutting the list at 2000 would lose it.
  const elsewhere = Array.from({ length: 2500 }, (_, i) => road(-48 + i / 10_000));
  const answer = await readRoads([...elsewhere, road(-47.01)]);
  expect(answer).toMatchObject({ state: 'complete', tooMany: true });
  expect(answer.features).toHaveLength(2000);
  expect(answer.features.map(({ name }) => name)).toContain('BR -47.01');
});

test('what cannot be drawn is left out, since one such road would bring the map down', async () => {
  const shapes = [
    { type: 'LineString', coordinates: null },
    { type: 'LineString', coordinates: [[-47, null]] },
    { type: 'MultiPolygon', coordinates: [[[-47, -2]]] },
    { type: 'GeometryCollection', geometries: [] },
    null,
  ];
  const broken = shapes.map((geometry) => ({ ...road(-47.01), geometry }));
  const { features } = await readRoads([...broken, road(-47.01)]);
  // Five broken shapes take indexes 0 to 4; the id counts places in the file, not survivors.
  expect(features.map(({ id }) => id)).toEqual([`${layerId}:c:5`]);
});
