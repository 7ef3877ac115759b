/*
 * Checks point-to-segment distance, clamped at the ends: (13, 4) is measured to (10, 0), giving 5.
 */
import { expect, test } from 'vitest';
import { computePointSegmentDistance } from './segment';

test.each([
  ['beside the segment', 5, 3, 0, 0, 10, 0, 3],
  ['beyond its end', 13, 4, 0, 0, 10, 0, 5],
  ['a segment without length', 3, 4, 0, 0, 0, 0, 5],
])('distance to a segment: %s', (_, x, y, ax, ay, bx, by, distance) => {
  expect(computePointSegmentDistance(x, y, ax, ay, bx, by)).toBeCloseTo(distance, 12);
});
