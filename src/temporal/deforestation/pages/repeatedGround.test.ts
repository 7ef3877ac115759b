/*
 * Checks when repeated ground goes unmentioned, becomes a note or becomes a warning: of 100 ha
 * cleared, 0.5 stays under the one percent limit and 2 exceeds it.
 */
import { expect, test } from 'vitest';
import { describeRepeatedGround } from './repeatedGround';

test.each([
  ['nothing', 0, 100, undefined],
  ['what would be printed as 0,00 ha, also on a small lot', 0.004, 0.1, undefined],
  ['a little between neighbours', 0.5, 100, 'Polígonos vizinhos se sobrepõem em 0,50 ha'],
  ['much', 2, 100, 'Há polígonos sobrepostos na base de origem: 2,00 ha'],
])('ground that counts twice: %s', (_, repeatedHa, totalDeforestedHa, text) => {
  const said = describeRepeatedGround({ repeatedHa, totalDeforestedHa, hasAreaInconsistency: false });
  // Compares just the opening words; an expected undefined passes only when nothing is said.
  expect(said?.text.slice(0, text?.length)).toBe(text);
});
