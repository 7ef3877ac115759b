/*
 * Checks line ends and area levels on a concave ring whose results can be worked out by hand.
 */
import { expect, test } from 'vitest';
import type { PlanePoint } from '../../../core/geometry/ring';
import { areaBelow, findLevel, findLineEnds } from './ringLevels';

/** Cuts run north, and levels count eastwards. */
const northward = { u: { x: 0, y: 1 }, nrm: { x: 1, y: 0 } };

const ringOf = (...corners: [x: number, y: number][]): PlanePoint[] => corners.map(([x, y]) => ({ x, y }));
/** With a bay that reaches in from the east. */
const comb = ringOf([0, 0], [50, 0], [50, 20], [0, 20], [0, 40], [50, 40], [50, 60], [-10, 60], [-10, 0]);

test('the line through a concave ring runs from its first to its last crossing', () => {
  expect(findLineEnds(comb, northward, 25)).toEqual(ringOf([25, 0], [25, 60]));
});

test('the level of an area is where the ring has that area below it', () => {
  // West of level 0 lie 10 × 60 = 600 m². From there the bay leaves 40 m of width, so the missing
  // 400 m² need 10 m more.
  const level = findLevel(comb, northward, 1000);
  expect(areaBelow(comb, northward, level)).toBeCloseTo(1000, 6);
  expect(level).toBeCloseTo(10, 6);
});
