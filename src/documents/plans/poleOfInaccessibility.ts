import { squaredDistanceToSegment } from '../../core/geometry/segment';
import { boxOfPoints } from '../labels/labelBoxes';
import { computePointsCentroid, isPointInsidePolygon, type PagePoint } from './planGeometry';

/** Where in a polygon its name has the most room: the inside point farthest from the outline. */

const gridSteps = 30;

/**
 * The best of 31 × 31 places, with its distance: enough for the title in the middle of a plan. The exact search would
 * move that title on plans which are printed anew.
 */
export function poleOfInaccessibility(points: readonly PagePoint[]): PagePoint & { r: number } {
  const { x0, y0, x1, y1 } = boxOfPoints(points);
  let pole = { x: (x0 + x1) / 2, y: (y0 + y1) / 2, r: 0 };
  for (let i = 0; i <= gridSteps; i++) {
    for (let j = 0; j <= gridSteps; j++) {
      const x = x0 + ((x1 - x0) * i) / gridSteps;
      const y = y0 + ((y1 - y0) * j) / gridSteps;
      const r = computeSignedOutlineDistance(x, y, points);
      if (r > pole.r) pole = { x, y, r };
    }
  }
  return pole;
}

/** A square part of the sheet that may hold that point. */
interface PolylabelCell {
  cx: number;
  cy: number;
  /** Half the cell's side. */
  h: number;
  /** Signed outline distance of the centre. */
  d: number;
  /** The largest distance any point of the cell can have. */
  max: number;
}

export function buildPolylabelCell(
  x: number,
  y: number,
  h: number,
  polygon: readonly PagePoint[],
): PolylabelCell {
  const d = computeSignedOutlineDistance(x, y, polygon);
  return { cx: x, cy: y, h, d, max: d + h * Math.SQRT2 };
}

/** To the given precision: cells that may hold a better point than the best centre so far are cut into four. */
export function searchPoleOfInaccessibility(points: readonly PagePoint[], precision = 1): PagePoint {
  const centroid = computePointsCentroid(points);
  if (points.length < 3) return centroid;
  const { x0, y0, x1, y1 } = boxOfPoints(points);
  const shorterSide = Math.min(x1 - x0, y1 - y0);
  if (shorterSide === 0) return centroid;
  const cellAt = (x: number, y: number, h: number) => buildPolylabelCell(x, y, h, points);

  // Never finer than the precision: a long sliver would be cut into thousands of cells for nothing.
  const firstSide = Math.max(shorterSide / 4, precision);
  let cells: PolylabelCell[] = [];
  for (let left = x0; left < x1; left += firstSide) {
    for (let top = y0; top < y1; top += firstSide) {
      cells.push(cellAt(left + firstSide / 2, top + firstSide / 2, firstSide / 2));
    }
  }
  const pickBetter = (best: PolylabelCell, cell: PolylabelCell) => (cell.d > best.d ? cell : best);
  let best = pickBetter(cellAt((x0 + x1) / 2, (y0 + y1) / 2, 0), cellAt(centroid.x, centroid.y, 0));
  while (cells.length > 0) {
    best = cells.reduce(pickBetter, best);
    cells = cells
      .filter(({ max }) => max - best.d > precision)
      .flatMap(({ cx, cy, h }) => {
        const half = h / 2;
        const [left, right, top, bottom] = [cx - half, cx + half, cy - half, cy + half];
        return [
          cellAt(left, top, half),
          cellAt(right, top, half),
          cellAt(left, bottom, half),
          cellAt(right, bottom, half),
        ];
      });
  }
  return { x: best.cx, y: best.cy };
}

/** Distance to the polygon's outline, negative outside. */
export function computeSignedOutlineDistance(x: number, y: number, polygon: readonly PagePoint[]): number {
  let smallest = Number.POSITIVE_INFINITY;
  let from = polygon.at(-1)!;
  for (const to of polygon) {
    smallest = Math.min(smallest, squaredDistanceToSegment(x, y, from, to));
    from = to;
  }
  const distance = Math.sqrt(smallest);
  return isPointInsidePolygon(x, y, polygon) ? distance : -distance;
}
