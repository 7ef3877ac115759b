/*
 * Checks where neighbours' names land around a square parcel on a page. A helper lends the given
 * names to the four sides of a test survey and reduces each placed label to its text and the
 * centre of its box.
 */
import { expect, test } from 'vitest';
import { placeNeighbourNames } from './neighbourNames';
import { isPointInsidePolygon, type PagePoint } from './planGeometry';
import { buildTestModel } from './surveys.testkit';

const frame = { x0: 0, y0: 0, x1: 800, y1: 600 };
const square: PagePoint[] = [
  { x: 300, y: 200 },
  { x: 500, y: 200 },
  { x: 500, y: 400 },
  { x: 300, y: 400 },
];

/**
 * `neighbours` needs one name per side, in ring order. A label may be broken over lines, so these
 * are joined before names are compared.
 */
function place(neighbours: string[], ring: PagePoint[]) {
  const segments = buildTestModel(4).segments.map((side, i) => ({ ...side, confrontante: neighbours[i]! }));
  return placeNeighbourNames(ring, segments, frame, []).map(({ lines, box }) => ({
    name: lines.join(' '),
    x: (box.x0 + box.x1) / 2,
    y: (box.y0 + box.y1) / 2,
  }));
}

test.each([
  ['clockwise', square],
  ['anticlockwise', square.toReversed()],
])('each neighbour stands once, outside its own stretch of a %s ring', (_, ring) => {
  // Sides 3 and 0 meet at the ring's start, so `Rio` must be treated as one stretch across it; the
  // blank name must give no label.
  const names = place(['Rio', 'Ana', '', 'Rio'], ring);
  expect(names.map(({ name }) => name).sort()).toEqual(['Ana', 'Rio']);
  for (const { name, x, y } of names) {
    expect(isPointInsidePolygon(x, y, ring)).toBe(false);
    // Side 1 lies on x = 500 in both rings, so the centre of `Ana` must be less than 40 from that
    // line.
    const side = name === 'Ana' ? 1 : 0;
    const [a, b] = [ring[side]!, ring[side + 1]!];
    const isUpright = a.x === b.x;
    if (name === 'Ana') expect(Math.abs(isUpright ? x - a.x : y - a.y)).toBeLessThan(40);
  }
});

test('where nothing is free a neighbour stays unnamed', () => {
  const { segments } = buildTestModel(4);
  // The whole frame is passed as already taken, which leaves no place for a label.
  expect(placeNeighbourNames(square, segments, frame, [frame])).toEqual([]);
});
