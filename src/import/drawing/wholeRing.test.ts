/*
 * Checks how the boundary around neighbouring areas is found, and how rings are chained from open
 * lines. Small helpers turn coordinate pairs into the arguments that both functions take, and
 * their results into sorted strings, so that neither the starting corner nor the direction of a
 * ring matters.
 */
import { expect, test } from 'vitest';
import type { PlanePoint } from '../../core/geometry/ring';
import { findWholeRing, listChainedRings } from './wholeRing';

type Place = [x: number, y: number];

const toPoints = (places: readonly Place[]) => places.map(([x, y]): PlanePoint => ({ x, y }));

/** The corners of the ring around the areas, in any order; the lines are open. */
function findCorners(areas: Place[][], lines: Place[][]): string[] | undefined {
  const nodes = new Map<string, PlanePoint>();
  const ring = findWholeRing(
    areas.map(toPoints),
    lines.map((places) => ({ vertices: toPoints(places), closed: false })),
    {
      tolerance: 0.01,
      nodeAt(place) {
        // Lines are joined by the identity of their node, so equal coordinates must give back the
        // object that was stored first.
        const key = `${place.x} ${place.y}`;
        const node = nodes.get(key) ?? place;
        nodes.set(key, node);
        return node;
      },
      isOfSheet: () => false,
    },
  );
  return ring?.map(({ x, y }) => `${x} ${y}`).sort();
}

const [west, east]: Place[][] = [
  [
    [0, 0],
    [10, 0],
    [10, 10],
    [0, 10],
  ],
  [
    [10, 0],
    [20, 0],
    [20, 10],
    [10, 10],
  ],
];
const fence: Place[] = [
  [10, 0],
  [10, 10],
];
const outline: Place[] = [
  [0, 0],
  [20, 0],
  [20, 10],
  [0, 10],
  [0, 0],
];
const corners = ['0 0', '0 10', '20 0', '20 10'];

// The outline begins and ends at one node, so it makes no chain and the ring comes from the areas'
// sides. At 10 0 the fence's other end lies 10 off the straight side, which drops that corner.
test('the ring around two areas has no corner where only the line between them ends', () => {
  expect(findCorners([west!, east!], [outline, fence])).toEqual(corners);
});

// The fence is loose at 10 10 and is released; the two parts then chain into a ring of area 200.
// Neither area of 100 matches it, so this ring is returned, with 10 0 in it.
test('a corner on a straight side stays where the boundary’s own line ends', () => {
  const parts: Place[][] = [
    [
      [0, 0],
      [10, 0],
    ],
    [
      [10, 0],
      [20, 0],
      [20, 10],
      [0, 10],
      [0, 0],
    ],
  ];
  expect(findCorners([west!, east!], [...parts, fence])).toEqual([...corners, '10 0'].sort());
});

// Around the three areas the ring would cover 360. The halves chain into one of 200, which wins
// because its diagonal is more than half as long and no single area has its size.
test('an area that a road closes outside of the property is no part of it', () => {
  const road: Place[] = [
    [2, 10],
    [2, 20],
    [18, 20],
    [18, 10],
  ];
  const areas: Place[][] = [
    [
      [0, 0],
      [10, 0],
      [10, 10],
      [2, 10],
      [0, 10],
    ],
    [
      [10, 0],
      [20, 0],
      [20, 10],
      [18, 10],
      [10, 10],
    ],
    [
      [2, 10],
      [10, 10],
      [18, 10],
      [18, 20],
      [2, 20],
    ],
  ];
  const halves: Place[][] = [
    [
      [0, 0],
      [20, 0],
      [20, 10],
    ],
    [
      [20, 10],
      [0, 10],
      [0, 0],
    ],
  ];
  expect(findCorners(areas, [...halves, fence, road])).toEqual(corners);
});

test('an area that only touches a corner is no part of the ring, whichever area is listed first', () => {
  const triangle: Place[] = [
    [20, 10],
    [24, 10],
    [24, 14],
  ];
  for (const areas of [
    [west!, east!, triangle],
    [triangle, east!, west!],
    [east!, triangle, west!],
  ]) {
    expect(findCorners(areas, [])).toEqual(corners);
  }
});

// Without a common side the search ends before any line is read.
test('areas that don’t touch have no common ring', () => {
  const apart = east!.map(([x, y]): Place => [x + 5, y]);
  expect(findCorners([west!, apart], [])).toBeUndefined();
});

// --- Rings of open lines ---

const listRings = (lines: readonly Place[][]) => {
  const nodes = new Map<string, PlanePoint>();
  const rings = listChainedRings(
    lines.map((places) => ({ vertices: places.map(([x, y]) => ({ x, y })), closed: false })),
    (place) => {
      const key = `${place.x} ${place.y}`;
      if (!nodes.has(key)) nodes.set(key, place);
      return nodes.get(key)!;
    },
  );
  return rings.map((ring) => ring.map(({ x, y }) => `${x} ${y}`).sort()).sort();
};

/**
 * The sides run in mixed directions, so some must be reversed while the ring is followed.
 */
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
const squareCorners = ['0 0', '0 9', '9 0', '9 9'];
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

// Four lines meet at 9 9, where a way breaks off, so both rings are found only by starting there.
test.each<[string, Place[][], string[][]]>([
  ['four sides', square, [squareCorners]],
  ['with a road from a corner', [...square, ...road], [squareCorners]],
  ['with a triangle at a corner', [...square, ...triangle], [squareCorners, ['12 12', '12 9', '9 9']]],
  ['three sides', square.slice(1), []],
])('%s: the same rings in whatever order the lines were drawn', (_, lines, rings) => {
  for (const i of lines.keys()) {
    const turned = [...lines.slice(i), ...lines.slice(0, i)];
    expect(listRings(turned)).toEqual(rings);
    expect(listRings(turned.toReversed())).toEqual(rings);
  }
});

// The contour is released line by line from its loose end; a recursive call for each line could
// exhaust the stack.
test('a contour that was drawn in 100,000 lines hides no ring', () => {
  const contour = Array.from({ length: 100_000 }, (_, i): Place[] => [
    [20 + i, 20],
    [21 + i, 20],
  ]);
  expect(listRings([...contour, ...square])).toEqual([squareCorners]);
});
