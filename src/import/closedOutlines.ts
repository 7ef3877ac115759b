import { extentDiagonal, findBox, type PlanePoint, sidesOf, signedRingArea } from '../core/geometry/ring';
import { distanceBetween } from '../core/geometry/segment';
import type { CadPoint, CadPolyline } from './cadRecords';

/** A closed line of a drawing without repeated vertices. */
export interface ClosedOutline {
  vertices: CadPoint[];
  area: number;
}

/** Shares of an extent diagonal. */
const repeatedVertexShare = 0.000001;
const closingVertexShare = 0.001;
/** How near a marker stands to its corner. */
export const markerShare = 0.0005;
/** An outline that spans this share of the drawing may be the property. */
export const representativeShare = 0.3;
/** A second frame runs this close inside the first. */
const innerFrameShare = 0.9;

/** Areas that differ by a smaller share are the same. */
export const sameAreaShare = 0.01;

/** Metres. On a large farm `closingVertexShare` alone would take two real corners for one. */
const farthestRepeatM = 0.5;

/** How far a side may lean, as a share of its length, and still run along the sheet. */
const uprightLean = 0.001;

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

/** Whether a side runs along the sheet's edges, as those of frames, tables and grids do. */
export function isUpright(from: PlanePoint, to: PlanePoint): boolean {
  const dx = Math.abs(to.x - from.x);
  const dy = Math.abs(to.y - from.y);
  return Math.min(dx, dy) <= uprightLean * Math.max(dx, dy);
}

export function isUprightRectangle(vertices: readonly PlanePoint[]): boolean {
  return vertices.length === 4 && sidesOf(vertices).every(([from, to]) => isUpright(from, to));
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
 * The property among the closed lines, the largest first: a rectangle around or before the others is the sheet's frame.
 * Within one may lie a second frame, and beside the property the fields of a title block.
 */
export function choosePropertyOutline(outlines: readonly ClosedOutline[]): ClosedOutline | undefined {
  const [frame, ...others] = outlines;
  if (!frame || others.length === 0 || !isUprightRectangle(frame.vertices)) return frame;
  const reach = extentDiagonal(frame.vertices);
  const isOfSheet = ({ vertices }: ClosedOutline, i: number) =>
    isUprightRectangle(vertices) &&
    isWithin(vertices, frame.vertices) &&
    (extentDiagonal(vertices) >= innerFrameShare * reach ||
      others
        .slice(i + 1)
        .some(
          (other) =>
            !isUprightRectangle(other.vertices) &&
            extentDiagonal(other.vertices) >= representativeShare * reach &&
            !isWithin(other.vertices, vertices),
        ));
  return others.find((outline, i) => !isOfSheet(outline, i)) ?? others[0];
}
