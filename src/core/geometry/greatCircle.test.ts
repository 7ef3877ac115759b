/*
 * Checks bearings in the four main directions loosely, then short ways on the ground against
 * reference values closely: to 5 mm and 0.0005 degrees.
 */
import { expect, test } from 'vitest';
import { computeBearing, computeHaversineDistance } from './greatCircle';

test.each([
  ['north', { lat: -15, lon: -47 }, 0],
  ['east', { lat: -16, lon: -46 }, 90],
  ['south', { lat: -17, lon: -47 }, 180],
  ['west', { lat: -16, lon: -48 }, 270],
])('a bearing to the %s', (_, to, expected) => {
  // East and west along a parallel are not exactly 90 and 270: over 1 degree of longitude at 16
  // south, a great circle sets out about 0.14 degrees nearer the pole.
  expect(Math.abs(computeBearing({ lat: -16, lon: -47 }, to) - expected)).toBeLessThan(0.15);
});

// By a geodesic solver on GRS 80.
test.each([
  [{ lat: -2.4785145, lon: -48.48669534 }, { lat: -2.47604918, lon: -48.48637347 }, 274.946, 7.48097],
  [{ lat: -15.78, lon: -47.93 }, { lat: -15.77, lon: -47.92 }, 1540.347, 44.07995],
  [{ lat: -30, lon: -52 }, { lat: -30.01, lon: -52 }, 1108.525, 180],
])('a way on the ground', (from, to, distanceM, bearingDeg) => {
  expect(computeHaversineDistance(from, to)).toBeCloseTo(distanceM, 2);
  expect(computeBearing(from, to)).toBeCloseTo(bearingDeg, 3);
});
