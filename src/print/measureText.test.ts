/*
 * Checks where a line may end in a text with long words, by turning the runs of `wrapRuns` into
 * one marked string and splitting it.
 */
import { expect, test } from 'vitest';
import { wrapRuns } from './measureText';

/** What each line shows when a line ends wherever it may. */
const linesOf = (text: string) => {
  // A run of size 0.1 is the hidden blank, so it counts as a line's end; "~" marks a piece that
  // may break anywhere, such as 24 letters in a row.
  const parts = wrapRuns(text).map((run) =>
    run.fontSize === 0.1 ? '|' : run.text + (run.wordBreak ? '~' : ''),
  );
  return parts.join('').split('|');
};

test.each([
  ['an ordinary text', 'Fazenda São João/Santa Rita', ['Fazenda São João/Santa Rita']],
  ['a list without blanks', '12.345/12.346/12.347/12.348', ['12.345/', '12.346/', '12.347/', '12.348']],
  [
    'a list within a text',
    'nº 12.345;12.346;12.347,12.348 (GO)',
    ['nº 12.345;', '12.346;', '12.347,', '12.348 (GO)'],
  ],
  ['a word with no mark at all', 'x'.repeat(24), [`${'x'.repeat(24)}~`]],
  ['one beside others', `a/${'x'.repeat(30)}/b`, ['a/', `${'x'.repeat(30)}/~`, 'b']],
])('%s may break at its marks, and only a longer piece within itself', (_, text, lines) => {
  expect(linesOf(text)).toEqual(lines);
});
