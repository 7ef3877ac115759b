/*
 * Checks normalizeDegrees at the wrap: -1e-15 + 360 rounds to 360, which must become 0.
 */
import { expect, test } from 'vitest';
import { normalizeDegrees } from './numbers';

test('directions a hair west of north stay below the full circle', () => {
  expect(normalizeDegrees(-1e-15)).toBe(0);
  expect(normalizeDegrees(725)).toBe(5);
});
