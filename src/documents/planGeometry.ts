import { isPointInRing, type PlanePoint, sidesOf } from '../core/geometry/ring';

/** A place on a sheet, in page units. */
export interface PagePoint extends PlanePoint {
  readonly unit?: 'page';
}

/** The mean of the corners, not the middle of the area: vertices pull it towards where they stand close together. */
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

export function clampValue(value: number, minimum: number, maximum: number): number {
  return Math.max(minimum, Math.min(maximum, value));
}

export function isPointInsidePolygon(x: number, y: number, polygon: readonly PagePoint[]): boolean {
  return isPointInRing({ x, y }, polygon);
}
