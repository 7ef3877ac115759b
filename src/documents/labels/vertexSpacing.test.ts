import { expect, it } from 'vitest';
import { isNamedOnDrawing } from './vertexSpacing';

/** The numbers of the vertices that have a name 22 units wide. */
const listNamed = (sideLengths: readonly number[]) =>
  sideLengths.flatMap((_, i) => (isNamedOnDrawing(sideLengths, i, 22) ? [i + 1] : []));

it.each([
  ['all where there is room', 10, [1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12]],
  ['every second one', 5, [2, 4, 6, 8, 10, 12]],
  ['every fifth one', 2, [5, 10]],
  ['every tenth one', 1, [10]],
])('names %s', (_, sideLength, named) => {
  expect(listNamed(Array.from({ length: 12 }, () => sideLength))).toEqual(named);
});

it('always names the ends of a long side', () => {
  // Ten short sides, then a long one from vertex 11 to vertex 12.
  expect(listNamed([...Array.from({ length: 10 }, () => 1), 300, 1])).toEqual(
    expect.arrayContaining([11, 12]),
  );
});
