/*
 * Checks which corners the surveyor is offered as targets and what they are called. Each test
 * builds just the parts of the map's groups that the two listing functions read, hence the casts
 * through `unknown`. The cases cover the choice among many parcels, the names of lot corners, and
 * a walked area beside an imported project.
 */
import { expect, test } from 'vitest';
import type { LatLon } from '../../core/records';
import type { RingVertex } from '../../core/survey/ringVertex';
import { navigationFeatureCap } from '../../field/stakeout/navigationTargets';
import type { MapGroups } from '../groups';
import { listCornersToFind, listNavigationTargets } from './listNavigationTargets';

/** A row of parcels from west to east. */
const listParcels = (sourceId: string) =>
  Array.from({ length: navigationFeatureCap }, (_, index) => {
    // Each parcel begins 0.01 degrees east of the one before. Its ring has four positions but
    // three corners, as the last repeats the first.
    const west = index / 100;
    const ring = [
      [west, 0],
      [west + 0.01, 0],
      [west, 0.01],
      [west, 0],
    ];
    return { id: `${sourceId} ${index}`, sourceId, geometry: { type: 'Polygon', coordinates: [ring] } };
  });

// Each layer alone would fill the limit. Both have the same outlines, so the nearest parcels are
// about half from one and half from the other.
test('of many parcels the surveyor is led to the nearest, whichever layer they are of', () => {
  const layers = ['car-area-imovel', 'sigef-parcela'];
  const features = new Map(layers.map((id) => [id, listParcels(id)]));
  const map = {
    area: { latest: () => ({ vertices: [] }) },
    division: {},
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
  // The given place counts instead of the middle of the view, which is still at longitude 0: the
  // parcels at the western end drop out.
  expect(Math.min(...listEast({ lat: 0, lon: 0.6 }))).toBeGreaterThan(0.2);
});

test('the corners of applied lots are targets, by the names that they have in documents', () => {
  const place = (lon: number, lat: number) => ({ lat, lon });
  const tract = [place(0, 0), place(0.002, 0), place(0.002, 0.001), place(0, 0.001)];
  const [a, b, c, d] = tract as [LatLon, LatLon, LatLon, LatLon];
  // The dividing line meets the tract's southern and northern sides here. These two corners belong
  // to both lots but not to the tract's own vertices.
  const [south, north] = [place(0.001, 0), place(0.001, 0.001)];
  const list = (parentVertices: readonly RingVertex[]) => {
    // Each call makes a new layer record, so the sources remembered for an earlier layer cannot
    // bring their names into this one.
    const parcels = [
      { label: 'Lote 1', ring: [a, south, north, d] },
      { label: 'Lote 2', ring: [south, b, c, north] },
    ];
    const map = {
      area: { latest: () => ({ vertices: [] }) },
      division: { applied: { layer: { parentVertices, parcels } } },
      features: { imported: [] },
      registries: { latest: () => ({ on: new Set(), features: new Map() }) },
      stakeout: { manualTargets: [] },
      surface: { latest: () => a },
    } as unknown as MapGroups;
    return listNavigationTargets(map).vertices.map(({ name }) => name);
  };
  // Four corners of the first lot, then four of the second. The shared ones keep their names: D1
  // and D2 stand in both.
  expect(list(tract.map((corner, index) => ({ ...corner, name: `M-0${index + 1}` })))).toEqual([
    'M-01',
    'D1',
    'D2',
    'M-04',
    'D1',
    'M-02',
    'M-03',
    'D2',
  ]);
  // Without names the count begins anew in each lot, so the lot's name must tell them apart: the
  // southern dividing point is P2 in Lote 1 and P1 in Lote 2.
  expect(list(tract)).toEqual(
    [1, 2].flatMap((lot) => [1, 2, 3, 4].map((corner) => `Lote ${lot} · P${corner}`)),
  );
});

test('the nearest corner is one of the project, and none that was walked some metres beside it', () => {
  const [project] = listParcels('arquivo');
  const find = (source: RingVertex['source'], imported = [project]) => {
    const map = {
      area: { latest: () => ({ vertices: [{ lat: 0, lon: 0, source }] }) },
      division: {},
      features: { imported },
      registries: { latest: () => ({ on: new Set(), features: new Map() }) },
      stakeout: { manualTargets: [] },
      surface: { latest: () => ({ lat: 0, lon: 0 }) },
    } as unknown as MapGroups;
    return listCornersToFind(map).length;
  };
  // The area has one corner and the project three. Walked beside the project, the area's own is
  // left out: 3. Traced, it counts too: 1 + 3 = 4. Walked without a project, it is all there is:
  // 1.
  expect([find('walked'), find('traced'), find('walked', [])]).toEqual([3, 4, 1]);
});
