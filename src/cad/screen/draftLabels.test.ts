/*
 * Checks which sides of a draft get a label, and its anchor and rounded height, for a closed
 * rectangle, a lone line and a triangle with little room.
 */
import { expect, test } from 'vitest';
import { placeDraftLabels } from './draftLabels';

type Corner = [x: number, y: number];

function place(corners: Corner[], isClosed: boolean) {
  const places = corners.map(([x, y]) => ({ x, y }));
  const sides = places.flatMap((from, i) => {
    // The last corner leads back to the first only in a closed figure; in an open one it begins no
    // side.
    const to = places[i + 1] ?? (isClosed ? places[0] : undefined);
    return to ? [{ from, to, text: `143,0 m · 89°59'16"` }] : [];
  });
  return placeDraftLabels(sides, isClosed).map(({ index, anchor, y }) => [index, anchor, Math.round(y)]);
}

// Results stand in the order of placement, with the closing side last. In the triangle side 1 is
// placed first, at 6; side 0 would stand at -6, only 12 px away where 14 are needed, and is
// dropped.
test.each<[string, Corner[], boolean, unknown[]]>([
  [
    'around a small rectangle',
    [
      [0, 0],
      [60, 0],
      [60, 50],
      [0, 50],
    ],
    true,
    [
      [2, 'middle', 66],
      [1, 'start', 30],
      [0, 'middle', -6],
      [3, 'end', 30],
    ],
  ],
  [
    'above a line',
    [
      [0, 0],
      [100, 0],
    ],
    false,
    [[0, 'middle', -6]],
  ],
  [
    'only at the latest side that was drawn where there is no room for more',
    [
      [0, 0],
      [4, 0],
      [4, 3],
    ],
    true,
    [[1, 'start', 6]],
  ],
])('labels stand %s', (_, corners, isClosed, labels) => {
  expect(place(corners, isClosed)).toEqual(labels);
});
