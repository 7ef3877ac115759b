import 'fake-indexeddb/auto';
import { beforeEach, expect, it, vi } from 'vitest';
import { buildParsedDataFromLatLon } from '../core/geo';
import { buildMemorialModel } from '../core/memorial';
import type { LatLon } from '../core/records';
import { TestWeb } from './testDatasets';

const corner = { lat: -13, lon: -47 };
const place = (x: number, y: number): LatLon => ({ lat: corner.lat + y / 100, lon: corner.lon + x / 100 });
/** Three squares of a hundredth of a degree; the fourth, in its notch, is another's. */
const lShaped = [place(0, 0), place(2, 0), place(2, 1), place(1, 1), place(1, 2), place(0, 2)];
const parcel = (code: string, x: number, y: number) => ({
  code,
  lon: corner.lon + x / 100,
  lat: corner.lat + y / 100,
});

let web: TestWeb;
let findNeighbours: () => Promise<{ label: string }[]>;
beforeEach(async () => {
  vi.resetModules();
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  web = new TestWeb();
  const { findNeighbourParcels } = await import('./neighbourParcels');
  const { points, info } = buildParsedDataFromLatLon(lShaped);
  findNeighbours = () => findNeighbourParcels(buildMemorialModel(points, [], true), info.coordinateSystem);
});

it('tells neighbours from the property by their outlines', async () => {
  web.publish('car', 'car-area-imovel', 'v1', [
    parcel('part of the property', 0, 0),
    parcel('in the notch', 1, 1),
    parcel('beside', 2, 0),
    parcel('far away', 4, 0),
  ]);
  web.publish('sigef', 'sigef-parcela', 'v1', [parcel('certified', -1, 1)]);
  expect((await findNeighbours()).map(({ label }) => label)).toEqual(['in the notch', 'beside', 'certified']);
});

it('makes do with the registry that answers, and with none', async () => {
  web.publish('sigef', 'sigef-parcela', 'v1', [parcel('certified', -1, 1)]);
  expect((await findNeighbours()).length).toBe(1);
  vi.resetModules();
  web.isDown = true;
  const { findNeighbourParcels } = await import('./neighbourParcels');
  const { points, info } = buildParsedDataFromLatLon(lShaped);
  const model = buildMemorialModel(points, [], true);
  expect(await findNeighbourParcels(model, info.coordinateSystem)).toEqual([]);
  expect(await findNeighbourParcels({ ...model, vertices: [] }, '')).toEqual([]);
});
