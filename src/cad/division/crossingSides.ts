import { boxAround, visitMeetingBoxes } from '../../core/geometry/meetingBoxes';
import { type PlanePoint, sidesOf } from '../../core/geometry/ring';
import type { LatLon } from '../../core/records';
import { dot } from './cutRing';
import { localProjection } from './divisionFrame';

const crossingRings = new WeakMap<readonly LatLon[], boolean>();

/**
 * Whether sides of the ring cross, as when its vertices were taken in a wrong order: such a ring has no lots. Sides
 * that only touch, as a lot has them over a bay, don't count.
 */
export function hasCrossingSides(ring: readonly LatLon[]): boolean {
  let isCrossing = crossingRings.get(ring);
  if (isCrossing === undefined) {
    const [first] = ring;
    isCrossing = first !== undefined && ring.length > 3 && findCrossing(ring.map(localProjection(first).fwd));
    crossingRings.set(ring, isCrossing);
  }
  return isCrossing;
}

function findCrossing(points: readonly PlanePoint[]): boolean {
  const handOf = (a: PlanePoint, b: PlanePoint, c: PlanePoint) => {
    const cross = (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x);
    // A point less than a millimetre beside the line counts as on it.
    return Math.abs(cross) < 1e-3 * Math.hypot(b.x - a.x, b.y - a.y) ? 0 : Math.sign(cross);
  };
  const sides = sidesOf(points);
  const boxes = sides.map(([from, to]) => boxAround(toPlace(from), toPlace(to), 0));
  return visitMeetingBoxes(boxes, (i, j) => {
    const [[a, b], [c, d]] = [sides[i]!, sides[j]!];
    return handOf(a, b, c) * handOf(a, b, d) < 0 && handOf(c, d, a) * handOf(c, d, b) < 0;
  });
}

const toPlace = ({ x, y }: PlanePoint) => ({ e: x, n: y });

/** The ends of a cut stand up to some centimetres beside its line. */
const mostBesideM = 0.05;
const leastOverlapM = 0.02;

/** Whether two sides along the cuts lie on each other in opposite directions: there is no land between them. */
export function runsThereAndBack(ring: readonly PlanePoint[], unit: PlanePoint): boolean {
  const acrossOf = ({ x, y }: PlanePoint) => x * unit.y - y * unit.x;
  const sides = sidesOf(ring).flatMap(([from, to]) => {
    const across = acrossOf(to);
    if (Math.abs(acrossOf(from) - across) >= mostBesideM) return [];
    return { across, from: dot(from, unit), to: dot(to, unit) };
  });
  return sides.some((there) =>
    sides.some(
      (back) =>
        there.to > there.from &&
        back.to < back.from &&
        Math.abs(there.across - back.across) < mostBesideM &&
        Math.min(there.to, back.from) - Math.max(there.from, back.to) > leastOverlapM,
    ),
  );
}
