import { isPointInRing, type PlanePoint, sidesOf } from './ring';

/** In the plane. */
export const distanceBetween = (a: PlanePoint, b: PlanePoint) => Math.hypot(a.x - b.x, a.y - b.y);

/** The slant of a line, at which a text along it reads from left to right; y grows downwards. */
export function measureTextSlantDeg(from: PlanePoint, to: PlanePoint): number {
  const angleDeg = (Math.atan2(to.y - from.y, to.x - from.x) * 180) / Math.PI;
  return Math.abs(angleDeg) > 90 ? angleDeg - 180 * Math.sign(angleDeg) : angleDeg;
}

/** How far along the segment from a to b, from 0 to 1, its place lies that is nearest to (x, y). */
function findNearestShare(x: number, y: number, a: PlanePoint, b: PlanePoint): number {
  const dx = b.x - a.x;
  const dy = b.y - a.y;
  const squaredLength = dx * dx + dy * dy;
  return squaredLength && Math.min(1, Math.max(0, ((x - a.x) * dx + (y - a.y) * dy) / squaredLength));
}

export function nearestOnSegment({ x, y }: PlanePoint, a: PlanePoint, b: PlanePoint): PlanePoint {
  const share = findNearestShare(x, y, a, b);
  return { x: a.x + share * (b.x - a.x), y: a.y + share * (b.y - a.y) };
}

/** Squared distance in the plane from (x, y) to the segment from a to b. */
export function squaredDistanceToSegment(x: number, y: number, a: PlanePoint, b: PlanePoint): number {
  const share = findNearestShare(x, y, a, b);
  return (x - a.x - share * (b.x - a.x)) ** 2 + (y - a.y - share * (b.y - a.y)) ** 2;
}

/** Distance in the plane from (x, y) to the segment from a to b. */
export function computePointSegmentDistance(
  x: number,
  y: number,
  ax: number,
  ay: number,
  bx: number,
  by: number,
): number {
  return Math.sqrt(squaredDistanceToSegment(x, y, { x: ax, y: ay }, { x: bx, y: by }));
}

/** Squared distance in the plane from a place to a ring; 0 within it. */
export function squaredDistanceToRing(place: PlanePoint, ring: readonly PlanePoint[]): number {
  if (isPointInRing(place, ring)) return 0;
  const distances = sidesOf(ring).map(([from, to]) => squaredDistanceToSegment(place.x, place.y, from, to));
  return distances.reduce((least, distance) => Math.min(least, distance), Infinity);
}

/** A circular arc as path data; angles in degrees, clockwise from twelve o'clock. */
export function arcPath(cx: number, cy: number, r: number, startDeg: number, endDeg: number): string {
  const pointAt = (degrees: number) => {
    const angle = ((degrees - 90) * Math.PI) / 180;
    return [cx + r * Math.cos(angle), cy + r * Math.sin(angle)].map((value) => value.toFixed(3)).join(' ');
  };
  return `M ${pointAt(startDeg)} A ${r} ${r} 0 ${endDeg - startDeg > 180 ? 1 : 0} 1 ${pointAt(endDeg)}`;
}
