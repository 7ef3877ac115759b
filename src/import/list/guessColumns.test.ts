/*
 * Gives guessColumns and mayBeCodes short lists and checks what they conclude from the numbers
 * alone. Lists are written as lines with semicolons and split here, since guessColumns takes rows
 * of cells; expected columns count from 0. Where isOpen is true, the user still has to be asked.
 */
import { expect, test } from 'vitest';
import { guessColumns, mayBeCodes } from './guessColumns';

/**
 * Code 4 is expected even where lines have only four cells: the column behind the height goes to
 * the codes without a look at whether it exists.
 */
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

// With two points, one repeated text already passes as telling them apart, since 2 - 1 = 1. So a
// letter with a digit behind it decides: "P1" and "P-7" are names, "MC" and "1" are not.
test.each([
  [
    'a code behind the name',
    ['P1;MC;512345.6;7456123.4;612.3', 'P2;CE;512445.6;7456123.4;613.3'],
    { name: 0, code: 1 },
  ],
  [
    'a numbered code there',
    ['P1;11;512345.6;7456123.4;612.3', 'P2;;512445.6;7456123.4;613.3'],
    { name: 0, code: 1 },
  ],
  [
    'a code before the name',
    ['MC;P1;512345.6;7456123.4;612.3', 'MC;P2;512445.6;7456123.4;613.3'],
    { name: 1, code: 0 },
  ],
  [
    'a count before the name',
    ['1;P-7;512345.6;7456123.4;612.3', '2;P-9;512445.6;7456123.4;613.3'],
    { name: 1, code: 0 },
  ],
])('finds name and coordinates in a list with %s', (_, lines, texts) => {
  const { columnMapping, isOpen } = guessColumns(lines.map((line) => line.split(';')));
  expect([columnMapping, isOpen]).toEqual([{ ...texts, e: 2, n: 3, h: 4 }, undefined]);
});

// 74.99 drops out because both numbers behind it are clearly coordinates, the degrees by having
// five decimals or more. The line with degrees gets no mapping at all, as a pair behind a number
// has to be UTM.
test.each(['P1;74.99;512345.6;7456123.4;612.3', 'P1;74.99;-17.8710651;-51.7137885;612.3'])(
  'a distance before them is no coordinate in "%s"',
  (line) => {
    const { e, n, lat, lon } = guessColumns([line.split(';')]).columnMapping;
    expect([e, n, lat, lon]).not.toContain(1);
  },
);

// An azimuth takes the distance behind it along: in "156°47';74.99;612.3" the 74.99 is skipped,
// which leaves column 5 for the heights.
test.each([
  ['whole heights', ['812', '813'], 3, undefined],
  ['heights that are all 0', ['0', '0'], 3, undefined],
  ['heights near the sea before precisions', ['3.2;0.009;0.014', '3.4;0.008;0.012'], 3, undefined],
  ['precisions before the heights', ['0.012;812.3', '0.011;813.3'], 4, undefined],
  ['satellites and a PDOP', ['11;1.3', '12;1.4'], 3, true],
  ['distances and azimuths of a perimeter', ["74.99;156°47'", "106.56;271°50'"], undefined, undefined],
  [
    'azimuths and distances before the heights',
    ["156°47';74.99;612.3", "271°50';106.56;613.3"],
    5,
    undefined,
  ],
  ['two heights', ['812.3;820.1', '813.3;821.1'], 3, true],
  ['a numbered code before the heights', ['102;812.3', '103;813.3'], 4, true],
  ['precisions only', ['0.012;0.020', '0.011;0.021'], undefined, true],
])('proposes the column of the heights in a list with %s', (_, texts, h, isOpen) => {
  const points = texts.map((text, i) => `P${i};51234${i}.6;7456123.6;${text}`.split(';'));
  const { columnMapping, isOpen: asks } = guessColumns(points);
  expect([columnMapping.h, asks]).toEqual([h, isOpen]);
});

test.each([
  [['11', '11', '12', '12'], true],
  [['0', '0', '0', '0'], false],
  [['812', '813', '815', '814'], true],
  [['812.1', '812.1', '812.1', '812.1'], false],
])('heights of %s may be codes: %s', (heights, answer) => {
  // The easting needs its decimals: beside whole metres, whole heights don't count as codes.
  expect(
    mayBeCodes(
      heights.map((h) => ({ e: '512345.6', h })),
      { h: 3 },
    ),
  ).toBe(answer);
});
