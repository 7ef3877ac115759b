/*
 * Pins the exact patterns, order included, that a typed word is turned into, with and without
 * `areShortWhole`.
 */
import { expect, it } from 'vitest';
import { listNamePatterns } from './namePatterns';

it.each([
  ['JOSÉ', ['%J_SE%', '%JOS_%']],
  ['CURUCA', ['%C_RU_A%', '%CUR__A%', '%CURU__%']],
  ['CRISTOVAO', ['%CR_STOV_O%', '%CRIST_V_O%']],
  // Too little would be left of a short word: each accent is asked for.
  ['SÁ', ['%SÁ%', '%SA%', '%SÂ%', '%SÃ%', '%S_A%', '%S__A%']],
  ['SANTA', ['%S_NTA%', '%SANT_%', '%STA%']],
  ['JB', ['%JB%', '%J_B%', '%J__B%']],
  ["D'ÁVILA", ['%D__VILA%', '%D_AV_LA%', '%D_AVIL_%', '%D_VILA%']],
])('looks for %s by %j', (word, patterns) => {
  // The typed "JOSÉ" is not in its own list because "JOS_" already covers it.
  expect(listNamePatterns(word)).toEqual(patterns);
});

it('looks for a short word as one of its own where its letters are in too many names', () => {
  expect(listNamePatterns('SÁ', { areShortWhole: true })).toEqual(['S_ %', '% S_ %', '% S_']);
  // "JOSE" has four letters, one too many for a short word, so the option changes nothing.
  expect(listNamePatterns('JOSÉ', { areShortWhole: true })).toEqual(['%J_SE%', '%JOS_%']);
});
