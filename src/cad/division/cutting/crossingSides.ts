import { boxAround, visitMeetingBoxes } from '../../../core/geometry/meetingBoxes';
import { type PlanePoint, sidesOf } from '../../../core/geometry/ring';
import { distanceBetween } from '../../../core/geometry/segment';
import type { LatLon } from '../../../core/records';
import { localProjection } from './divisionFrame';

/** A point less than this beside a side counts as on it. */
const onSideM = 1e-3;

const crossingRings = new WeakMap<readonly LatLon[], boolean>();

/**
 * Whether sides of the ring cross, as when its vertices were taken in a wrong order: such a ring has no lots. Sides
 * that only touch, as a lot has them over a bay, don't count.
 */
export function hasCrossingSides(ring: readonly LatLon[]): boolean {
  let isCrossing = crossingRings.get(ring);
  if (isCrossing === undefined) {
    isCrossing = findCrossing(ring, true);
    crossingRings.set(ring, isCrossing);
  }
  return isCrossing;
}

/** The same of an open line, which has no side from its end to its start. */
export const isLineCrossingItself = (line: readonly LatLon[]): boolean => findCrossing(line, false);

function findCrossing(places: readonly LatLon[], isClosed: boolean): boolean {
  const [first] = places;
  if (!first || places.length < 4) return false;
  const sides = sidesOf(places.map(localProjection(first).fwd));
  if (!isClosed) sides.pop();
  const handOf = (a: PlanePoint, b: PlanePoint, c: PlanePoint) => {
    const cross = (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x);
    return Math.abs(cross) < onSideM * distanceBetween(b, a) ? 0 : Math.sign(cross);
  };
  const boxes = sides.map(([from, to]) => boxAround(toPlace(from), toPlace(to), 0));
  return visitMeetingBoxes(boxes, (i, j) => {
    const [[a, b], [c, d]] = [sides[i]!, sides[j]!];
    return handOf(a, b, c) * handOf(a, b, d) < 0 && handOf(c, d, a) * handOf(c, d, b) < 0;
  });
}

const toPlace = ({ x, y }: PlanePoint) => ({ e: x, n: y });
