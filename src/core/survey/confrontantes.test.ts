/*
 * Checks that neighbour texts and registrations stay with a side, identified by the ids of its two
 * ends, when a ring is reversed, restarted, shortened or extended. Rings are written as strings
 * with one letter for each vertex, and the text at index i belongs to the side from vertex i to
 * the next, the last one closing the ring.
 */
import { describe, expect, it } from 'vitest';
import { boundaryPairKey, carryConfrontantes, findRegistration } from './confrontantes';

const withIds = (ids: string) => [...ids].map((id) => ({ id }));

it('names a side in either direction', () => {
  // Ids compare as strings, so "12" comes before "3"; the leading 2 is the length of "12".
  expect(boundaryPairKey(' 12 ', '3')).toBe('2:12|3');
  expect(boundaryPairKey('3', '12')).toBe('2:12|3');
  expect(boundaryPairKey('3', ' ')).toBeUndefined();
});

it.each([
  ['the same neighbour', 'Fazenda São João', ' FAZENDA  SAO JOAO', '1.234'],
  ['another neighbour', 'Fazenda São João', 'Sítio Novo', undefined],
  ['a neighbour that the file does not name', undefined, 'Sítio Novo', '1.234'],
])('gives the registration of the file to %s', (_, ofFile, confrontante, neighborMatricula) => {
  const side = { fromPointId: 'A', toPointId: 'B', confrontante: ofFile, neighborMatricula: '1.234' };
  expect(findRegistration(side, confrontante)).toEqual({ neighborCns: undefined, neighborMatricula });
});

describe('neighbours of a changed ring', () => {
  const texts = ['ab', 'bc', 'cd', 'da'];
  it.each([
    ['reversed', 'ADCB', ['da', 'cd', 'bc', 'ab']],
    ['started elsewhere', 'CDAB', ['cd', 'da', 'ab', 'bc']],
    ['without B', 'ACD', ['', 'cd', 'da']],
    ['with a new vertex', 'ABXCD', ['ab', '', '', 'cd', 'da']],
    ['emptied', 'A', []],
  ])('follow their sides when the ring is %s', (_, ids, expected) => {
    expect(carryConfrontantes(withIds('ABCD'), withIds(ids), texts)).toEqual(expected);
  });

  it('come from the source file only for sides that the old ring did not have', () => {
    const boundaries = [
      { fromPointId: 'C', toPointId: 'A', confrontante: 'Rio' },
      { fromPointId: 'A', toPointId: 'B', confrontante: 'Estrada' },
    ];
    // AB had an empty text in the old ring, which still overrides "Estrada"; BC is in neither
    // source, and CA is found although the file runs it from C to A.
    expect(carryConfrontantes(withIds('ABD'), withIds('ABC'), ['', 'x', 'y'], boundaries)).toEqual([
      '',
      '',
      'Rio',
    ]);
    expect(carryConfrontantes([], withIds('ABC'), [], boundaries)).toEqual(['Estrada', '', 'Rio']);
  });
});
