import type { PlaneVertex } from '../records';
import { boxAround, visitMeetingBoxes } from './meetingBoxes';
import { findBox, sidesOf, valueAround } from './ring';
import { computeSideDistance, offsetMm, signedRingAreaEn } from './ringGeometry';

export type PolygonOrientation = 'clockwise' | 'counterclockwise' | 'indeterminate';

/** Shares of the ring's extent, and of its square. */
const lengthTolerance = 1e-10;
const areaTolerance = 1e-12;

/** Which way a ring runs; "indeterminate" for one that touches or crosses itself, or has no area. */
export function detectPolygonOrientation(ring: readonly PlaneVertex[]): PolygonOrientation {
  if (ring.length < 3 || ring.some(({ e, n }) => !Number.isFinite(e) || !Number.isFinite(n))) {
    return 'indeterminate';
  }
  const { minX, minY, maxX, maxY } = findBox(ring.map(({ e, n }) => ({ x: e, y: n })));
  const extent = Math.max(maxX - minX, maxY - minY, 1);
  const maxLength = extent * lengthTolerance;
  const maxArea = extent * extent * areaTolerance;
  if (hasRepeatedVertex(ring, maxLength) || hasMeetingSides(ring, maxLength, maxArea)) {
    return 'indeterminate';
  }
  const area = signedRingAreaEn(ring);
  if (Math.abs(area) <= maxArea) return 'indeterminate';
  return area > 0 ? 'counterclockwise' : 'clockwise';
}

/** Whether the outline crosses or touches itself. A corner that stands there twice in a row crosses nothing. */
export function isCrossedRing(ring: readonly PlaneVertex[]): boolean {
  if (ring.length < 4) return false;
  const corners = ring.filter(({ e, n }, index) => {
    const before = valueAround(ring, index - 1);
    return e !== before.e || n !== before.n;
  });
  return detectPolygonOrientation(corners) === 'indeterminate';
}

/** The same ring in the wanted direction, still starting at its first vertex. */
export function orientPolygon<V extends PlaneVertex>(
  ring: readonly V[],
  wanted: 'clockwise' | 'counterclockwise',
): V[] {
  const current = detectPolygonOrientation(ring);
  if (current === 'indeterminate' || current === wanted) return [...ring];
  return [...ring.slice(0, 1), ...ring.slice(1).reverse()];
}

function hasRepeatedVertex(ring: readonly PlaneVertex[], maxLength: number): boolean {
  return visitMeetingBoxes(
    ring.map((vertex) => boxAround(vertex, vertex, maxLength)),
    (i, j) => computeSideDistance(ring[i]!, ring[j]!) <= maxLength,
  );
}

/** Whether the one vertex or side follows the other in a ring of so many; `i` is the smaller index. */
export const areNeighbours = (i: number, j: number, count: number) =>
  j === i + 1 || (i === 0 && j === count - 1);

/** Whether sides that are no neighbours cross or touch. */
function hasMeetingSides(ring: readonly PlaneVertex[], maxLength: number, maxArea: number): boolean {
  const sides = sidesOf(ring);
  return visitMeetingBoxes(
    sides.map(([from, to]) => boxAround(from, to, maxLength)),
    (i, j) =>
      !areNeighbours(i, j, sides.length) && segmentsMeet(...sides[i]!, ...sides[j]!, maxLength, maxArea),
  );
}

/**
 * Whether the segments p–q and r–s cross or touch. Up to `maxArea` three points count as lying on one line, and
 * up to `maxLength` beyond its end a segment is still touched.
 */
export function segmentsMeet(
  p: PlaneVertex,
  q: PlaneVertex,
  r: PlaneVertex,
  s: PlaneVertex,
  maxLength: number,
  maxArea: number,
): boolean {
  /** 1 for a point to the left of a line, -1 to its right, 0 on it. */
  const sideOf = (point: PlaneVertex, from: PlaneVertex, to: PlaneVertex) => {
    const area = spannedArea(from, to, point);
    return Math.abs(area) <= maxArea ? 0 : Math.sign(area);
  };
  const [sideOfR, sideOfS] = [sideOf(r, p, q), sideOf(s, p, q)];
  const [sideOfP, sideOfQ] = [sideOf(p, r, s), sideOf(q, r, s)];
  return (
    (sideOfR * sideOfS < 0 && sideOfP * sideOfQ < 0) ||
    (sideOfR === 0 && isInBox(r, p, q, maxLength)) ||
    (sideOfS === 0 && isInBox(s, p, q, maxLength)) ||
    (sideOfP === 0 && isInBox(p, r, s, maxLength)) ||
    (sideOfQ === 0 && isInBox(q, r, s, maxLength))
  );
}

/** Of the parallelogram between both ways from the first point; positive when the second way turns left. */
function spannedArea(from: PlaneVertex, to: PlaneVertex, other: PlaneVertex): number {
  const a = offsetMm(from, to);
  const b = offsetMm(from, other);
  return (a.x * b.y - a.y * b.x) / 1e6;
}

function isInBox({ e, n }: PlaneVertex, from: PlaneVertex, to: PlaneVertex, margin: number): boolean {
  const { minE, maxE, minN, maxN } = boxAround(from, to, margin);
  return e >= minE && e <= maxE && n >= minN && n <= maxN;
}
