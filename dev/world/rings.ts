import { firstOf, pairsOf } from './lists.ts';
import type { Position } from './plane.ts';

/** Whether a place lies in a ring, closed or not: a line to the east then crosses an odd number of sides. */
export function ringContains(ring: Position[], [x, y]: Position) {
  let isIn = false;
  let from = ring.at(-1);
  if (!from) return false;
  for (const to of ring) {
    const [[fromX, fromY], [toX, toY]] = [from, to];
    if (fromY > y !== toY > y && x < ((toX - fromX) * (y - fromY)) / (toY - fromY) + fromX) isIn = !isIn;
    from = to;
  }
  return isIn;
}

type Side = [from: Position, to: Position];

/** On which side of a line a place lies. */
const turn = ([[px, py], [qx, qy]]: Side, [rx, ry]: Position) =>
  Math.sign((qx - px) * (ry - py) - (qy - py) * (rx - px));
const cross = (one: Side, other: Side) =>
  turn(one, other[0]) !== turn(one, other[1]) && turn(other, one[0]) !== turn(other, one[1]);

/** Whether two closed rings have any place in common. */
export const ringsMeet = (one: Position[], other: Position[]) =>
  ringContains(one, firstOf(other)) ||
  ringContains(other, firstOf(one)) ||
  pairsOf(one).some((side) => pairsOf(other).some((otherSide) => cross(side, otherSide)));
