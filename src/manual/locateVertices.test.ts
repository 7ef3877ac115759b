/*
 * Checks how typed vertices get their place on the map: locateVertices answers with a whole list
 * or an empty one, while toRingVertices throws at the first vertex that has no place.
 */
import { expect, test } from 'vitest';
import { locateVertices, toRingVertices } from './locateVertices';

const corner = { e: 685_000, n: 8_154_000, name: 'M-01' };
const nowhere = { e: Number.NaN, n: 8_154_000 };

test('typed vertices stand on the map with their zone, and none when one lies nowhere', () => {
  const [place] = locateVertices([corner], '22S');
  expect(place).toEqual({ lat: expect.closeTo(-16.69, 2), lon: expect.closeTo(-49.27, 2) });
  expect(toRingVertices([corner], '22S')).toEqual([{ ...place, name: 'M-01', source: 'typed', zone: '22S' }]);
  expect([locateVertices([corner], undefined), locateVertices([corner, nowhere], '22S')]).toEqual([[], []]);
  // The message counts from 1, so the vertex at index 1 is named as 2.
  expect(() => toRingVertices([corner, nowhere], '22S')).toThrow('Vértice 2: Informe E e N');
});
