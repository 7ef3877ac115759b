import type { PlanePoint } from '../../core/geometry/ring';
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
    isCrossing = ring.length > 3 && findCrossing(ring.map(localProjection(ring[0]!).fwd));
    crossingRings.set(ring, isCrossing);
  }
  return isCrossing;
}

function findCrossing(points: readonly PlanePoint[]): boolean {
  const count = points.length;
  const side = (a: PlanePoint, b: PlanePoint, c: PlanePoint) => {
    const cross = (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x);
    // Beside the line by less than a millimetre is on it.
    return Math.abs(cross) < 1e-3 * Math.hypot(b.x - a.x, b.y - a.y) ? 0 : Math.sign(cross);
  };
  for (let i = 0; i < count; i++) {
    const [a, b] = [points[i]!, points[(i + 1) % count]!];
    for (let j = i + 2; j < count; j++) {
      const [c, d] = [points[j]!, points[(j + 1) % count]!];
      if (side(a, b, c) * side(a, b, d) < 0 && side(c, d, a) * side(c, d, b) < 0) return true;
    }
  }
  return false;
}

/** The ends of a cut stand up to some centimetres beside its line. */
const mostBesideM = 0.05;
const leastSharedM = 0.02;

/** Whether two sides along the cuts lie on each other, one against the other: between them there is no land. */
export function runsThereAndBack(ring: readonly PlanePoint[], unit: PlanePoint): boolean {
  const sides: { across: number; from: number; to: number }[] = [];
  let last = ring.at(-1);
  for (const point of ring) {
    const across = point.x * unit.y - point.y * unit.x;
    if (Math.abs(last!.x * unit.y - last!.y * unit.x - across) < mostBesideM) {
      sides.push({ across, from: dot(last!, unit), to: dot(point, unit) });
    }
    last = point;
  }
  return sides.some((there) =>
    sides.some(
      (back) =>
        there.to > there.from &&
        back.to < back.from &&
        Math.abs(there.across - back.across) < mostBesideM &&
        Math.min(there.to, back.from) - Math.max(there.from, back.to) > leastSharedM,
    ),
  );
}
