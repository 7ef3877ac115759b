import type { FeatureGeometry } from '../publicFeature';
import type { LocalPlane } from './localPlane';
import { findBox, type PlaneBox, type PlanePoint } from './ring';
import {
  bboxesOverlap,
  decomposeTrapezoids,
  type LonLatBbox,
  type Piece,
  piecesAreaM2,
  planeAbout,
  polygonAreaM2,
  polygonBbox,
  signedAreaM2,
} from './trapezoids';

/**
 * How much of a polygon lies within a property, and what is left of one after taking away another: polygons are cut
 * into convex pieces in a plane of metres about the property, where clipping is plain arithmetic. Holes and parts
 * follow the even-odd rule.
 */

/** Square metres; smaller pieces are noise of the arithmetic. */
const areaEpsilonM2 = 1e-6;
/**
 * On which side of a line a point lies is told by the parallelogram that both span, in square metres. So little is on the
 * line, and two points that differ by less are equally far from it.
 */
const onLineM2 = 1e-8;
const equallyFarM2 = 1e-12;
const shortestSideM = 1e-6;

type Side = readonly [from: PlanePoint, to: PlanePoint];

/**
 * The sides of a convex piece, which lies to their left. Two points that are one but for rounding, as where a piece ends
 * in a corner, count as one: the line through them points anywhere, and clipping along it would cut away good ground.
 */
function listSides(piece: Piece): Side[] {
  const outline = signedAreaM2(piece) < 0 ? piece.toReversed() : piece;
  const sides: Side[] = [];
  let from = outline.at(-1)!;
  for (const to of outline) {
    if ((to.x - from.x) ** 2 + (to.y - from.y) ** 2 < shortestSideM ** 2) continue;
    sides.push([from, to]);
    from = to;
  }
  return sides;
}

/** The part of a polygon within a convex one; fewer than three points for none. */
export function clipConvex(subject: Piece, clip: Piece): PlanePoint[] {
  if (subject.length < 3 || clip.length < 3) return [];
  let points = subject;
  for (const [from, to] of listSides(clip)) {
    if (points.length === 0) return [];
    points = cutPolygon(points, { from, to, keeps: 'left', toleranceM2: 0 });
  }
  return [...points];
}

/** A line, and which side of it stays. */
interface Cut {
  from: PlanePoint;
  to: PlanePoint;
  keeps: 'left' | 'right';
  toleranceM2: number;
}

/** What stays of a polygon, with the crossings of the line. One that it doesn't cut is answered as it is. */
function cutPolygon(polygon: Piece, { from, to, keeps, toleranceM2 }: Cut): Piece {
  const hand = keeps === 'left' ? 1 : -1;
  const [dx, dy] = [hand * (to.x - from.x), hand * (to.y - from.y)];
  /** How far each point lies on the side that stays; below zero beyond the line. */
  const offsetsM2 = polygon.map(({ x, y }) => dx * (y - from.y) - dy * (x - from.x));
  const stays = (offsetM2: number) => offsetM2 >= -toleranceM2;
  if (offsetsM2.every(stays)) return polygon;
  if (!offsetsM2.some(stays)) return [];
  const kept: PlanePoint[] = [];
  let before = polygon.length - 1;
  for (let i = 0; i < polygon.length; i++) {
    const point = polygon[i]!;
    const offsetM2 = offsetsM2[i]!;
    const offsetBeforeM2 = offsetsM2[before]!;
    const step = offsetBeforeM2 - offsetM2;
    if (stays(offsetM2) !== stays(offsetBeforeM2) && Math.abs(step) > equallyFarM2) {
      const { x, y } = polygon[before]!;
      const share = offsetBeforeM2 / step;
      kept.push({ x: x + share * (point.x - x), y: y + share * (point.y - y) });
    }
    if (stays(offsetM2)) kept.push(point);
    before = i;
  }
  return kept;
}

/** The part of a piece to the left of the line from a to b, or to its right. */
export function clipHalfPlane(piece: Piece, a: PlanePoint, b: PlanePoint, keepLeft: boolean): PlanePoint[] {
  if (piece.length < 3) return [];
  return [
    ...cutPolygon(piece, { from: a, to: b, keeps: keepLeft ? 'left' : 'right', toleranceM2: onLineM2 }),
  ];
}

/** What a convex polygon leaves of a piece, as convex pieces. */
export function subtractPolygon(piece: Piece, taken: Piece): Piece[] {
  if (piece.length < 3 || polygonAreaM2(piece) <= areaEpsilonM2) return [];
  if (taken.length < 3 || polygonAreaM2(taken) <= areaEpsilonM2) return [piece];
  const left: Piece[] = [];
  let inside: Piece[] = [piece];
  for (const [from, to] of listSides(taken)) {
    const next: Piece[] = [];
    for (const part of inside) {
      const outer = clipHalfPlane(part, from, to, false);
      if (polygonAreaM2(outer) > areaEpsilonM2) left.push(outer);
      const inner = clipHalfPlane(part, from, to, true);
      if (polygonAreaM2(inner) > areaEpsilonM2) next.push(inner);
    }
    inside = next;
    if (inside.length === 0) break;
  }
  return left;
}

/** Pieces sorted so that those near a place are found without looking at all of them. */
export interface PieceIndex {
  /** By their lowest y. */
  pieces: Piece[];
  boxes: PlaneBox[];
  /** Where each stood in the list that it comes from. */
  places: number[];
  /** The highest y up to each piece. */
  yMaxRunning: number[];
}

