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

test('a comma before a blank or at the end of a line is no decimal one', () => {
  const lines = ['P1 512345.678, 7456123.456, 812.3,', 'P2 512445.678, 7456123.456, 812.4,'];
  expect(lines.map(createLineSplitter(lines, ' '))[0]).toEqual(['P1', '512345.678', '7456123.456', '812.3']);
});
