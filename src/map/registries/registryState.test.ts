/*
 * Checks how the state of the public layers changes when layers are read, switched off or found to
 * be unpublished. The tests share one `state`, which works because the functions return a new
 * state instead of changing the one they get.
 */
import { expect, test } from 'vitest';
import type { PublicFeature } from '../../core/earth/publicFeature';
import {
  keepLayers,
  listRows,
  noteDatasets,
  type RegistryState,
  showLayer,
  switchLayer,
} from './registryState';
import { noLoads } from './sigefDebug';

const car = { id: 'car-area-imovel' };
const sigef = { id: 'sigef-parcela' };

/**
 * `corner` moves one point of the outline and `status` changes an attribute alone. Each call
 * builds new arrays, so `toBe` can tell a geometry that was kept from an equal copy.
 */
function parcel(id: string, { corner = 1, status = 'AT' } = {}): PublicFeature {
  const ring = [
    [0, 0],
    [2, 0],
    [corner, 1],
    [0, 2],
    [0, 0],
  ];
  return {
    id,
    geometry: { type: 'Polygon', coordinates: [ring] },
    properties: { status },
  } as unknown as PublicFeature;
}

const former = [parcel('a'), parcel('b')];
const state: RegistryState = {
  datasets: {},
  on: new Set([car.id, sigef.id]),
  features: new Map([
    [car.id, former],
    [sigef.id, [parcel('c')]],
  ]),
  lastRead: { box: [0, 0, 1, 1], layers: [] },
  counters: noLoads,
};

test('a parcel keeps its outline until that is surveyed anew, so that it isn’t drawn again, but not its attributes', () => {
  // Parcel a has a new status on the same outline; b has its corner moved from 1 to 1.5.
  const features = [parcel('a', { status: 'CA' }), parcel('b', { corner: 1.5 })];
  const shown = showLayer(state, car, { state: 'partial', features }).features.get(car.id)!;
  expect(shown).toEqual(features);
  expect(shown[0]!.geometry).toBe(former[0]!.geometry);
});

test.each(['failed', 'offline'] as const)('parcels stay when the next load is %s', (outcome) => {
  // The very same object comes back, not a copy.
  expect(showLayer(state, car, { state: outcome, features: [] })).toBe(state);
});

test('a layer that is switched off loses its parcels, and what was read no longer counts', () => {
  const { on, features, lastRead } = switchLayer(state, car.id, false);
  expect([[...on], [...features.keys()], lastRead]).toEqual([[sigef.id], [sigef.id], undefined]);
  expect([...keepLayers(state, [car]).features.keys()]).toEqual([car.id]);
});

test('a layer is switched off only when its dataset is known to lack it', () => {
  // The CAR dataset is known and lists no layers. The SIGEF one is absent, which counts as
  // available.
  const datasets = { car: { layerIds: [], generatedAt: '' } } as unknown as RegistryState['datasets'];
  const known = noteDatasets(state, datasets);
  expect([...known.on]).toEqual([sigef.id]);
  const available = Object.fromEntries(listRows(known).map(({ id, isAvailable }) => [id, isAvailable]));
  expect([available[car.id], available[sigef.id]]).toEqual([false, true]);
});
