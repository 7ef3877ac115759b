/*
 * Checks that step lengths are written the Brazilian way: decimal comma, dots between thousands.
 */
import { expect, test } from 'vitest';
import { formatStep } from './planScale';

test.each([
  [0.05, '0,05'],
  [2.5, '2,5'],
  [50, '50'],
  [2_500, '2.500'],
  [10_000, '10.000'],
])('a scale bar of %d m says "%s"', (metres, text) => {
  expect(formatStep(metres)).toBe(text);
});
