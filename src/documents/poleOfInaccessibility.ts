import { squaredDistanceToSegment } from '../core/geometry/segment';
import { boxOfPoints } from './labelBoxes';
import { computePointsCentroid, isPointInsidePolygon, type PagePoint } from './planGeometry';

/** A square cell of the search for the polygon's pole of inaccessibility. */
export interface PolylabelCell {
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

/** The inside point farthest from the ring's outline, to the given precision: found by dividing cells. */
export function searchPoleOfInaccessibility(points: readonly PagePoint[], precision = 1): PagePoint {
  const centroid = computePointsCentroid(points);
  if (points.length < 3) return centroid;
  const { x0: minX, y0: minY, x1: maxX, y1: maxY } = boxOfPoints(points);
  const shorterSide = Math.min(maxX - minX, maxY - minY);
  if (shorterSide === 0) return centroid;
  // Never finer than the precision: a long sliver would be cut into thousands of cells for nothing.
  const cellSize = Math.max(shorterSide / 4, precision);

  /** Highest potential last, so that taking the next cell is cheap; of equals the older one comes out first. */
  const queue: PolylabelCell[] = [];
  const enqueue = (cell: PolylabelCell) => {
    let [low, high] = [0, queue.length];
    while (low < high) {
      const middle = (low + high) >> 1;
      if (queue[middle]!.max < cell.max) low = middle + 1;
      else high = middle;
    }
    queue.splice(low, 0, cell);
  };
  for (let x = minX + cellSize / 2; x < maxX; x += cellSize) {
    for (let y = minY + cellSize / 2; y < maxY; y += cellSize) {
      enqueue(buildPolylabelCell(x, y, cellSize / 2, points));
    }
  }
  let best = buildPolylabelCell((minX + maxX) / 2, (minY + maxY) / 2, 0, points);
  const centroidCell = buildPolylabelCell(centroid.x, centroid.y, 0, points);
  if (centroidCell.d > best.d) best = centroidCell;
  for (let cell = queue.pop(); cell; cell = queue.pop()) {
    if (cell.d > best.d) best = cell;
    if (cell.max - best.d <= precision) continue;
    const half = cell.h / 2;
    for (const [dx, dy] of [
      [-half, -half],
      [half, -half],
      [-half, half],
      [half, half],
    ] as const) {
      enqueue(buildPolylabelCell(cell.cx + dx, cell.cy + dy, half, points));
    }
  }
  return { x: best.cx, y: best.cy };
}

const gridSteps = 30;

/**
 * The best of 31 × 31 places, with its distance: enough for the title in the middle of a plan. The exact search would
 * move that title on plans which are printed anew.
 */
export function poleOfInaccessibility(points: readonly PagePoint[]): PagePoint & { r: number } {
  const { x0: minX, y0: minY, x1: maxX, y1: maxY } = boxOfPoints(points);
  let pole = { x: (minX + maxX) / 2, y: (minY + maxY) / 2, r: 0 };
  for (let i = 0; i <= gridSteps; i++) {
    for (let j = 0; j <= gridSteps; j++) {
      const x = minX + ((maxX - minX) * i) / gridSteps;
      const y = minY + ((maxY - minY) * j) / gridSteps;
      const r = computeSignedOutlineDistance(x, y, points);
      if (r > pole.r) pole = { x, y, r };
    }
  }
  return pole;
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
