/*
 * Checks that numbering repeats passes over names that the list already holds.
 */
import { expect, test } from 'vitest';
import { numberRepeats } from './lists';

// In the third row the second A skips A-2, which stands further on, and becomes A-3; the last A
// goes on to A-4.
test.each([
  ['nothing that is there once', ['A', 'B'], ['A', 'B']],
  ['what comes again', ['A', 'B', 'A', 'A', 'B'], ['A', 'B', 'A-2', 'A-3', 'B-2']],
  ['around what has such a name already', ['A', 'A', 'A-2', 'A'], ['A', 'A-3', 'A-2', 'A-4']],
  [
    'apart from other numbered texts',
    ['A', 'A-2', 'A-2', 'A', 'A-2-2'],
    ['A', 'A-2', 'A-2-3', 'A-3', 'A-2-2'],
  ],
])('numbers %s', (_, texts, numbered) => {
  expect(numberRepeats(texts, (text, occurrence) => `${text}-${occurrence}`)).toEqual(numbered);
});
