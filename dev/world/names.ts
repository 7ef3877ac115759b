/*
 * Makes up names for properties, their owners and offenders by picking from fixed lists of words.
 * Everything hangs on the index passed in, and each pick hands `choose` or `chance` a number of
 * its own besides.
 */
import { chance, choose } from './chance.ts';

// biome-ignore format: lists of words
const givenNames = ['Antônio', 'Benedita', 'Conceição', 'Davi', 'Elza', 'Francisco', 'Graça', 'Honório', 'Iracema', 'João', 'Lúcia', 'Márcio', 'Natália', 'Osvaldo', 'Perpétua', 'Raimundo', 'Sebastião', 'Tereza', 'Valdir', 'Zélia'];
// biome-ignore format: lists of words
const surnames = ['Abreu', 'Barros', 'Cabral', 'Damasceno', 'Evangelista', 'Furtado', 'Gusmão', 'Lobato', 'Magalhães', 'Negrão', 'Pantoja', 'Queiroz', 'Rocha', 'Seabra', 'Trindade', 'Valente'];
// biome-ignore format: lists of words
export const farmNames = ['Boa Vista', 'Santa Rita', 'São João', 'Bom Sossego', 'Água Branca', 'Três Irmãos', 'Nova Aliança', 'Paraíso', 'Santo Antônio', 'Açaizal', 'Bela Aurora', 'Recanto Verde', 'Morada do Sol', 'Ponta da Mata', 'Cachoeira', 'Vitória', 'Ouro Verde', 'São Benedito', 'Castanheira', 'Esperança'];

/**
 * A lot number wins over the area, and a lot of 0 counts as none. The limits themselves belong to
 * the smaller kind: 150 ha is still a Sítio, 20 ha a Chácara. Names can repeat between properties,
 * so they don't identify one.
 */
export function nameProperty(index: number, areaHa: number, lot?: number) {
  if (lot) return `Lote ${lot}`;
  const kind = areaHa > 150 ? 'Fazenda' : areaHa > 20 ? 'Sítio' : 'Chácara';
  const name = choose(farmNames, index, 11);
  return chance(index, 12) < 0.5
    ? `${kind} ${name}`
    : `${kind} ${name} ${choose(['I', 'II', 'III', 'IV'], index, 13)}`;
}

export const nameOwner = (index: number) =>
  `${choose(givenNames, index, 26)} ${choose(surnames, index, 27)} ${choose(surnames, index, 28)}`;

export const nameOffender = (index: number) =>
  `${choose(givenNames, index, 77)} ${choose(surnames, index, 78)}`;
