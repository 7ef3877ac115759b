/*
 * Checks how one delimited line becomes trimmed cells, with a comma or a semicolon as separator.
 */
import { expect, test } from 'vitest';
import { splitDelimitedLine } from './lineSplitter';

test('keeps separators and quotes inside a quoted cell', () => {
  // The blank before the opening quote doesn't keep it from opening the cell; each doubled quote
  // becomes one.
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
