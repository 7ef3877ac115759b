/*
 * Checks that open lines drawn end to end are chained into rings, whatever their order and
 * whatever hangs on or touches them. Each case goes through one helper, which supplies the nodes
 * and reduces the rings to sorted corner keys that can be compared.
 */
import { expect, test } from 'vitest';
import type { PlanePoint } from '../../core/geometry/ring';
import { listChainedRings } from './chainedRings';

type Place = [x: number, y: number];

const listRings = (lines: readonly Place[][]) => {
  const nodes = new Map<string, PlanePoint>();
  const rings = listChainedRings(
    lines.map((places) => ({ vertices: places.map(([x, y]) => ({ x, y })), closed: false })),
    (place) => {
      // Ends are matched by object identity, so equal coordinates must return the first object
      // stored for them.
      const key = `${place.x} ${place.y}`;
      if (!nodes.has(key)) nodes.set(key, place);
      return nodes.get(key)!;
    },
  );
  // Where a ring starts and which way it runs depend on the line order; sorting removes both, so
  // only the set of corners is compared.
  return rings.map((ring) => ring.map(({ x, y }) => `${x} ${y}`).sort()).sort();
};

const square: Place[][] = [
  [
    [0, 0],
    [9, 0],
  ],
  [
    [9, 9],
    [9, 0],
  ],
  [
    [9, 9],
    [0, 9],
  ],
  [
    [0, 9],
    [0, 0],
  ],
];
const corners = ['0 0', '0 9', '9 0', '9 9'];
/** Touches the square at one corner. */
const triangle: Place[][] = [
  [
    [9, 9],
    [12, 9],
  ],
  [
    [12, 9],
    [12, 12],
  ],
  [
    [12, 12],
    [9, 9],
  ],
];
/** Leaves the square at a corner and ends in a fork. */
const road: Place[][] = [
  [
    [0, 0],
    [-5, -5],
  ],
  [
    [-5, -5],
    [-9, -5],
  ],
  [
    [-5, -5],
    [-5, -9],
  ],
];

test.each<[string, Place[][], string[][]]>([
  ['four sides', square, [corners]],
  ['with a road from a corner', [...square, ...road], [corners]],
  ['with a triangle at a corner', [...square, ...triangle], [corners, ['12 12', '12 9', '9 9']]],
  ['three sides', square.slice(1), []],
])('%s: the same rings in whatever order the lines were drawn', (_, lines, rings) => {
  // Every rotation, forwards and reversed: four lines give eight orders.
  for (const i of lines.keys()) {
    const turned = [...lines.slice(i), ...lines.slice(0, i)];
    expect(listRings(turned)).toEqual(rings);
    expect(listRings(turned.toReversed())).toEqual(rings);
  }
});

test('a contour that was drawn in 100,000 lines hides no ring', () => {
  // Each line begins where the one before ends, so releasing the loose end unravels all of them in
  // one run, which recursion could not survive.
  const contour = Array.from({ length: 100_000 }, (_, i): Place[] => [
    [20 + i, 20],
    [21 + i, 20],
  ]);
  expect(listRings([...contour, ...square])).toEqual([corners]);
});