export function indexPieces(pieces: readonly Piece[]): PieceIndex {
  const sorted = pieces
    .map((piece, place) => ({ piece, place, box: findBox(piece) }))
    .sort((a, b) => a.box.minY - b.box.minY);
  let highest = -Infinity;
  return {
    pieces: sorted.map(({ piece }) => piece),
    boxes: sorted.map(({ box }) => box),
    places: sorted.map(({ place }) => place),
    yMaxRunning: sorted.map(({ box }) => {
      highest = Math.max(highest, box.maxY);
      return highest;
    }),
  };
}

/** The pieces, of those before a place, whose boxes overlap a piece's own by more than a touch. */
function listMeeting(
  { pieces, boxes, places, yMaxRunning }: PieceIndex,
  piece: Piece,
  before = Infinity,
): Piece[] {
  const { minX, maxX, minY, maxY } = findBox(piece);
  const meeting: Piece[] = [];
  for (let i = lowerBound(yMaxRunning, minY); i < pieces.length; i++) {
    const box = boxes[i]!;
    if (box.minY >= maxY) break;
    if (places[i]! < before && box.maxY > minY && box.minX < maxX && box.maxX > minX)
      meeting.push(pieces[i]!);
  }
  return meeting;
}

/** The first index whose number is not below the value. */
export function lowerBound(ascending: readonly number[], value: number): number {
  let [low, high] = [0, ascending.length];
  while (low < high) {
    const middle = (low + high) >> 1;
    if (ascending[middle]! < value) low = middle + 1;
    else high = middle;
  }
  return low;
}

/** A property cut into pieces once, for all that is measured within it. */
export interface ClipIndex extends PieceIndex {
  proj: LocalPlane;
  bbox: LonLatBbox;
  areaM2: number;
}

/** None for a geometry without any area. */
export function buildClipIndex(property: FeatureGeometry | null | undefined): ClipIndex | null {
  const bbox = polygonBbox(property);
  if (!bbox) return null;
  const proj = planeAbout(bbox);
  const pieces = decomposeTrapezoids(property, proj);
  return pieces.length === 0 ? null : { proj, bbox, areaM2: piecesAreaM2(pieces), ...indexPieces(pieces) };
}

interface ClippedGeometry {
  areaM2: number;
  pieces: Piece[];
}

/** The part of a geometry within the indexed property; only its area without `keepPieces`. */
export function clipToIndex(
  geometry: FeatureGeometry | null | undefined,
  index: ClipIndex,
  keepPieces = true,
): ClippedGeometry {
  const bbox = polygonBbox(geometry);
  if (!bbox || !bboxesOverlap(bbox, index.bbox)) return { areaM2: 0, pieces: [] };
  const pieces = clipPieces(decomposeTrapezoids(geometry, index.proj), index);
  return { areaM2: piecesAreaM2(pieces), pieces: keepPieces ? pieces : [] };
}

/** What disjoint pieces have in common with others that are disjoint too. */
function clipPieces(pieces: readonly Piece[], others: PieceIndex): Piece[] {
  return pieces.flatMap((piece) =>
    listMeeting(others, piece)
      .map((other) => clipConvex(piece, other))
      .filter((common) => common.length >= 3 && polygonAreaM2(common) > areaEpsilonM2),
  );
}

/** The same ground, each spot covered once: later pieces are cut around earlier ones. */
export function makeDisjoint(pieces: readonly Piece[]): Piece[] {
  const index = indexPieces(pieces);
  return pieces.flatMap((piece, place) => subtractAll(piece, listMeeting(index, piece, place)));
}

function subtractAll(piece: Piece, taken: readonly Piece[]): Piece[] {
  let left: Piece[] = piece.length >= 3 && polygonAreaM2(piece) > areaEpsilonM2 ? [piece] : [];
  for (const other of taken) {
    if (left.length === 0) break;
    left = left.flatMap((part) => (areApart(part, other) ? [part] : subtractPolygon(part, other)));
  }
  return left;
}

/** Whether a side of either convex piece parts them: neighbours that only touch stay whole. */
function areApart(a: Piece, b: Piece): boolean {
  return hasAllOutside(a, b) || hasAllOutside(b, a);
}

function hasAllOutside(piece: Piece, points: Piece): boolean {
  return listSides(piece).some(([from, to]) => {
    const [dx, dy] = [to.x - from.x, to.y - from.y];
    const touchingM2 = shortestSideM * Math.hypot(dx, dy);
    return points.every(({ x, y }) => dx * (y - from.y) - dy * (x - from.x) <= touchingM2);
  });
}

/** Parts disjoint pieces into what lies on indexed ones, disjoint too, and what lies beside them. */
export function partByIndex(pieces: readonly Piece[], index: PieceIndex): { on: Piece[]; beside: Piece[] } {
  return {
    on: clipPieces(pieces, index),
    beside: pieces.flatMap((piece) => subtractAll(piece, listMeeting(index, piece))),
  };
}

export function subtractPieces(from: readonly Piece[], taken: readonly Piece[]): Piece[] {
  const others = indexPieces(taken);
  return makeDisjoint(from).flatMap((piece) => subtractAll(piece, listMeeting(others, piece)));
}

export function intersectPieces(a: readonly Piece[], b: readonly Piece[]): Piece[] {
  return clipPieces(makeDisjoint(a), indexPieces(makeDisjoint(b)));
}

/** What several geometries cover of the property, overlaps once. */
export function clipGeometriesToIndex(geometries: readonly FeatureGeometry[], index: ClipIndex): Piece[] {
  return makeDisjoint(geometries.flatMap((geometry) => clipToIndex(geometry, index).pieces));
}

/** Closed rings of [longitude, latitude]. */
export function piecesToLonLatRings(pieces: readonly Piece[], plane: LocalPlane): [number, number][][] {
  return pieces.map((piece) => {
    const ring = piece.map((point) => plane.inverse(point));
    return [...ring, ...ring.slice(0, 1)];
  });
}
