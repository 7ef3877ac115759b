import type { PlanePoint } from '../core/geometry/ring';
import type { LatLon } from '../core/records';

const metresPerDegree = 111_320;

/**
 * Leaves out the points that lie within the tolerance of the line through those kept (Douglas-Peucker): a stretch whose
 * farthest point is beyond it is parted there, and both halves are looked at again.
 */
export function simplifyTrack<Point extends LatLon>(points: readonly Point[], toleranceM = 5): Point[] {
  const [origin] = points;
  if (!origin || points.length <= 2) return [...points];
  const lonScale = metresPerDegree * Math.cos((origin.lat * Math.PI) / 180);
  const places = points.map(({ lat, lon }) => ({ x: lon * lonScale, y: lat * metresPerDegree }));
  const kept = new Set([0, points.length - 1]);
  const stretches: [first: number, last: number][] = [[0, points.length - 1]];
  for (let stretch = stretches.pop(); stretch; stretch = stretches.pop()) {
    const [first, last] = stretch;
    const farthest = findFarthest(places, first, last, toleranceM);
    if (farthest === undefined) continue;
    kept.add(farthest);
    stretches.push([first, farthest], [farthest, last]);
  }
  return points.filter((_, index) => kept.has(index));
}

/** The index of the point between both that lies farthest from their line; undefined when none exceeds the tolerance. */
function findFarthest(
  places: readonly PlanePoint[],
  first: number,
  last: number,
  toleranceM: number,
): number | undefined {
  const [from, to] = [places[first]!, places[last]!];
  const [dx, dy] = [to.x - from.x, to.y - from.y];
  const lineM = Math.hypot(dx, dy);
  let farthest: number | undefined;
  let farthestM = toleranceM;
  for (let index = first + 1; index < last; index += 1) {
    const { x, y } = places[index]!;
    const [px, py] = [x - from.x, y - from.y];
    // From the line without ends; from the point itself where both are one.
    const distanceM = lineM ? Math.abs(px * dy - py * dx) / lineM : Math.hypot(px, py);
    if (distanceM > farthestM) {
      farthest = index;
      farthestM = distanceM;
    }
  }
  return farthest;
}
