/*
 * Checks that parcels are ranked by the distance to their box, with one large farm around the
 * place and small lots east of it.
 */
import { expect, test } from 'vitest';
import type { PublicFeature } from '../../core/earth/publicFeature';
import { nearestFeatures } from './shownParcels';

function square(id: string, west: number, south: number, side: number): PublicFeature {
  const [east, north] = [west + side, south + side];
  const ring = [
    [west, south],
    [east, south],
    [east, north],
    [west, north],
  ];
  return { id, geometry: { type: 'Polygon', coordinates: [ring] } } as unknown as PublicFeature;
}

test('a large farm is near to whoever stands in it, before the small lots beside it', () => {
  const farm = square('farm', -48.06, -15.06, 0.12);
  const lots = [0.07, 0.08, 0.09].map((east) => square(`lot ${east}`, -48 + east, -15, 0.005));
  const nothing = { ...farm, id: 'nothing', geometry: { type: 'Polygon', coordinates: [] } } as PublicFeature;
  // The farm's box spans longitudes -48.06 to -47.94, so its distance is 0; the lots begin 0.07,
  // 0.08 and 0.09 degrees away. They are passed in reverse, so the order must come from sorting.
  const near = nearestFeatures([nothing, ...lots.toReversed(), farm], { lat: -15, lon: -48 }, 3);
  expect(near.map(({ id }) => id)).toEqual(['farm', 'lot 0.07', 'lot 0.08']);
});
