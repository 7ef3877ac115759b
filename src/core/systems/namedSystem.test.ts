/*
 * Checks the suggested system: a numbered zone takes its hemisphere from the northing, while the
 * fallback 22S becomes 22N only for a plausible easting with a northing below 1,000,000.
 */
import { expect, test } from 'vitest';
import { guessSystem } from './namedSystem';

test.each([
  ['', { e: 512_000, n: 7_456_000 }, '', '22S'],
  ['SIRGAS2000 Fuso 23', { e: 512_000, n: 7_456_000 }, 'SIRGAS 2000', '23S'],
  ['', { e: 455_514, n: 210_268 }, '', '22N'],
  ['SAD 69', { e: 455_514, n: 210_268 }, 'SAD 69', '22N'],
  ['a local grid', { e: 1000, n: 5000 }, '', '22S'],
])('suggests a system for "%s" at %o', (text, point, datum, zone) => {
  expect(guessSystem(text, point)).toMatchObject({ datum, zone, hemisphere: zone.at(-1) });
});
