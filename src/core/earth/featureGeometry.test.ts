/*
 * Checks how the main polygon, the extent and the hit test treat several parts, holes and
 * degenerate rings. The squares below are shared by the cases, with sizes chosen so that the
 * largest part is known.
 */
import { expect, it } from 'vitest';
import { featureBox, featureContainsPoint, getMainPolygonRings } from './featureGeometry';
import type { FeatureGeometry, LonLatRing } from './publicFeature';

const square = (west: number, south: number, side: number): LonLatRing => [
  [west, south],
  [west + side, south],
  [west + side, south + side],
  [west, south + side],
  [west, south],
];
const small = [square(-47, -13, 0.01)];
/**
 * The second ring is a hole inside the first.
 */
const large = [square(-47.2, -13, 0.03), square(-47.19, -12.99, 0.01)];

it('takes the largest polygon, the first of equals, as the main one', () => {
  // The first two parts have an empty ring and a single position, so their area is 0. The last is
  // a copy of equal area, which `toBe` tells apart from `large` by identity.
  const parts = [[[]], [[[-47, -13]]] as LonLatRing[], small, large, [...large]];
  expect(getMainPolygonRings({ type: 'MultiPolygon', coordinates: parts })).toBe(large);
  expect(getMainPolygonRings({ type: 'Polygon', coordinates: small })).toBe(small);
});

it.each<[string, FeatureGeometry]>([
  ['only attributes', { type: 'Polygon', coordinates: [] }],
  ['parts of two positions', { type: 'MultiPolygon', coordinates: [[square(0, 0, 1).slice(0, 2)]] }],
  ['a part without area', { type: 'MultiPolygon', coordinates: [[square(-47, -13, 0)]] }],
])('finds no main polygon in %s', (_, geometry) => {
  expect(getMainPolygonRings(geometry)).toBeUndefined();
  // The tapped place is the very corner on which the part without area collapses: it passes the
  // box check, and the ring must refuse it.
  expect(featureContainsPoint(-47, -13, { geometry })).toBe(false);
});

it('finds places in every part, in holes too', () => {
  const geometry: FeatureGeometry = { type: 'MultiPolygon', coordinates: [small, large] };
  expect(featureBox(geometry)).toEqual([-47.2, -13, -46.99, -12.97]);
  const contains = (lon: number, lat: number) => featureContainsPoint(lon, lat, { geometry });
  // In turn: inside the small part, in the hole of the large one, and between the two, where the
  // common box holds the place but neither ring does.
  expect([contains(-46.995, -12.995), contains(-47.185, -12.985), contains(-47.05, -12.995)]).toEqual([
    true,
    true,
    false,
  ]);
});
