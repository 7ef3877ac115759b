import { expect, test } from 'vitest';
import type { PlanePoint } from '../../core/geometry/ring';
import { findWholeRing } from './wholeRing';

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

test('the ring around two areas has no corner where only the line between them ends', () => {
  expect(findCorners([west!, east!], [outline, fence])).toEqual(corners);
});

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

test('areas that don’t touch have no common ring', () => {
  const apart = east!.map(([x, y]): Place => [x + 5, y]);
  expect(findCorners([west!, apart], [])).toBeUndefined();
});
