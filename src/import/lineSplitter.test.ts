import { expect, test } from 'vitest';
import { createLineSplitter, splitDelimitedLine } from './lineSplitter';

test('keeps separators and quotes inside a quoted cell', () => {
  expect(splitDelimitedLine('P1, "cerca, ""nova""" ,5', ',')).toEqual(['P1', 'cerca, "nova"', '5']);
});

test('a decimal comma may begin a quoted cell', () => {
  expect(splitDelimitedLine('"P1",",5","7456123,5"', ',')).toEqual(['P1', ',5', '7456123,5']);
});

test.each([
  // Seconds of an angle.
  [`P1;23°00'11,4"S;5`, ['P1', `23°00'11,4"S`, '5']],
  // A spreadsheet's protection against formulas.
  ["'-M-01;'12", ['-M-01', "'12"]],
  ['P1;;', ['P1', '', '']],
])('splits %s', (line, cells) => {
  expect(splitDelimitedLine(line, ';')).toEqual(cells);
});

test('columns set out with blanks may have blanks in their cells', () => {
  const lines = ['Ponto    Coord. E (m)   Coord. N (m)', 'Marco 1  512345.678     7456123.456'];
  expect(lines.map(createLineSplitter(lines, ' '))).toEqual([
    ['Ponto', 'Coord. E (m)', 'Coord. N (m)'],
    ['Marco 1', '512345.678', '7456123.456'],
  ]);
});
