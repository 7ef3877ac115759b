/*
 * Checks which rows a scroll position needs and how the kept range grows towards them.
 */
import { expect, test } from 'vitest';
import { findRows, growTowards } from './rowRange';

// For 75 to 125, row 0 ends at 50 and is skipped; rows 1 and 2 reach 150, so the end is 3.
test.each([
  ['at the start', 0, 100, [0, 2]],
  ['in the middle', 75, 125, [1, 3]],
  ['above the list', -200, -10, [0, 0]],
  ['below it', 900, 1000, [4, 4]],
])('the rows between two heights, %s', (_, top, bottom, [start, end]) => {
  expect(findRows([50, 50, 50, 50], top, bottom)).toEqual({ start, end });
});

const kept = { start: 10, end: 40 };
const visible = { start: 20, end: 30 };

test.each([
  ['what is seen comes at once, the rest two at a time', { start: 20, end: 25 }, { start: 18, end: 30 }],
  ['rows too far away go', { start: 0, end: 30 }, { start: 10, end: 32 }],
  ['after a jump nothing of before is kept', { start: 90, end: 99 }, { start: 18, end: 32 }],
])('%s', (_, current, next) => {
  expect(growTowards(kept, visible, current)).toEqual(next);
});
