/*
 * Covers letters that decide the use, stray spaces, an unknown group and a blank code.
 */
import { expect, test } from 'vitest';
import { aptitudeLayText } from './landAptitude';

test.each([
  ['1aBC', 'Boa para LAVOURAS'],
  ['4p', 'Restrita para PASTAGEM PLANTADA'],
  ['5(s)', 'Restrita para SILVICULTURA'],
  [' 6', 'SEM aptidão agrícola (preservação)'],
  ['7x', '7x'],
  [' ', ''],
])('the aptitude %j reads %j', (code, text) => {
  expect(aptitudeLayText(code)).toBe(text);
});
