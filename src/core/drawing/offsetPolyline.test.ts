/*
 * Checks parallels in metres: places are laid out around a UTM corner, moved, and measured back to
 * within half a millimetre. The cases go from plain rings and open lines to sharp tips, sides that
 * vanish and repeated vertices. Each vertex given must have its counterpart in the answer.
 */
import { describe, expect, it } from 'vitest';
import { at, expectAt, placeOf } from './drawnPlaces.testkit';
import { offsetPolyline } from './offsetPolyline';

describe('parallels', () => {
  const square = [at(0, 0), at(100, 0), at(100, 100), at(0, 100)];

  it.each([
    [5, 5, 95],
    [-5, -5, 105],
  ])('move a ring that runs counter-clockwise by %i m to its left', (distance, low, high) => {
    const moved = offsetPolyline(square, distance, true);
    expectAt(moved[0], low, low);
    expectAt(moved[2], high, high);
  });

  it('move the ends of an open line by the distance, and cut sharp corners', () => {
    const [start, end] = offsetPolyline([at(0, 0), at(100, 0)], -2.5, false);
    expectAt(start, 0, -2.5);
    expectAt(end, 100, -2.5);
    const spike = offsetPolyline([at(0, 0), at(100, 0), at(0, 1)], 5, false);
    const [e, n] = placeOf(spike[1]!);
    // The cut lets a corner go at most 2 / 0.4 = 5 times the distance, here 25 m; uncut, this one
    // would run about 1000 m.
    expect(Math.hypot(e - 100, n)).toBeLessThan(25.001);
    expect(offsetPolyline([at(1, 2)], 5, true)).toHaveLength(1);
  });

  it('keep their distance inside sharp corners, too', () => {
    const angle = (15 * Math.PI) / 180;
    const parcel = [at(0, 0), at(1000, 0), at(1000 * Math.cos(angle), 1000 * Math.sin(angle))];
    // The normals at this tip sum up to 2 · sin(7.5°) ≈ 0.26, below the limit for cutting, but an
    // inner corner with room must not be cut: it lies about 228 m along the side.
    expectAt(offsetPolyline(parcel, 30, true)[0], 30 / Math.tan(angle / 2), 30);
    // The short side at its tip has no room: the long ones meet where they would without it.
    const cutOff = offsetPolyline([at(0, 0), at(1000, 0), at(990, 2), at(0, 260)], 30, true);
    // The long sides, drawn on, meet at about e = 997.7; both ends of the short side must land on
    // that corner's parallel.
    const whole = offsetPolyline([at(0, 0), at(990 + (2 * 990) / 258, 0), at(0, 260)], 30, true);
    const [e, n] = placeOf(whole[1]!);
    for (const corner of cutOff.slice(1, 3)) expectAt(corner, e, n);
  });

  it('keep their distance where a vertex comes twice', () => {
    const line = [at(0, 0), at(100, 0), at(100, 0), at(100, 50)];
    const moved = offsetPolyline(line, 10, false);
    for (const [i, [e, n]] of [
      [0, 10],
      [90, 10],
      [90, 10],
      [90, 50],
    ].entries())
      expectAt(moved[i], e!, n!);
    const ring = offsetPolyline([at(0, 0), at(100, 0), at(100, 100), at(0, 100), at(0, 0)], 10, true);
    expectAt(ring[0], 10, 10);
    expectAt(ring[4], 10, 10);
    // Both vertices are one corner without sides, so there is no direction to move in.
    expectAt(offsetPolyline([at(3, 4), at(3, 4)], 10, true)[1], 3, 4);
  });
});
