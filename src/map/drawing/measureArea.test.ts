/*
 * Checks the texts shown for a drawn outline: the caution that follows from the sources of its
 * vertices, and the size line that follows from their positions.
 */
import { expect, test } from 'vitest';
import type { VertexSource } from '../../core/records';
import { describeOutline, describeSize, measureArea } from './measureArea';

/**
 * All places may be equal, since the caution depends on the sources and the passed flag alone.
 */
const describe = (sources: readonly VertexSource[], isCrossed = false) =>
  describeOutline(
    sources.map((source) => ({ lat: 0, lon: 0, source })),
    { isCrossed },
  );

test('only an outline that the surveyor brought goes without a caution', () => {
  expect(describe(['measured', 'measured'])).toBe('Levantamento em campo');
  expect(describe(['traced', 'traced'])).toMatch(/^Estimativa por satélite — use como croqui/);
  expect(describe(['measured', 'traced'])).toMatch(/^Misto: levantamento, satélite — use como croqui/);
  expect(describe(['measured', 'measured'], true)).toMatch(/não é válida/);
});

const corner = (east: number, north: number) => ({ lat: -15 + north / 1000, lon: -48 + east / 1000 });

// The first ring is a bow tie whose diagonals cross. The second has a side of no length and a
// repeated start: neither counts as crossing, yet all six vertices are counted.
test.each([
  [
    'no area for sides that cross',
    [corner(0, 0), corner(1, 1), corner(1, 0), corner(0, 1)],
    /^Área inválida · /,
  ],
  [
    'the area of a ring that repeats a corner',
    [corner(0, 0), corner(1, 0), corner(1, 1), corner(1, 1), corner(0, 1), corner(0, 0)],
    /^1,1\d+ ha .* 6 vért$/,
  ],
])('the button tells %s', (_, vertices, text) => {
  expect(describeSize(measureArea(vertices))).toMatch(text);
});
