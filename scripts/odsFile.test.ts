/*
 * Checks addresses at the columns where the letters grow: 25 to 26, and 702.
 */
import { expect, test } from 'vitest';
import { addressOf } from './odsFile.ts';

test.each([
  [0, 'A7'],
  [12, 'M7'],
  [25, 'Z7'],
  [26, 'AA7'],
  [702, 'AAA7'],
])('column %i is in the address %s', (column, address) => {
  expect(addressOf({ row: 6, column })).toBe(address);
});
