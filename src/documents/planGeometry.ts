import { isPointInRing, type PlanePoint, sidesOf } from '../core/geometry/ring';
import { squaredDistanceToSegment } from '../core/geometry/segment';

export interface PagePoint extends PlanePoint {
  readonly unit?: 'page';
}

export function interpolateXAtY(p: PagePoint, q: PagePoint, y: number): number {
  if (Math.abs(q.y - p.y) < 1e-6) return p.x;
  return p.x + ((y - p.y) / (q.y - p.y)) * (q.x - p.x);
}

export function interpolateYAtX(p: PagePoint, q: PagePoint, x: number): number {
  if (Math.abs(q.x - p.x) < 1e-6) return p.y;
  return p.y + ((x - p.x) / (q.x - p.x)) * (q.y - p.y);
}

export function computePointsCentroid(points: readonly PagePoint[]): PagePoint {
  const count = points.length || 1;
  let x = 0;
  let y = 0;
  for (const point of points) {
    x += point.x;
    y += point.y;
  }
  return { x: x / count, y: y / count };
}

/** The lengths of a ring's sides on the page. */
export function measureSides(ring: readonly PagePoint[]): number[] {
  return sidesOf(ring).map(([from, to]) => Math.hypot(to.x - from.x, to.y - from.y));
}

/** The share of its size at which most vertex markers still stand apart from their neighbours on the outline. */
export function computeMarkerScale(ring: readonly PagePoint[], diameter = 12): number {
  const lengths = measureSides(ring).sort((a, b) => a - b);
  // The median, not the mean: a few long sides would hide that most of a shore's sides are short.
  const usual = lengths[Math.floor(lengths.length / 2)] ?? 0;
  return clampValue(usual / diameter, 0.35, 1);
}

export function clampValue(value: number, minimum: number, maximum: number): number {
  return Math.max(minimum, Math.min(maximum, value));
}

export function isPointInsidePolygon(x: number, y: number, polygon: readonly PagePoint[]): boolean {
  return isPointInRing({ x, y }, polygon);
}

/** Distance to the polygon's outline, negative outside. */
export function computeSignedOutlineDistance(x: number, y: number, polygon: readonly PagePoint[]): number {
  let smallest = Number.POSITIVE_INFINITY;
  let previous = polygon.at(-1)!;
  for (const vertex of polygon) {
    smallest = Math.min(smallest, squaredDistanceToSegment(x, y, previous, vertex));
    previous = vertex;
  }
  const distance = Math.sqrt(smallest);
  return isPointInsidePolygon(x, y, polygon) ? distance : -distance;
}
