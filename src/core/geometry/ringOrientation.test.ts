/*
 * Checks which way a ring is found to run, and that turning it keeps its first vertex. Rings that
 * touch or cross themselves, or have no area, must come out as indeterminate, and orientPolygon
 * then leaves their order alone. Finite rings are tried near zero and again at UTM size, since the
 * tolerances depend on extent and not on position.
 */
import { describe, expect, it } from 'vitest';
import type { PlaneVertex } from '../records';
import { detectPolygonOrientation, orientPolygon } from './ringOrientation';

const ring = (...pairs: [number, number][]): PlaneVertex[] => pairs.map(([e, n]) => ({ e, n }));
const atUtm = (vertices: PlaneVertex[]) =>
  vertices.map(({ e, n }) => ({ e: e + 779_338.5, n: n + 9_727_050.4 }));
const square = ring([0, 0], [100, 0], [100, 100], [0, 100]);

describe('orientation', () => {
  const zigzag = ring([0, 0], [40, 0], [40, 30], [25, 10], [10, 30], [0, 20]);
  // The vertex on a far side leaves a signed area of 5,000 m², so only the search for meeting
  // sides can reject that ring. The sliver's height of 1e-7 m rounds to 0 mm, which leaves it no
  // area.
  it.each([
    ['a square', square, 'counterclockwise'],
    ['the square backwards', [...square].reverse(), 'clockwise'],
    ['a ring with a notch', zigzag, 'counterclockwise'],
    ['a bow tie', ring([0, 0], [100, 100], [100, 0], [0, 100]), 'indeterminate'],
    ['a tall bow tie', ring([0, 0], [10, 900], [10, 0], [0, 900]), 'indeterminate'],
    ['a line', ring([0, 0], [50, 50], [100, 100]), 'indeterminate'],
    ['a repeated first vertex', [...square, square[0]!], 'indeterminate'],
    ['a vertex on a far side', ring([0, 0], [100, 0], [100, 100], [50, 0], [0, 100]), 'indeterminate'],
    ['a sliver', ring([0, 0], [1e6, 0], [5e5, 1e-7]), 'indeterminate'],
    ['a vertex that is no number', [...square, { e: Number.NaN, n: 0 }], 'indeterminate'],
    ['two vertices', square.slice(0, 2), 'indeterminate'],
  ])('finds %s', (_, vertices, orientation) => {
    expect(detectPolygonOrientation(vertices)).toBe(orientation);
    if (vertices.every(({ e }) => Number.isFinite(e))) {
      expect(detectPolygonOrientation(atUtm(vertices))).toBe(orientation);
    }
  });

  it('finds one crossing among thousands of sides', () => {
    // Radii alternate between 5000 and 5020, so the outline is jagged but does not cross itself.
    const star = Array.from({ length: 5000 }, (_, i) => {
      const angle = (i / 5000) * 2 * Math.PI;
      const radius = 5000 + (i % 2) * 20;
      return { e: radius * Math.cos(angle), n: radius * Math.sin(angle) };
    });
    expect(detectPolygonOrientation(star)).toBe('counterclockwise');
    const crossed = [...star];
    // Swapping two vertices three places apart makes nearby sides cross, while the ring's total
    // area hardly changes.
    [crossed[3000], crossed[3003]] = [crossed[3003]!, crossed[3000]!];
    expect(detectPolygonOrientation(crossed)).toBe('indeterminate');
  });

  it('turns a ring round its first vertex', () => {
    const [a, b, c, d] = square;
    expect(orientPolygon(square, 'clockwise')).toEqual([a, d, c, b]);
    const same = orientPolygon(square, 'counterclockwise');
    expect(same).toEqual(square);
    // A ring that already runs the wanted way is still returned as a new array.
    expect(same).not.toBe(square);
    const bowTie = [a!, c!, b!, d!];
    expect(orientPolygon(bowTie, 'clockwise')).toEqual(bowTie);
  });
});
