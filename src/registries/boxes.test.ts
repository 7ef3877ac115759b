/*
 * Checks the box arithmetic on boxes written as west, south, east, north. The overlap and cover
 * tables try each case both ways round, since the answer must depend neither on which box comes
 * first nor on the order of the list.
 */
import { expect, it } from 'vitest';
import { bboxesOverlap } from '../core/earth/lonLatBox';
import type { LonLatBox } from '../core/records';
import { bboxesOverlapStrict, commonBox, coversBox, spreadPlaces, withMargin } from './boxes';

const box: LonLatBox = [0, 0, 10, 10];

it.each<[where: string, other: LonLatBox, meets: boolean, overlaps: boolean]>([
  ['inside', [2, 2, 3, 3], true, true],
  ['over an edge', [9, 4, 12, 5], true, true],
  ['along an edge', [10, 0, 12, 10], true, false],
  ['at a corner', [10, 10, 12, 12], true, false],
  ['beside', [11, 0, 12, 10], false, false],
])('a box %s meets another one, and overlaps it only with ground in common', (_, other, meets, overlaps) => {
  expect([bboxesOverlap(box, other), bboxesOverlap(other, box)]).toEqual([meets, meets]);
  expect([bboxesOverlapStrict(box, other), bboxesOverlapStrict(other, box)]).toEqual([overlaps, overlaps]);
});

// The gap leaves only the strip from 5 to 5.1 open, and the frame only the middle from 4 to 6 each
// way, although its boxes reach all four edges. The box that starts at 20 has to be passed over
// without spoiling the cover.
it.each<[given: string, covers: boolean, ...boxes: LonLatBox[]]>([
  ['none', false],
  ['the box itself', true, box],
  ['two halves', true, [0, 0, 5, 10], [5, -1, 10, 11]],
  ['two halves with a gap', false, [0, 0, 5, 10], [5.1, 0, 10, 10]],
  ['three corners', false, [0, 0, 5, 5], [5, 0, 10, 5], [0, 5, 5, 10]],
  [
    'four corners and one beside',
    true,
    [20, 0, 30, 9],
    [0, 0, 6, 6],
    [5, 0, 10, 5],
    [0, 5, 5, 10],
    [4, 4, 10, 10],
  ],
  ['a frame around a hole', false, [0, 0, 10, 4], [0, 6, 10, 10], [0, 0, 4, 10], [6, 0, 10, 10]],
])('knows whether boxes cover another one together: %s', (_, covers, ...boxes) => {
  expect([coversBox(boxes, box), coversBox(boxes.toReversed(), box)]).toEqual([covers, covers]);
});

// A tenth of the width 10 is 1, and of the height 20 it is 2.
it('measures margins and common ground on each side by itself', () => {
  expect(withMargin([0, 0, 10, 20], 0.1)).toEqual([-1, -2, 11, 22]);
  expect(commonBox(box, [5, -5, 20, 8])).toEqual([5, 0, 10, 8]);
});

// Two steps have their middles at 0.25 and 0.75: 1 and 3 of the width 4, 2 and 6 of the height 8.
it('spreads places over the middles of equal fields', () => {
  expect(spreadPlaces([0, 0, 4, 8], 2)).toEqual([
    [1, 2],
    [1, 6],
    [3, 2],
    [3, 6],
  ]);
});
