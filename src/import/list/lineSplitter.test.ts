/*
 * Checks how lines of a list become cells, first with a separator and quotes, then where only
 * blanks part the columns. A blank splitter learns its columns from the whole list before it parts
 * a single line, so these tests build it from all lines and then map it over them. A list it can't
 * part is refused when a point is split, not when the splitter is made.
 */
import { expect, test } from 'vitest';
import { createBlankSplitter, createLineSplitter, splitDelimitedLine } from './lineSplitter';

test('keeps separators and quotes inside a quoted cell', () => {
  expect(splitDelimitedLine('P1, "cerca, ""nova""" ,5', ',')).toEqual(['P1', 'cerca, "nova"', '5']);
});

// The quote before ",5" has a separator right behind it and must still open the cell, or the 5
// would become a cell of its own.
test('a decimal comma may begin a quoted cell', () => {
  expect(splitDelimitedLine('"P1",",5","7456123,5"', ',')).toEqual(['P1', ',5', '7456123,5']);
});

// A quote inside a quoted cell is kept as long as the text up to the next separator ends with
// another quote: behind 11,4 comes S", so the cell goes on. Where no quote follows at all, the
// opening one is dropped and the separator still parts. The apostrophe goes only before =, +, -,
// or @, so "'12" keeps it.
test.each([
  // Seconds of an angle.
  [`P1;23°00'11,4"S;5`, ['P1', `23°00'11,4"S`, '5']],
  [`"P1";"23°00'11,4"S";"44°52'46,3"W"`, ['P1', `23°00'11,4"S`, `44°52'46,3"W`]],
  ['"P1" ;"Sítio "Boa Vista" e outros";5', ['P1', 'Sítio "Boa Vista" e outros', '5']],
  // Never closed.
  ['P2;"Estrada;512445,6', ['P2', 'Estrada', '512445,6']],
  // A spreadsheet's protection against formulas.
  ["'-M-01;'12", ['-M-01', "'12"]],
  ['P1;;', ['P1', '', '']],
])('splits %s', (line, cells) => {
  expect(splitDelimitedLine(line, ';')).toEqual(cells);
});

// The commas turn into blanks, which makes gaps wide between the numbers but not behind the name.
// Parting at gaps would leave "P1 512345.678" as one cell, so single words have to do it.
test('a comma before a blank or at the end of a line is no decimal one', () => {
  const lines = ['P1 512345.678, 7456123.456, 812.3,', 'P2 512445.678, 7456123.456, 812.4,'];
  expect(lines.map(createLineSplitter(lines, ' '))[0]).toEqual(['P1', '512345.678', '7456123.456', '812.3']);
});

/**
 * A single bar is as wide as its blank, so numbers under each other stay so. Where each line lacks
 * another number, both have five words, and only these places show the gaps.
 */
const withBlanks = (line: string) => line.replace(/\|+/g, ' ');

