import { bboxesOverlap } from '../earth/lonLatBox';
import type { FeatureGeometry } from '../earth/publicFeature';
import { lowerBound } from '../numbers';
import type { LonLatBox } from '../records';
import { areApart, clipConvex, hasGround, subtractPolygon } from './convexPieces';
import type { LocalPlane } from './localPlane';
import { polygonBbox } from './polygonRings';
import { findBox, type PlaneBox } from './ring';
import { decomposeTrapezoids, type Piece, piecesAreaM2, planeAbout } from './trapezoids';

/**
 * How much of a polygon lies within a property, and what is left of one after taking away another: polygons are cut
 * into convex pieces in a plane of metres about the property, where clipping is plain arithmetic. Holes and parts
 * follow the even-odd rule.
 */

/** A property cut into pieces once, for all that is measured within it. */
export interface ClipIndex extends PieceIndex {
  proj: LocalPlane;
  bbox: LonLatBox;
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
      .filter(hasGround),
  );
}

/** The same ground, each spot covered once: later pieces are cut around earlier ones. */
export function makeDisjoint(pieces: readonly Piece[]): Piece[] {
  const index = indexPieces(pieces);
  return pieces.flatMap((piece, place) => subtractAll(piece, listMeeting(index, piece, place)));
}

function subtractAll(piece: Piece, taken: readonly Piece[]): Piece[] {
  let left: Piece[] = hasGround(piece) ? [piece] : [];
  for (const other of taken) {
    if (left.length === 0) break;
    left = left.flatMap((part) => (areApart(part, other) ? [part] : subtractPolygon(part, other)));
  }
  return left;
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
export function listMeeting(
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
