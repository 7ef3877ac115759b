/*
 * Checks ring measures that start from latitude and longitude: lengths on the ground, area in the
 * projected plane, and the choice of UTM zone that the projection rests on.
 */
import { expect, test } from 'vitest';
import { computeRingArea, computeRingPerimeter, projectRing, zoneOfRing } from './ringMeasures';

const square = [
  { lat: -15, lon: -51 },
  { lat: -15, lon: -50.99 },
  { lat: -15.01, lon: -50.99 },
  { lat: -15.01, lon: -51 },
];

test('distances, perimeter and area of a ring on the ground', () => {
  expect(computeRingPerimeter(square)).toBeCloseTo(2 * 1106.49 + 1075.5 + 1075.45, 1);
  // 1106.5 m by 1075.2 m on the ellipsoid, and the grid's scale 0.9996 on both sides
  expect(computeRingArea(square)).toBeGreaterThan(1.186e6);
  expect(computeRingArea(square)).toBeLessThan(1.191e6);
  expect(computeRingPerimeter(square.slice(0, 1))).toBe(0);
  expect(computeRingArea(square.slice(0, 2))).toBe(0);
  expect(computeRingArea([])).toBe(0);
});

test('no northing of a farm on the equator is negative, wherever its ring begins', () => {
  // The first corner lies north of the equator, yet one southern latitude is enough for 22S.
  // Northern corners then get northings above 10,000,000 instead of southern ones falling below 0.
  const farm = [0.005, 0.005, -0.005, -0.005].map((lat, corner) => ({ lat, lon: -51 + (corner % 3) / 100 }));
  expect(zoneOfRing(farm)).toBe('22S');
  expect(Math.min(...projectRing(farm).map(({ n }) => n))).toBeCloseTo(10_000_000 - 552.65, 2);
  expect(zoneOfRing(farm.slice(0, 2))).toBe('22N');
});
