/*
 * Tests where side labels and corner pins find room, and what they say. The cases give corners in
 * screen pixels, where y grows downwards, and their expected values follow from the gaps and
 * shifts in areaLabels.
 */
import { expect, test } from 'vitest';
import { listPins, listSideLabels, placeSideLabels } from './areaLabels';

test('sides tell their length and azimuth, none of them upside down, and an open line has no last side', () => {
  const corners = [
    { x: 0, y: 0 },
    { x: 200, y: 0 },
    { x: 200, y: 100 },
  ];
  // Two metres for a pixel, with north up: 100 pixels down are 200 metres less of `n`. The side
  // back to the start is √(400² + 200²) = 447,21 metres long.
  const positions = [
    { e: 1000, n: 5000 },
    { e: 1400, n: 5000 },
    { e: 1400, n: 4800 },
  ];
  const seen = { left: 0, right: 300, top: -10, bottom: 300 };
  const read = (count: number, area = seen) =>
    listSideLabels({ corners: corners.slice(0, count), positions: positions.slice(0, count) }, area, {
      pins: [],
      boxes: [],
    }).map(({ length, azimuth, angleDeg }) => [length, azimuth, Math.round(angleDeg)]);
  const first = ['400,00 m', `090°00'00"`, 0];
  expect(read(3)).toEqual([first, ['200,00 m', `180°00'00"`, 90], ['447,21 m', `296°33'54"`, 27]]);
  expect(read(2)).toEqual([first]);
  // The middles are at (100, 0), (200, 50) and (100, 50); only the second is inside once the left
  // edge is at 150.
  expect(read(3, { ...seen, top: 20, left: 150 })).toEqual([['200,00 m', `180°00'00"`, 90]]);
});

type Corner = [x: number, y: number];

function choose(corners: Corner[]) {
  const places = corners.map(([x, y]) => ({ x, y, nameWidthPx: 28 }));
  const sides = places.map((from, index) => ({ index, from, to: places[(index + 1) % places.length]! }));
  // Places are found for the longest sides first, so the keys are sorted before they are compared.
  return [...placeSideLabels(sides, { pins: places, boxes: [] }).keys()].sort();
}

// A side must be longer than 70 pixels, twice 28 + 7, so those of 60 get nothing. In the strip the
// first long side wins the tie. The other's label can't escape it: even shifted by 56, its end
// stands in line with the first one's, at 9 against 11 pixels down, nearer than the 15 required.
test.each<[string, Corner[], number[]]>([
  [
    'every side of a roomy field',
    [
      [0, 0],
      [160, 0],
      [160, 120],
      [0, 120],
    ],
    [0, 1, 2, 3],
  ],
  [
    'none where sides are hardly longer than their label',
    [
      [0, 0],
      [60, 0],
      [60, 60],
      [0, 60],
    ],
    [],
  ],
  [
    'one of two that run close together',
    [
      [0, 0],
      [300, 0],
      [300, 20],
      [0, 20],
    ],
    [0],
  ],
  [
    'the long side of a wedge, whose short ones would cover each other',
    [
      [0, 0],
      [200, 0],
      [100, -30],
    ],
    [0],
  ],
])('labels %s', (_, corners, labelled) => {
  expect(choose(corners)).toEqual(labelled);
});

test('a label moves along its side out of the way of a lot, and goes where it finds no room', () => {
  const side = { index: 0, from: { x: 0, y: 0 }, to: { x: 0, y: 200 } };
  const lot = { left: -40, right: -5, top: 80, bottom: 120 };
  const place = placeSideLabels([side], { pins: [], boxes: [lot] }).get(0)!;
  // The azimuth's letters reach from x -17 to -5, over the lot. A shift of 36 still has a letter
  // at 108; with 56 the nearest is at 128, and its box starts at 122, just past the lot's 120.
  expect(Math.abs(place.y - 100)).toBe(56);
  expect(placeSideLabels([side], { pins: [], boxes: [{ ...lot, top: 20, bottom: 180 }] }).size).toBe(0);
});

const along = (...places: number[]) => places.map((x) => ({ x, y: 0 }));
const strip = [...along(0, 200), { x: 200, y: 20 }, { x: 0, y: 20 }];

// Pins need 12 pixels from the pin before, names 34 from every named corner. In 0, 20, 50 the last
// is named, as the unnamed one at 20 doesn't count. In 0, 5, 20 the middle one is dropped, so 20
// is measured from 0.
test.each([
  ['all where there is room', along(0, 50, 100), undefined, 'P1 P2 P3'],
  ['a pin without a name near a named one', along(0, 20, 50), undefined, 'P1 - P3'],
  ['no name on that of a corner across a narrow strip', strip, undefined, 'P1 P2 - -'],
  ['no pin on another', along(0, 5, 20), undefined, 'P1 -'],
  ['the selected one in any case', along(0, 5, 20), 1, 'P1 P2 -'],
  ['none out of sight, whose names take no room', along(-20, 0, 50), undefined, 'P2 P3'],
])('shows %s', (_, corners, selected, shown) => {
  const isSeen = ({ x }: { x: number }) => x >= 0;
  const pins = listPins(corners, { selected, isSeen, nameOf: (index) => `P${index + 1}` });
  expect(pins.map(({ name }) => name || '-').join(' ')).toBe(shown);
});
