import { extentDiagonal, findBox, type PlanePoint, sidesOf, signedRingArea } from '../../core/geometry/ring';
import { distanceBetween } from '../../core/geometry/segment';
import type { CadPoint, CadPolyline } from './cadRecords';

/** A closed line of a drawing without repeated vertices. */
export interface ClosedOutline {
  vertices: CadPoint[];
  area: number;
}

/** Shares of an extent diagonal. */
const repeatedVertexShare = 0.000001;
const closingVertexShare = 0.001;
/** An outline that spans this share of the drawing may be the property. */
export const representativeShare = 0.3;

/** Metres. On a large farm `closingVertexShare` alone would take two real corners for one. */
const farthestRepeatM = 0.5;

/** None when the polyline is open or too small. */
function readClosedOutline(polyline: CadPolyline): ClosedOutline | undefined {
  const diagonal = extentDiagonal(polyline.vertices);
  if (diagonal === 0) return undefined;
  const vertices: CadPoint[] = [];
  for (const vertex of polyline.vertices) {
    const last = vertices.at(-1);
    if (!last || distanceBetween(last, vertex) > diagonal * repeatedVertexShare) vertices.push(vertex);
  }
  const [first, last] = [vertices[0], vertices.at(-1)];
  if (!first || !last) return undefined;
  const gap = distanceBetween(first, last);
  const endsAtFirst = gap <= diagonal * closingVertexShare;
  if (endsAtFirst && gap <= farthestRepeatM) vertices.pop();
  if (vertices.length < 3 || !(polyline.closed || endsAtFirst)) return undefined;
  return { vertices, area: Math.abs(signedRingArea(vertices)) };
}

/** The largest first. */
export function listClosedOutlines(polylines: readonly CadPolyline[]): ClosedOutline[] {
  return polylines
    .map(readClosedOutline)
    .filter((outline) => outline !== undefined)
    .sort((a, b) => b.area - a.area);
}

/** Compares the boxes around both, because lines that should meet may miss each other by millimetres. */
export function isWithin(inner: readonly PlanePoint[], outer: readonly PlanePoint[]): boolean {
  const [a, b] = [findBox(inner), findBox(outer)];
  const miss = extentDiagonal(outer) * closingVertexShare;
  return (
    a.minX >= b.minX - miss && a.minY >= b.minY - miss && a.maxX <= b.maxX + miss && a.maxY <= b.maxY + miss
  );
}

/**
 * Whether an outline is no more than the frame of a sheet with this land on it: more than a house, and not along the
 * frame's edges as tables and most houses are.
 */
export const isFrameAround = (outline: ClosedOutline, land: ClosedOutline) =>
  isUprightRectangle(outline.vertices) &&
  isWithin(land.vertices, outline.vertices) &&
  isLotSized(land.area, outline.area) &&
  !isUprightRing(land.vertices);

/** The property among the closed lines, the largest first. */
export function choosePropertyOutline(outlines: readonly ClosedOutline[]): ClosedOutline | undefined {
  const [largest, ...others] = outlines;
  return largest && (others.find((outline) => isFrameAround(largest, outline)) ?? largest);
}

// --- Rings along the sheet ---

/** How far a side may lean, as a share of its length, and still run along the sheet. */
const uprightLean = 0.001;

/** Whether a side runs along the sheet's edges, as those of frames, tables and grids do. */
export function isUpright(from: PlanePoint, to: PlanePoint): boolean {
  const dx = Math.abs(to.x - from.x);
  const dy = Math.abs(to.y - from.y);
  return Math.min(dx, dy) <= uprightLean * Math.max(dx, dy);
}

/** Whether a ring runs along the sheet's edges all around. */
export const isUprightRing = (ring: readonly PlanePoint[]) =>
  sidesOf(ring).every(([from, to]) => isUpright(from, to));

export const isUprightRectangle = (ring: readonly PlanePoint[]) => ring.length === 4 && isUprightRing(ring);

// --- Areas ---

/** Areas that differ by a smaller share are the same. */
const sameAreaShare = 0.01;

export const isLargerArea = (area: number, other: number) => area > other * (1 + sameAreaShare);

export const isSameArea = (area: number, other: number) =>
  !isLargerArea(area, other) && !isLargerArea(other, area);

/** A smaller share of the largest area is a house or a sliver. */
const houseShare = 0.01;

export const isLotSized = (area: number, largest: number) => area >= largest * houseShare;
