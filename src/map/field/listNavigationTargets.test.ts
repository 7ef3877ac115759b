import { expect, test } from 'vitest';
import { navigationFeatureCap } from '../../field/navigationTargets';
import type { MapGroups } from '../groups';
import { listNavigationTargets } from './listNavigationTargets';

/** A row of parcels from west to east. */
const listParcels = (sourceId: string) =>
  Array.from({ length: navigationFeatureCap }, (_, index) => {
    const west = index / 100;
    const ring = [
      [west, 0],
      [west + 0.01, 0],
      [west, 0.01],
      [west, 0],
    ];
    return { id: `${sourceId} ${index}`, sourceId, geometry: { type: 'Polygon', coordinates: [ring] } };
  });

test('of many parcels the surveyor is led to the nearest, whichever layer they are of', () => {
  const layers = ['car-area-imovel', 'sigef-parcela'];
  const features = new Map(layers.map((id) => [id, listParcels(id)]));
  const map = {
    area: { latest: () => ({ vertices: [] }) },
    features: { imported: [] },
    registries: { latest: () => ({ on: new Set(layers), features }) },
    stakeout: { manualTargets: [] },
    surface: { latest: () => ({ lat: 0, lon: 0 }) },
  } as unknown as MapGroups;
  const listEast = (...place: Parameters<typeof listNavigationTargets>[1][]) =>
    listNavigationTargets(map, ...place).vertices.map(({ coord }) => coord.lon);
  expect(new Set(listNavigationTargets(map).vertices.map(({ origin }) => origin))).toEqual(
    new Set(['car', 'sigef']),
  );
  expect(Math.max(...listEast())).toBeLessThan(0.4);
  expect(Math.min(...listEast({ lat: 0, lon: 0.6 }))).toBeGreaterThan(0.2);
});
