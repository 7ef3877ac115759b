/*
 * Checks how a ring is parted at a level, and how levels, areas and line ends belong together. Two
 * rings serve for this: a plain rectangle, and a comb whose bay makes one line cross four sides.
 * As cuts run north, a level is simply an x coordinate.
 */
import { describe, expect, test } from 'vitest';
import type { PlanePoint } from '../../core/geometry/ring';
import { areaBelow, areaOf, findLevel, findLineEnds, partRing, runsThereAndBack } from './cutRing';

/** Cuts run north, and levels count eastwards. */
const northward = { u: { x: 0, y: 1 }, nrm: { x: 1, y: 0 } };

const ringOf = (...corners: [x: number, y: number][]): PlanePoint[] => corners.map(([x, y]) => ({ x, y }));
const rectangle = ringOf([0, 0], [100, 0], [100, 60], [0, 60]);
/** With a bay that reaches in from the east. */
const comb = ringOf([0, 0], [50, 0], [50, 20], [0, 20], [0, 40], [50, 40], [50, 60], [-10, 60], [-10, 0]);

describe('a ring parted along a line', () => {
  // The line at 99.97 passes 3 cm from the corners at x = 100. Within 5 cm both count as on the
  // line, so the upper part gets only these two corners and no area. Within 1 cm they don't, and a
  // strip of 0.03 × 60 = 1.8 is cut off.
  test.each([
    ['between its corners', 30, 0.05, { areas: [1800, 4200], crossed: 2, met: 0 }],
    ['a hair beside a side, which then is the line', 99.97, 0.05, { areas: [6000, 0], crossed: 0, met: 2 }],
    [
      'as near to a side, where that is too far to be met',
      99.97,
      0.01,
      { areas: [5998.2, 1.8], crossed: 2, met: 0 },
    ],
    ['outside of it', 120, 0.05, { areas: [6000, 0], crossed: 0, met: 0 }],
  ])('%s', (_, level, cornerM, expected) => {
    const { below, above, crossings, met } = partRing(rectangle, northward, level, cornerM);
    const areas = [below, above].map((ring) => Number(areaOf(ring).toFixed(3)));
    expect({ areas, crossed: crossings.length, met: met.length }).toEqual(expected);
  });

  test('over a bay has a corner on every side that is crossed', () => {
    const { below, above, crossings } = partRing(comb, northward, 25, 0.05);
    expect(crossings.map(({ at }) => at.y).sort((a, b) => a - b)).toEqual([0, 20, 40, 60]);
    expect(areaOf(below) + areaOf(above)).toBe(areaOf(comb));
  });
});

test('only a cut over a bay leaves a part whose sides run there and back', () => {
  const cutAt = (ring: PlanePoint[], level: number) => partRing(ring, northward, level, 0.05);
  const isInParts = (ring: PlanePoint[]) => runsThereAndBack(ring, northward.u);
  // East of x = 25 the comb is two teeth in one ring, which runs north from y = 20 to 40 to join
  // them and comes back south over the same stretch.
  expect(isInParts(cutAt(comb, 25).above)).toBe(true);
  expect([cutAt(comb, 25).below, cutAt(comb, -5).above, cutAt(rectangle, 30).above].map(isInParts)).toEqual([
    false,
    false,
    false,
  ]);
});

test('the line through a concave ring runs from its first to its last crossing', () => {
  expect(findLineEnds(comb, northward, 25)).toEqual(ringOf([25, 0], [25, 60]));
});

test('the level of an area is where the ring has that area below it', () => {
  // West of x = 0 lie 600, and the two teeth add 40 per metre: 600 + 40 × 10 = 1000.
  const level = findLevel(comb, northward, 1000);
  expect(areaBelow(comb, northward, level)).toBeCloseTo(1000, 6);
  expect(level).toBeCloseTo(10, 6);
});
