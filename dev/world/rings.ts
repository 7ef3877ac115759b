import { isInLonLatRing } from '../../src/core/earth/featureGeometry.ts';
import { firstOf, pairsOf } from './lists.ts';
import type { Position } from './plane.ts';

type Side = [from: Position, to: Position];

/** On which side of a line a place lies. */
const turn = ([[px, py], [qx, qy]]: Side, [rx, ry]: Position) =>
  Math.sign((qx - px) * (ry - py) - (qy - py) * (rx - px));
const cross = (one: Side, other: Side) =>
  turn(one, other[0]) !== turn(one, other[1]) && turn(other, one[0]) !== turn(other, one[1]);

/** Whether two closed rings have any place in common. */
export const ringsMeet = (one: Position[], other: Position[]) =>
  isInLonLatRing(...firstOf(other), one) ||
  isInLonLatRing(...firstOf(one), other) ||
  pairsOf(one).some((side) => pairsOf(other).some((otherSide) => cross(side, otherSide)));
