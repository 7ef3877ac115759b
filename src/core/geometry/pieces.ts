import { bboxesOverlap } from '../earth/lonLatBox';
import type { FeatureGeometry } from '../earth/publicFeature';
import type { LonLatBox } from '../earth/webMercator';
import { areApart, clipConvex, hasGround, subtractPolygon } from './convexPieces';
import type { LocalPlane } from './localPlane';
import { indexPieces, listMeeting, type PieceIndex } from './pieceIndex';
import { polygonBbox } from './polygonRings';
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
