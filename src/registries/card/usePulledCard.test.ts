/*
 * Checks where a released card settles: 12 px is under the 28 px threshold, so its size stays.
 */
import { expect, test } from 'vitest';
import { settlePull } from './usePulledCard';

test.each([
  ['half', -60, 'whole'],
  ['half', 12, 'half'],
  ['half', 60, 'closed'],
  ['whole', -60, 'whole'],
  ['whole', 60, 'half'],
  ['whole', 400, 'closed'],
] as const)('a %s card pulled down by %i px is %s', (size, downPx, next) => {
  expect(settlePull(size, downPx)).toBe(next);
});
