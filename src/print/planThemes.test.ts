/*
 * Works the tint through by number: 0x0e is 14, and 14 + 241 × 0.5 = 134.5 becomes hex 87.
 */
import { expect, test } from 'vitest';
import { tintWithWhite } from './planThemes';

test.each([
  ['#0e7490', 0.5, '#87bac8'],
  ['#0E7490', 0, '#0e7490'],
  ['#0e7490', 1, '#ffffff'],
  ['teal', 0.5, 'teal'],
])('%s tinted by %d is %s', (color, share, tint) => {
  expect(tintWithWhite(color, share)).toBe(tint);
});
