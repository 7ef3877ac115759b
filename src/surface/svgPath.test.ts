/*
 * Pins down the path's text, its rounding and the blank result without points.
 */
import { expect, test } from 'vitest';
import { pathThrough } from './svgPath';

test('writes places to a tenth of a pixel', () => {
  const places = [
    { x: 0, y: -0.04 },
    { x: -0.26, y: 10.05 },
    { x: -12.34, y: 1e6 },
  ];
  // -0.04 rounds to zero and loses its sign, while -0.26 becomes -3 tenths and keeps it.
  expect(pathThrough(places)).toBe('M0 0L-0.3 10.1L-12.3 1000000');
  expect(pathThrough(places.slice(1), true)).toBe('M-0.3 10.1L-12.3 1000000Z');
  expect(pathThrough([], true)).toBe('');
});
