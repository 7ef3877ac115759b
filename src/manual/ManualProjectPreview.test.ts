/*
 * Checks that a scale bar gets a round length, shorter or longer than the one asked for.
 */
import { expect, test } from 'vitest';
import { computeNiceStep } from '../core/niceStep';

test.each([
  [1.4, 1],
  [34, 20],
  [36, 50],
  [74, 50],
  [760, 1000],
])('a scale bar near %d m is %d m long', (length, nice) => {
  expect(computeNiceStep(length)).toBe(nice);
});
