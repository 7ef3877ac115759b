import { isPointInRing, meanPoint, type PlanePoint, sidesOf } from '../../core/geometry/ring';
import { distanceBetween } from '../../core/geometry/segment';

/** A place on a sheet, in page units. */
export interface PagePoint extends PlanePoint {
  readonly unit?: 'page';
}

/** The mean of some points, or the page's corner for none. */
export function computePointsCentroid(points: readonly PagePoint[]): PagePoint {
  return points.length > 0 ? meanPoint(points) : { x: 0, y: 0 };
}

/** The lengths of a ring's sides on the page. */
export function measureSides(ring: readonly PagePoint[]): number[] {
  return sidesOf(ring).map(([from, to]) => distanceBetween(to, from));
}

/** Unit vector pointing from the second point to the first. */
export function computeUnitDirection(x: number, y: number, fromX: number, fromY: number): PagePoint {
  const length = Math.hypot(x - fromX, y - fromY) || 1;
  return { x: (x - fromX) / length, y: (y - fromY) / length };
}

export function isPointInsidePolygon(x: number, y: number, polygon: readonly PagePoint[]): boolean {
  return isPointInRing({ x, y }, polygon);
}
