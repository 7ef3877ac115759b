/*
 * Checks how `listStretches` joins, parts and sorts sides by neighbour, on made-up rows of sides.
 */
import { expect, it } from 'vitest';
import type { MemorialSegment } from '../../core/records';
import { listStretches } from './neighbourStretches';

/** Names and lengths of the stretches along a row of sides, each given as its neighbour and its length. */
function stretchesOf(...sides: [confrontante: string, length: number][]) {
  const segments = sides.map(([confrontante]) => ({ confrontante }) as MemorialSegment);
  // Only order and lengths matter here, so each side starts at 0 and its `x2` is its length.
  const outline = sides.map(([, length]) => ({ x1: 0, y1: 0, x2: length, y2: 0 }));
  return listStretches(segments, outline).map(({ name, length, sides }) => [
    name,
    length,
    sides.map(({ x2 }) => x2),
  ]);
}

it('joins the sides of one neighbour, the longest stretch and side first', () => {
  // The first and last Rio meet across the last vertex: 5 + 1 = 6.
  expect(stretchesOf(['Rio', 5], ['José', 2], ['José ', 8], ['Rio', 1])).toEqual([
    ['José', 10, [8, 2]],
    ['Rio', 6, [5, 1]],
  ]);
});

it('parts a neighbour who comes twice, and leaves out sides without one', () => {
  // The unnamed side parts 5 from 7, and José keeps them from joining across the last vertex.
  expect(stretchesOf(['Rio', 5], ['', 20], ['Rio', 7], ['José', 1])).toEqual([
    ['Rio', 7, [7]],
    ['Rio', 5, [5]],
    ['José', 1, [1]],
  ]);
});

it('has one stretch where one neighbour is all around', () => {
  // A single run has no other end to join, so nothing is counted twice.
  expect(stretchesOf(['Rio', 5], ['Rio', 7])).toEqual([['Rio', 12, [7, 5]]]);
});
