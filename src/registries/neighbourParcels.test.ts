/*
 * Checks which public parcels are found around an L-shaped property, against registries published
 * on a `TestWeb`. Each test publishes its parcels first and then calls `findNeighbours`, which was
 * set up beforehand with a freshly loaded module. Places are given in hundredths of a degree from
 * one corner, so the numbers can be read as squares on a grid. The cases cover telling neighbours
 * from the property, the limit of 40, holes, parcels in several parts and registries that do not
 * answer.
 */
import 'fake-indexeddb/auto';
import { beforeEach, expect, it, vi } from 'vitest';
import { buildMemorialModel } from '../core/memorial/memorialModel';
import type { LatLon } from '../core/records';
import { buildParsedDataFromLatLon } from '../core/survey/surveyFromRing';
import { TestWeb } from './datasets/datasets.testkit';
import type { NeighbourAnswer } from './neighbourParcels';

const corner = { lat: -13, lon: -47 };
/**
 * Counts in hundredths of a degree, x eastwards and y northwards: `place(2, 1)` is latitude
 * -12.99, longitude -46.98.
 */
const place = (x: number, y: number): LatLon => ({ lat: corner.lat + y / 100, lon: corner.lon + x / 100 });
/** Three squares of a hundredth of a degree; the fourth, in its notch, is another's. */
const lShaped = [place(0, 0), place(2, 0), place(2, 1), place(1, 1), place(1, 2), place(0, 2)];
/**
 * Takes the same grid as `place`, so `parcel('beside', 2, 0)` starts on the property's eastern
 * edge.
 */
const parcel = (code: string, x: number, y: number) => ({
  code,
  lon: corner.lon + x / 100,
  lat: corner.lat + y / 100,
});

let web: TestWeb;
let findNeighbours: () => Promise<NeighbourAnswer>;
beforeEach(async () => {
  // Drops the modules loaded so far, so that the import below runs them anew and nothing they
  // remember passes from one test to the next.
  vi.resetModules();
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  web = new TestWeb();
  const { findNeighbourParcels } = await import('./neighbourParcels');
  const { points, info } = buildParsedDataFromLatLon(lShaped);
  // Reads nothing until a test calls it, which leaves time to publish or change files.
  findNeighbours = () => findNeighbourParcels(buildMemorialModel(points, [], true), info.coordinateSystem);
});

it('tells neighbours from the property by their outlines', async () => {
  // The property covers the first square and leaves the second, in its notch, free. The last one
  // starts two squares, some 2 km, east of the edge and so beyond the margin of 400 m.
  web.publish('car', 'car-area-imovel', 'v1', [
    parcel('part of the property', 0, 0),
    parcel('in the notch', 1, 1),
    parcel('beside', 2, 0),
    parcel('far away', 4, 0),
  ]);
  web.publish('sigef', 'sigef-parcela', 'v1', [parcel('certified', -1, 1)]);
  const { parcels, unread } = await findNeighbours();
  expect(parcels.map(({ label }) => label)).toEqual(['in the notch', 'beside', 'certified']);
  expect(unread).toEqual([]);
});

it('keeps the nearest of more parcels than a sheet shows', async () => {
  // These start 0.2 to 0.24 of a square from the eastern edge, roughly 220 to 260 m, and so within
  // the margin. With the one beside there are 51 candidates for 40 places.
  const farther = Array.from({ length: 50 }, (_, i) => parcel(`farther ${i}`, 2.2 + (i % 5) / 100, 0));
  web.publish('car', 'car-area-imovel', 'v1', farther);
  web.publish('sigef', 'sigef-parcela', 'v1', [parcel('beside', 1, 1)]);
  const { parcels } = await findNeighbours();
  // The nearest one is expected last: the choice goes by distance, but the order stays CAR before
  // SIGEF.
  expect([parcels.length, parcels.at(-1)!.label]).toEqual([40, 'beside']);
});

it('keeps the farm that has the property in a hole, however many others are near', async () => {
  const farther = Array.from({ length: 50 }, (_, i) => parcel(`farther ${i}`, 2.2 + (i % 5) / 100, 0));
  // Reaches from -5 to 7 on the grid's x axis and so far past the property on both sides.
  const around = { ...parcel('all around', -5, -5), width: 0.12 };
  web.publish('car', 'car-area-imovel', 'v1', [around, ...farther]);
  const file = [...web.files].find(([address]) => address.endsWith('c0.geojson'))![1];
  const { features } = file as { features: { geometry: { coordinates: number[][][] } }[] };
  // A GeoJSON ring ends on the point it began with, hence the first corner once more.
  const hole = [...lShaped, lShaped[0]!].map(({ lat, lon }) => [lon, lat]);
  features[0]!.geometry.coordinates.push(hole);
  const { parcels } = await findNeighbours();
  expect([parcels.length, parcels[0]!.label]).toEqual([40, 'all around']);
  expect(parcels[0]!.ringsLatLon).toHaveLength(2);
});

it('takes of a neighbour in several parts the one that lies beside, and none of the property itself', async () => {
  web.publish('car', 'car-area-imovel', 'v1', [parcel('beside', 2, 0), parcel('part of the property', 0, 0)]);
  const file = [...web.files].find(([address]) => address.endsWith('c0.geojson'))![1];
  const { features } = file as { features: { geometry: { coordinates: number[][][] } }[] };
  // Lies about 0.18 degrees east of the property. It is put first among the parts, so taking
  // simply the first part would fail the test.
  const far = [
    [-46.8, -13],
    [-46.7, -13],
    [-46.7, -12.9],
    [-46.8, -13],
  ];
  // Both features get the far part. The one on the property's own ground must go altogether,
  // without its far part staying behind as a neighbour.
  for (const { geometry } of features)
    Object.assign(geometry, { type: 'MultiPolygon', coordinates: [[far], geometry.coordinates] });
  const { parcels } = await findNeighbours();
  expect(parcels.map(({ label, ringsLatLon }) => [label, ringsLatLon[0]![0]])).toEqual([
    ['beside', [corner.lon + 0.02, corner.lat]],
  ]);
});

it('makes do with the registry that answers, and names those that did not', async () => {
  web.publish('sigef', 'sigef-parcela', 'v1', [parcel('certified', -1, 1)]);
  const certifiedOnly = await findNeighbours();
  expect(certifiedOnly.parcels.length).toBe(1);
  expect(certifiedOnly.unread).toEqual([]); // CAR is known not to be published
  // `findNeighbours` still holds the module loaded before, so the function is imported again after
  // the reset.
  vi.resetModules();
  web.isDown = true;
  const { findNeighbourParcels } = await import('./neighbourParcels');
  const { points, info } = buildParsedDataFromLatLon(lShaped);
  const model = buildMemorialModel(points, [], true);
  expect(await findNeighbourParcels(model, info.coordinateSystem)).toEqual({
    parcels: [],
    unread: ['CAR', 'SIGEF'],
  });
  // On a total station's own grid a survey lies nowhere: there was nothing to read.
  const local = points.map((point) => ({ ...point, e: point.e % 1000, n: point.n % 1000 }));
  // The remainders leave coordinates below 1000 m and the system is left blank. The web is still
  // down here, so the empty `unread` shows that no registry was asked.
  expect(await findNeighbourParcels(buildMemorialModel(local, [], true), '')).toEqual({
    parcels: [],
    unread: [],
  });
});
