/*
 * Measures one L-shaped ring, whose figures follow from its three squares, and runs it both ways
 * round: the sign of the area turns with the direction, while whether a point lies inside does
 * not.
 */
import { expect, test } from 'vitest';
import { extentDiagonal, isPointInRing, ringAreaCentroid, ringPerimeter, signedRingArea } from './ring';

/** An L of 3 squares of 10 m, counter-clockwise, where a UTM grid puts it. */
const corner = { x: 481_234.567, y: 7_456_789.123 };
const ell = [
  [0, 0],
  [20, 0],
  [20, 10],
  [10, 10],
  [10, 20],
  [0, 20],
].map(([x, y]) => ({ x: corner.x + x!, y: corner.y + y! }));

// Products of such coordinates reach 3.6e12, where doubles lie about 0.0005 apart: summed as they
// are, they could not be relied on to meet a tolerance of 0.0000005.
test('measures a ring far from the origin to the square millimetre', () => {
  expect(signedRingArea(ell)).toBeCloseTo(300, 6);
  expect(signedRingArea([...ell].reverse())).toBeCloseTo(-300, 6);
  expect(ringPerimeter(ell)).toBeCloseTo(80, 6);
  expect(extentDiagonal(ell)).toBeCloseTo(Math.hypot(20, 20), 6);
  const centroid = ringAreaCentroid(ell)!;
  // The squares have their centres at 5, 15 and 5 along x, with a mean of 25 / 3; along y it is
  // the same.
  expect(centroid.x - corner.x).toBeCloseTo(25 / 3, 6);
  expect(centroid.y - corner.y).toBeCloseTo(25 / 3, 6);
});

test.each([
  [5, 5, true],
  [15, 5, true],
  [15, 15, false],
  [-1, 5, false],
  [5, 21, false],
])('tells whether the point %d, %d lies in a ring', (x, y, inside) => {
  const point = { x: corner.x + x, y: corner.y + y };
  expect(isPointInRing(point, ell)).toBe(inside);
  expect(isPointInRing(point, [...ell].reverse())).toBe(inside);
});

test('has no centre and no area for a line or nothing', () => {
  expect(ringAreaCentroid(ell.slice(0, 2))).toBeUndefined();
  expect(signedRingArea([])).toBe(0);
  expect(ringPerimeter([])).toBe(0);
  expect(extentDiagonal([])).toBe(0);
  expect(isPointInRing(corner, [])).toBe(false);
});
