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

test('takes no numbered codes for heights', () => {
  const codes = ['11', '11', '12', '12'];
  const points = codes.map((code, i) => [`P${i}`, `51234${i}.6`, '7456123.4', code]);
  expect(guessColumns(points).isHeightOpen).toBe(true);
});