/** Bars show where cells begin, in the place of blanks. Lines without any aren't looked at. */
test.each([
  [
    'headings and names with blanks, set out with wide gaps',
    ['Ponto   |Coord. E (m)  |Coord. N (m)', 'Marco 1 |512345.678    |7456123.456'],
  ],
  [
    'an empty cell among columns that stand under each other',
    [
      'Ponto    E           N            H        HRMS',
      'P1       512345.678  7456123.456  612.300  0.012',
      'Marco 2 |512445.678 |7456123.456|         |0.015',
    ],
  ],
  [
    'a remark under its heading',
    [
      'Ponto |Este (m)   |Norte (m)   |Cota (m) |Descrição',
      'P1     512345,678  7456123,456   812,345  Cerca de arame',
      'P2    |512445,678 |7456123,456|          |Canto do muro',
    ],
  ],
  [
    'texts before the coordinates',
    [
      'Ponto  Confrontante   E (m)       N (m)        Cota',
      '1      João da Silva  498211.347  7392455.118  655.210',
      '2      Marco          498333.902  7392470.553  661.873',
      '3     |Rio Claro     |498402.118 |7392391.007 |649.914',
    ],
  ],
  [
    'another number missing on each line',
    [
      '1     |498211.347 |7392455.118 |655.210|        |CERCA',
      '2     |498333.902 |7392470.553|         |0.012  |CERCA',
    ],
  ],
  [
    'angles written with blanks',
    ['Ponto   Latitude         Longitude        Alt', 'P1     |23 34 16.4442 S |47 01 16.8042 W |640.25'],
  ],
  ['a code behind a numbered name', ['Marco 1|CERCA|512345.6|7456123.4']],
  [
    'names with a number of their own and without',
    ['P1|512345.6|7456123.4|612.3', 'Marco 2|512445.6|7456123.4|613.1'],
  ],
  [
    'remarks of any length behind the numbers',
    ['Ponto|E|N|Cota|Obs', '1|512345.6|7456123.4|612.3|CERCA DE ARAME', '2|512445.6|7456123.4|612.3|MURO'],
  ],
  [
    'numbers that lost their zeros',
    ['1|1000.25|5000.25|100.25', '2|1012|5020.11|100.51', '3|1045.01|5033.2|101.21', '4|1030.01|5012.7|101'],
  ],
  ['whole metres only', ['1001|250|380|12', '1002|260|381|13']],
])('reads %s', (_, lines) => {
  const parted = lines.filter((line) => line.includes('|'));
  const cells = parted.map((line) => line.split('|').map((cell) => cell.trim()));
  // Lines without bars are learnt from as well, so headings and complete points still shape the
  // result.
  const split = createBlankSplitter(lines.map(withBlanks));
  // What is empty at a line's end makes no difference.
  const trimEnd = (row: string[]) => row.slice(0, 1 + row.findLastIndex(Boolean));
  // Parting before a remark adds an empty last cell to lines that have none. The expected cells
  // aren't trimmed, so no line with bars may end with an empty one.
  expect(parted.map(withBlanks).map(split).map(trimEnd)).toEqual(cells);
});

const points = ['P1 512345.678 7456123.456 612.3 102', 'P2 512445.678 7456123.456 613.1 102'];

// A whole number among decimals passes only within their spread on either side: beside 61.3 and
// 61.4 that is 61.2 to 61.5, so 102 is refused. "Pedra azul" has the usual five words, but "azul"
// stands where eastings are.
test.each([
  ['lacks a coordinate', [...points, 'P3 7456023.4 613.3 102']],
  ['lacks its height', [...points, 'P3 512445.6 7456023.4 102']],
  ['lacks its code, but has a name of two words', [...points, 'Pedra azul 512445.6 7456023.4 613.3']],
  [
    'has a code where the others have heights',
    ['P1 512345.6 7456123.4 61.3', 'P2 512445.6 7456123.4 61.4', 'P3 512445.6 7456023.4 102'],
  ],
  [
    'has a remark where the others have heights',
    [
      'P1 512345.6 7456123.4 612.3 CERCA',
      'P2 512445.6 7456123.4 612.4 CERCA',
      'P3 512445.6 7456023.4 4 FIOS',
    ],
  ],
  [
    'has one of two precisions',
    ['P1 512345.6 7456123.4 0.012 0.020', 'P2 512445.6 7456123.4 0.011 0.021', 'P3 512445.6 7456023.4 0.015'],
  ],
  [
    'has a name that may end with a number, or an easting that may be one',
    ['Ponto X Y Z', '1 10.25 20.25 15.25', '2 14.25 26.25 15.5', 'BASE 12 21.5 15.5'],
  ],
])('refuses a list in which a point %s, and says what to do', (_, lines) => {
  const readAll = () => lines.map(createBlankSplitter(lines));
  expect(readAll).toThrow(/^Só espaços separam as colunas .* Exporte a lista com ponto e vírgula/);
});

// Splitting P1 already throws, yet the message names P3: the lines have 5, 5, 4 and 5 words, and
// the first that differs from the middle count is shown.
test('names the line that is unlike the others', () => {
  const lines = [...points, 'P3 512445.6 7456023.4 102', 'P4 512445.6 7456023.4 613.2 102'];
  expect(() => lines.map(createBlankSplitter(lines))).toThrow('a linha "P3 512445.6 7456023.4 102" não tem');
});

// "Folha 3 12" has no measure, and "Área 12.5" is a word of four letters with one number behind
// it, so neither counts as a point that would have to be refused.
test('leaves titles and sums whole', () => {
  const lines = ['Folha 3 12', 'Ponto E N Cota', 'P1 512345.6 7456123.4 612.3', 'Área 12.5'];
  expect(lines.map(createBlankSplitter(lines)).map(({ length }) => length)).toEqual([1, 4, 4, 1]);
});
