/*
 * Runs guessColumns on short lists without headings and compares what it settles with what it
 * leaves to the user. The first table checks the whole column mapping, including the empty one.
 * The second keeps the coordinates alike and varies the numbers behind them, to check whether the
 * height stays open.
 */
import { expect, test } from 'vitest';
import { guessColumns } from './guessColumns';

const usual = { name: 0, e: 1, n: 2, h: 3, code: 4 };

test.each([
  ['names with decimals', ['1.1;349117.9;6351328.9;612.3', '1.2;349217.9;6351328.9;612.3'], usual],
  ['heights that are all zero', ['P1;349117.9;6351328.9;0.00', 'P2;349217.9;6351328.9;0.00'], usual],
  ['low heights alone', ['P1;1597.1;2293.8;0.2', 'P2;1697.1;2293.8;0.3'], usual],
  ['satellites behind the heights', ['P1;349117.9;6351328.9;1.8;10', 'P2;349217.9;6351328.9;1.9;12'], usual],
  [
    'codes of which one is a number',
    ['P1;349117.9;6351328.9;CERCA', 'P2;349217.9;6351328.9;MURO', 'P3;349217.9;6351428.9;10'],
    { name: 0, e: 1, n: 2, code: 3 },
  ],
  ['whole metres without names', ['512345;212345;61.3', '512445;212345;62.1'], {}],
  ['codes between the coordinates', ['P1;512345.6;101;7456123.4', 'P2;512445.6;102;7456123.4'], {}],
])('guesses the columns of a list with %s', (_, lines, mapping) => {
  expect(guessColumns(lines.map((line) => line.split(';'))).columnMapping).toEqual(mapping);
});

// With ".6", "11, 11, 12, 12" has two kinds in four rows, few enough to count as codes. "10, 11,
// 12, 10" has three, yet stays open because whole numbers stand behind coordinates with decimals.
test.each([
  ['codes of two kinds', '.6', ['11', '11', '12', '12'], true],
  ['codes of as many kinds as corners but one', '.6', ['10', '11', '12', '10'], true],
  ['the same code', '.6', ['1', '1', '1', '1'], true],
  ['heights as whole as the coordinates', '', ['812', '813', '815', '814'], undefined],
  ['heights of which one is whole', '.6', ['812.1', '813', '815.2', '814.3'], undefined],
])('tells numbered codes from heights in a list with %s', (_, decimals, texts, isHeightOpen) => {
  const points = texts.map((text, i) => [`P${i}`, `51234${i}${decimals}`, `7456123${decimals}`, text]);
  expect(guessColumns(points).isHeightOpen).toBe(isHeightOpen);
});
