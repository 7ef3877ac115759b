/*
 * Checks that a whole name wins over its first two letters, whatever its accents, capitals and
 * blanks.
 */
import { expect, test } from 'vitest';
import { toStateAbbreviation } from './ibgeStates';

test.each([
  ['Paraná', 'PR'],
  ['PARANA ', 'PR'],
  ['Pará', 'PA'],
  ['Paraíba', 'PB'],
  ['mato  grosso do sul', 'MS'],
  [' goi', 'GO'],
  ['go', 'GO'],
  ['', ''],
])('the state "%s" is %s', (typed, abbreviation) => {
  expect(toStateAbbreviation(typed)).toBe(abbreviation);
});
