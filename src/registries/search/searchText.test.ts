/*
 * Pins how names are cut into words and how a search is matched against a property's name, place
 * and state: each searched word must begin one of the property's words or mean its state.
 */
import { expect, it } from 'vitest';
import { hitNameTokens, isNumberSearch, matchesNameTokens, nameTokens, searchedTokens } from './searchText';

it('keeps the words that tell properties apart', () => {
  expect(nameTokens('Fazenda São João, São Pedro II')).toEqual(['SAO', 'JOAO', 'PEDRO', 'II']);
});

it.each([
  ['boa vis', true],
  ['Faz. Boa Vista do Olho Dagua', true],
  ["olho d'água", true],
  ['boa vista patos', true],
  ['boa vista MG', true],
  ['boa vista Minas Gerais', true],
  ['boa vista Minas', false],
  ['boa vista GO', false],
  ['bela vista', false],
])('"%s" finds the Fazenda Boa Vista do Olho d’Água in Patos, MG: %s', (text, isFound) => {
  // The apostrophe splits "d’Água" into D and AGUA, so a searched DAGUA matches only through the
  // rule for a leading D.
  const words = hitNameTokens({ nome: 'Fazenda Boa Vista do Olho d’Água', municipio: 'Patos', uf: 'MG' });
  expect(matchesNameTokens(searchedTokens(text), words)).toBe(isFound);
});

it.each([
  ['matrícula nº 4.321', true],
  ['4321', true],
  ['Sítio Km 140', false],
])('"%s" is a number alone: %s', (text, isNumber) => {
  expect(isNumberSearch(text)).toBe(isNumber);
});
