/*
 * Runs the naming of neighbours against small hand-made rings, with the surveyed segments reduced
 * to the neighbour that each side carries. The placement tests check where names stand, how they
 * break into lines and when they are given up. The last tests look only at the step before
 * placement, in which sides are grouped into stretches and ordered by length.
 */
import { expect, it, test } from 'vitest';
import type { MemorialSegment } from '../../core/records';
import { isPointInsidePolygon, type PagePoint } from '../plans/planGeometry';
import { buildTestModel } from '../surveys.testkit';
import { middleOfBox } from './labelBoxes';
import { listStretches, placeNeighbourNames } from './placeNeighbourNames';

const frame = { x0: 0, y0: 0, x1: 800, y1: 600 };
const square: PagePoint[] = [
  { x: 300, y: 200 },
  { x: 500, y: 200 },
  { x: 500, y: 400 },
  { x: 300, y: 400 },
];

/**
 * The neighbour at index i belongs to the side from vertex i to vertex i + 1, so a ring of four
 * needs four entries, with an empty text for a side without one.
 */
function place(neighbours: string[], ring: PagePoint[]) {
  const segments = buildTestModel(4).segments.map((side, i) => ({ ...side, confrontante: neighbours[i]! }));
  return placeNeighbourNames(ring, segments, { frame, obstacles: [] }).map(({ lines, box }) => ({
    name: lines.join(' '),
    ...middleOfBox(box),
  }));
}

// Rio holds the last and the first side, which meet at vertex 0 and must yield one name. Reversing
// the ring flips its turn, yet side 1 stays the edge at x = 500.
test.each([
  ['clockwise', square],
  ['anticlockwise', square.toReversed()],
])('each neighbour stands once, outside its own stretch of a %s ring', (_, ring) => {
  const names = place(['Rio', 'Ana', '', 'Rio'], ring);
  expect(names.map(({ name }) => name).sort()).toEqual(['Ana', 'Rio']);
  for (const { name, x, y } of names) {
    expect(isPointInsidePolygon(x, y, ring)).toBe(false);
    const side = name === 'Ana' ? 1 : 0;
    const [a, b] = [ring[side]!, ring[side + 1]!];
    const isUpright = a.x === b.x;
    // Only Ana is measured: Rio's stretch covers two sides, and its name may stand at either.
    if (name === 'Ana') expect(Math.abs(isUpright ? x - a.x : y - a.y)).toBeLessThan(40);
  }
});

test('where nothing is free a neighbour stays unnamed', () => {
  const { segments } = buildTestModel(4);
  // The one obstacle fills the whole frame, so every search fails and the result is empty, without
  // placeholders.
  expect(placeNeighbourNames(square, segments, { frame, obstacles: [frame] })).toEqual([]);
});

/** Left of the property there is no room for a line of the usual length. */
test('a long name stands in narrow lines where there is little room, never in letters too small to read', () => {
  const owner = 'Espólio de Antônio Carlos Albuquerque de Vasconcelos e sua mulher Maria das Graças & Outros';
  const { segments } = buildTestModel(4);
  const west = segments.map((side, i) => ({ ...side, confrontante: i === 3 ? owner : '' }));
  // Side 3 is the left edge at x = 300, so a frame from x = 220 leaves 80 units for the name.
  const [name] = placeNeighbourNames(square, west, { frame: { ...frame, x0: 220 }, obstacles: [] });
  expect(name!.lines.join(' ')).toBe(owner);
  expect(name!.size).toBeGreaterThanOrEqual(6.5);
  expect(name!.box.x0).toBeGreaterThan(220);
  expect(name!.box.x1).toBeLessThan(300);
});

test('a name is broken elsewhere before its letters get smaller', () => {
  const { segments } = buildTestModel(4);
  const owner = 'Maria Aparecida da Conceição Ferreira';
  const west = segments.map((side, i) => ({ ...side, confrontante: i === 3 ? owner : '' }));
  const [name] = placeNeighbourNames(square, west, { frame: { ...frame, x0: 210 }, obstacles: [] });
  expect(name).toMatchObject({ lines: ['Maria Aparecida da', 'Conceição Ferreira'], size: 7.5 });
});

test('the end of a strip is named at the end of a line', () => {
  const strip = [
    { x: 300, y: 300 },
    { x: 500, y: 300 },
    { x: 500, y: 302 },
    { x: 300, y: 302 },
  ];
  const { segments } = buildTestModel(4);
  const named = segments.map((side, i) => ({ ...side, confrontante: i === 1 ? 'Rodovia' : '' }));
  const [name] = placeNeighbourNames(strip, named, { frame, obstacles: [] });
  // Side 1 is only 2 units long, from y = 300 to 302; the leader starts at its middle, 301.
  expect(name).toMatchObject({ lines: ['Rodovia'], leader: { x1: 500, y1: 301 } });
  expect(name!.box.x0).toBeGreaterThan(510);
});

test('no line leads out of a narrow bay across the property', () => {
  const bay = [
    [200, 100],
    [600, 100],
    [600, 500],
    [410, 500],
    [410, 250],
    [390, 250],
    [390, 500],
    [200, 500],
  ].map(([x, y]) => ({ x: x!, y: y! }));
  const { segments } = buildTestModel(8);
  // Side 3 is a wall of the slot between x = 390 and 410. Leaving its neighbour unnamed also
  // passes, since the loop then has nothing to check.
  const named = segments.map((side, i) => ({ ...side, confrontante: i === 3 ? 'Rio Sereno' : '' }));
  for (const { box } of placeNeighbourNames(bay, named, { frame, obstacles: [] })) {
    const { x, y } = middleOfBox(box);
    expect(isPointInsidePolygon(x, y, bay)).toBe(false);
  }
});

/** Names and lengths of the stretches along a row of sides, each given as its neighbour and its length. */
function stretchesOf(...sides: [confrontante: string, length: number][]) {
  // Grouping reads nothing but the neighbour, hence the cast. Each side starts at 0, so its x2
  // equals its length and identifies it in the results.
  const segments = sides.map(([confrontante]) => ({ confrontante }) as MemorialSegment);
  const outline = sides.map(([, length]) => ({ x1: 0, y1: 0, x2: length, y2: 0 }));
  return listStretches(segments, outline).map(({ name, length, sides }) => [
    name,
    length,
    sides.map(({ x2 }) => x2),
  ]);
}

it('joins the sides of one neighbour, the longest stretch and side first', () => {
  // Names are trimmed before they are compared, so 2 and 8 join to 10; Rio's 5 and 1 join across
  // the last vertex.
  expect(stretchesOf(['Rio', 5], ['José', 2], ['José ', 8], ['Rio', 1])).toEqual([
    ['José', 10, [8, 2]],
    ['Rio', 6, [5, 1]],
  ]);
});

it('parts a neighbour who comes twice, and leaves out sides without one', () => {
  expect(stretchesOf(['Rio', 5], ['', 20], ['Rio', 7], ['José', 1])).toEqual([
    ['Rio', 7, [7]],
    ['Rio', 5, [5]],
    ['José', 1, [1]],
  ]);
});

it('has one stretch where one neighbour is all around', () => {
  // A single run has no other end to join, so its sides must not be counted twice.
  expect(stretchesOf(['Rio', 5], ['Rio', 7])).toEqual([['Rio', 12, [7, 5]]]);
});
