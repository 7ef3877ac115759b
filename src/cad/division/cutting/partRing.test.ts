/*
 * Checks how rings are parted at a level, on small shapes whose results can be worked out by hand.
 * Rings are written as text and compared as text, so the expected strings fix the first corner and
 * the direction of each part as well as its shape.
 */
import { expect, test } from 'vitest';
import type { PlanePoint } from '../../../core/geometry/ring';
import { areaOf } from './divisionFrame';
import { isInParts, partRing } from './partRing';

/** Cuts run north, and levels count eastwards. */
const northward = { u: { x: 0, y: 1 }, nrm: { x: 1, y: 0 } };

const rectangle = '0,0 100,0 100,60 0,60';
const corner = '0,0 300,0 300,100 100,100 100,200 0,200';
/** With a bay that reaches in from the east. */
const comb = '0,0 50,0 50,20 10,20 10,40 50,40 50,60 0,60';
/** Its bay comes to a point. */
const notched = '0,0 50,0 50,10 20,30 50,50 50,60 0,60';

/**
 * Each corner becomes an object of its own. `isInParts` compares objects, so a corner written
 * twice here would not count as one the ring comes back to.
 */
const readRing = (text: string): PlanePoint[] =>
  text.split(' ').map((point) => {
    const [x = 0, y = 0] = point.split(',').map(Number);
    return { x, y };
  });
const writeRing = (ring: readonly PlanePoint[]) => ring.map(({ x, y }) => `${x},${y}`).join(' ');

// At 99.97 the corners at x = 100 are 0.03 m off, within the 0.05 m reach, and count as on the
// line; a side crossed far from its ends is still cut at 99.97.
test.each([
  ['between its corners', rectangle, 30, '0,0 30,0 30,60 0,60', '30,0 100,0 100,60 30,60'],
  ['a hair beside a side, which then is the line', rectangle, 99.97, rectangle, '100,0 100,60'],
  ['along a side', corner, 100, '0,0 100,0 100,100 100,200 0,200', '100,0 300,0 300,100 100,100'],
  ['a hair beside one', corner, 99.97, '0,0 99.97,0 100,100 100,200 0,200', '99.97,0 300,0 300,100 100,100'],
  ['beside a bay', comb, 10, '0,0 10,0 10,20 10,40 10,60 0,60', undefined],
])('a ring is parted %s', (_, ring, level, below, above) => {
  const parted = partRing(readRing(ring), northward, level, 0.05);
  expect(writeRing(parted.below)).toBe(below);
  if (above) expect(writeRing(parted.above)).toBe(above);
  expect(isInParts(parted.above)).toBe(above === undefined);
});

test('what is cut off over a bay is in parts, and whole again once they are apart', () => {
  const tract = readRing(comb);
  const { below, above, crossings } = partRing(tract, northward, 25, 0.05);
  expect(crossings.map(({ at }) => at.y).sort((a, b) => a - b)).toEqual([0, 20, 40, 60]);
  expect([below, above].map(isInParts)).toEqual([false, true]);
  // 1200 + 1000 = 2200: the way between the arms runs there and back and encloses nothing.
  expect(areaOf(below) + areaOf(above)).toBe(areaOf(tract));

  const eastward = { u: { x: 1, y: 0 }, nrm: { x: 0, y: 1 } };
  // Level 30 lies in the bay, so each arm falls whole to one side.
  const arms = partRing(above, eastward, 30, 0.05);
  expect([arms.below, arms.above].map(writeRing)).toEqual([
    '25,0 50,0 50,20 25,20',
    '25,40 50,40 50,60 25,60',
  ]);
});

test('parts that only touch in a corner are parts', () => {
  const { above } = partRing(readRing(notched), northward, 20, 0.05);
  expect(isInParts(above)).toBe(true);
  // 30 × 60 less the notch's triangle, 40 × 30 / 2.
  expect(areaOf(above)).toBe(1200);
});
