import type { LonLat } from '../records';

/**
 * A place in any plane: geometry serves them all. Places on the ground, the page and the screen have types of their
 * own (`MetrePoint`, `PagePoint`, `Pixel`), which do not mix.
 */
export interface PlanePoint {
  x: number;
  y: number;
}

/** The sides of a ring, as pairs of neighbours: the last value stands beside the first. */
export function sidesOf<Value>(ring: readonly Value[]): [from: Value, to: Value][] {
  return ring.map((from, i) => [from, valueAround(ring, i + 1)]);
}

/** The ring with its first position repeated at the end. */
export function closeRing(ring: readonly LonLat[]): LonLat[] {
  const [first, last] = [ring[0], ring.at(-1)];
  if (!first || !last || (first[0] === last[0] && first[1] === last[1])) return [...ring];
  return [...ring, first];
}

/** The ring without a first position that is repeated at its end. */
export function openRing(ring: readonly LonLat[]): LonLat[] {
  const [first, last] = [ring[0], ring.at(-1)];
  const isClosed = ring.length >= 2 && first![0] === last![0] && first![1] === last![1];
  return isClosed ? ring.slice(0, -1) : [...ring];
}

/** The value at an index that is counted on round the ring: −1 is the last, the ring's length the first again. */
export function valueAround<Value>(ring: readonly Value[], index: number): Value {
  // Never called for an empty ring, which has no index to begin with.
  return ring.at(index % ring.length)!;
}

/** The same ring, begun at another of its corners. */
export const beginRingAt = <Value>(ring: readonly Value[], index: number): Value[] => [
  ...ring.slice(index),
  ...ring.slice(0, index),
];

/**
 * Visits the triangles between the first vertex and each side, measured from that vertex: sums of whole UTM
 * northings, which are millions, would lose digits.
 */
function forEachTriangle(ring: readonly PlanePoint[], visit: (a: PlanePoint, b: PlanePoint) => void): void {
  const origin = ring[0];
  if (!origin) return;
  for (let i = 1; i + 1 < ring.length; i++) {
    const from = ring[i]!;
    const to = ring[i + 1]!;
    visit({ x: from.x - origin.x, y: from.y - origin.y }, { x: to.x - origin.x, y: to.y - origin.y });
  }
}

/** Shoelace area of a ring without its closing repeat; positive when it runs counter-clockwise (y grows north). */
export function signedRingArea(ring: readonly PlanePoint[]): number {
  let doubled = 0;
  forEachTriangle(ring, (a, b) => {
    doubled += a.x * b.y - b.x * a.y;
  });
  return doubled / 2;
}

/** Closing side included. */
export function ringPerimeter(ring: readonly PlanePoint[]): number {
  let sum = 0;
  let from = ring.at(-1);
  for (const to of ring) {
    sum += Math.hypot(to.x - from!.x, to.y - from!.y);
    from = to;
  }
  return sum;
}

/** None for a ring without area. */
export function ringAreaCentroid(ring: readonly PlanePoint[]): PlanePoint | undefined {
  let doubled = 0;
  let x = 0;
  let y = 0;
  forEachTriangle(ring, (a, b) => {
    const cross = a.x * b.y - b.x * a.y;
    doubled += cross;
    x += (a.x + b.x) * cross;
    y += (a.y + b.y) * cross;
  });
  const origin = ring[0];
  if (!origin || doubled === 0) return undefined;
  return { x: origin.x + x / (3 * doubled), y: origin.y + y / (3 * doubled) };
}

/** The mean of some points, not the centroid of their area. */
export function meanPoint(points: readonly PlanePoint[]): PlanePoint {
  const meanOf = (axis: 'x' | 'y') => points.reduce((sum, point) => sum + point[axis], 0) / points.length;
  return { x: meanOf('x'), y: meanOf('y') };
}

/** Even-odd rule; a point on the boundary may count either way. */
export function isPointInRing(point: PlanePoint, ring: readonly PlanePoint[]): boolean {
  let inside = false;
  let from = ring.at(-1);
  for (const to of ring) {
    if (
      from!.y > point.y !== to.y > point.y &&
      point.x < from!.x + ((point.y - from!.y) / (to.y - from!.y)) * (to.x - from!.x)
    ) {
      inside = !inside;
    }
    from = to;
  }
  return inside;
}

export interface PlaneBox {
  minX: number;
  minY: number;
  maxX: number;
  maxY: number;
}

/** Turned inside out (infinite) for no points. */
export function findBox(points: readonly PlanePoint[]): PlaneBox {
  const box = {
    minX: Number.POSITIVE_INFINITY,
    minY: Number.POSITIVE_INFINITY,
    maxX: Number.NEGATIVE_INFINITY,
    maxY: Number.NEGATIVE_INFINITY,
  };
  for (const { x, y } of points) {
    if (x < box.minX) box.minX = x;
    if (x > box.maxX) box.maxX = x;
    if (y < box.minY) box.minY = y;
    if (y > box.maxY) box.maxY = y;
  }
  return box;
}

/** Diagonal of the points' bounding box; 0 for none. */
export function extentDiagonal(points: readonly PlanePoint[]): number {
  if (points.length === 0) return 0;
  const { minX, minY, maxX, maxY } = findBox(points);
  return Math.hypot(maxX - minX, maxY - minY);
}

/** Whether neither box comes within reach of the other. */
export const areBoxesApart = (a: PlaneBox, b: PlaneBox, reach = 0) =>
  a.minX > b.maxX + reach || a.maxX < b.minX - reach || a.minY > b.maxY + reach || a.maxY < b.minY - reach;
