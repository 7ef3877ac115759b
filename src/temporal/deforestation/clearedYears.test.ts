/*
 * Checks which trend a short series of yearly areas gets.
 */
import { expect, test } from 'vitest';
import { prodesTrend } from './clearedYears';

// In the second series 11 against 10 stays within a fifth.
test.each([
  [[10, 10, 10], 'indefinida'],
  [[10, 10, 10, 13], 'estavel'],
  [[10, 20, 20, 20], 'alta'],
  [[40, 10, 10, 10], 'queda'],
  [[0, 1, 1, 1], 'alta'],
] as const)('areas of %j hectares are a series that is %s', (areas, trend) => {
  expect(prodesTrend(areas.map((areaHa, i) => ({ year: 2010 + i, areaHa })))).toBe(trend);
});
