import type { FeatureGeometry } from '../publicFeature';
import { earthRadiusM, type LocalPlane, localProjection } from './localPlane';
import type { PlanePoint } from './ring';
import { signedRingArea } from './ring';

/**
 * How much of a polygon lies within a property, and what is left of one after taking away another: polygons are cut
 * into convex pieces in a plane of metres about the property, where clipping is plain arithmetic. Holes and parts
 * follow the even-odd rule.
 */

/** A convex polygon in metres, without a closing repeat. */
export type Piece = readonly PlanePoint[];

export type LonLatBbox = [west: number, south: number, east: number, north: number];
type Position = readonly number[];

/** Slabs thinner than this (metres) and pieces smaller (square metres) are noise of the arithmetic. */
const clipEpsilon = 1e-6;
const areaEpsilonM2 = 1e-6;
const sideTolerance = 1e-8;
const parallelTolerance = 1e-12;

export { earthRadiusM, localProjection };

/** Every ring of every part, outer ones and holes alike. */
export function polygonRings(geometry: FeatureGeometry | null | undefined): Position[][] {
  return geometryPolygons(geometry)
    .flat()
    .filter((ring) => Array.isArray(ring) && ring.length >= 3);
}

/** The polygons of a geometry, each a list of rings; none for anything else. */
export function geometryPolygons(geometry: FeatureGeometry | null | undefined): Position[][][] {
  if (!Array.isArray(geometry?.coordinates)) return [];
  if (geometry.type === 'Polygon') return [geometry.coordinates];
  return geometry.type === 'MultiPolygon' ? geometry.coordinates : [];
}

const isFinitePosition = ([lon, lat]: Position) => Number.isFinite(lon) && Number.isFinite(lat);

/** The box of all positions that are numbers. */
export function polygonBbox(geometry: FeatureGeometry | null | undefined): LonLatBbox | null {
  const box: LonLatBbox = [Infinity, Infinity, -Infinity, -Infinity];
  for (const ring of polygonRings(geometry)) {
    for (const position of ring) {
      if (!isFinitePosition(position)) continue;
      const [lon, lat] = position as [number, number];
      if (lon < box[0]) box[0] = lon;
      if (lat < box[1]) box[1] = lat;
      if (lon > box[2]) box[2] = lon;
      if (lat > box[3]) box[3] = lat;
    }
  }
  return box[0] <= box[2] ? box : null;
}

/** Touching counts. */
export function bboxesOverlap(a: LonLatBbox, b: LonLatBbox): boolean {
  return a[0] <= b[2] && a[2] >= b[0] && a[1] <= b[3] && a[3] >= b[1];
}

export interface PlaneEdge {
  x0: number;
  y0: number;
  x1: number;
  y1: number;
}

/** All sides of the rings but the horizontal ones. */
export function projectedRingEdges(rings: readonly Position[][], plane: LocalPlane): PlaneEdge[] {
  return rings.flatMap((ring) => {
    const points = ring.filter(isFinitePosition).map(([lon, lat]) => plane.forward(lon!, lat!));
    if (points.length < 3) return [];
    return points.flatMap(({ x, y }, i) => {
      const next = points[(i + 1) % points.length]!;
      return y === next.y ? [] : [{ x0: x, y0: y, x1: next.x, y1: next.y }];
    });
  });
}

export function edgeXAtY({ x0, y0, x1, y1 }: PlaneEdge, y: number): number {
  return x0 + ((y - y0) / (y1 - y0)) * (x1 - x0);
}

export const signedAreaM2 = (piece: Piece): number => signedRingArea(piece);
export const polygonAreaM2 = (piece: Piece): number => Math.abs(signedRingArea(piece));
export const piecesAreaM2 = (pieces: readonly Piece[]): number =>
  pieces.reduce((sum, piece) => sum + polygonAreaM2(piece), 0);
export const squareMetresToHectares = (squareMetres: number): number => squareMetres / 10_000;

/** The inside of a geometry as trapezoids, from south to north. */
export function decomposeTrapezoids(
  geometry: FeatureGeometry | null | undefined,
  plane: LocalPlane,
): PlanePoint[][] {
  const edges = projectedRingEdges(polygonRings(geometry), plane);
  const heights = [...new Set(edges.flatMap(({ y0, y1 }) => [y0, y1]))].sort((a, b) => a - b);
  // Edges join at their lower end and leave at their upper one, so that each slab sees only its own.
  const waiting = edges.toSorted((a, b) => Math.min(a.y0, a.y1) - Math.min(b.y0, b.y1));
  let next = 0;
  let open: PlaneEdge[] = [];
  const trapezoids: PlanePoint[][] = [];
  for (let i = 0; i + 1 < heights.length; i++) {
    const [bottom, top] = [heights[i]!, heights[i + 1]!];
    const middle = (bottom + top) / 2;
    while (next < waiting.length && Math.min(waiting[next]!.y0, waiting[next]!.y1) <= middle) {
      open.push(waiting[next]!);
      next += 1;
    }
    open = open.filter(({ y0, y1 }) => Math.max(y0, y1) >= middle);
    if (top - bottom <= clipEpsilon || open.length < 2) continue;
    const crossings = open
      .map((edge) => ({
        low: edgeXAtY(edge, bottom),
        high: edgeXAtY(edge, top),
        middle: edgeXAtY(edge, middle),
      }))
      .sort((a, b) => a.middle - b.middle);
    for (let pair = 0; pair + 1 < crossings.length; pair += 2) {
      const [left, right] = [crossings[pair]!, crossings[pair + 1]!];
      const trapezoid = [
        { x: left.low, y: bottom },
        { x: right.low, y: bottom },
        { x: right.high, y: top },
        { x: left.high, y: top },
      ];
      if (polygonAreaM2(trapezoid) > clipEpsilon) trapezoids.push(trapezoid);
    }
  }
  return trapezoids;
}

/** Square metres in a plane about the middle of the geometry. */
export function geometryAreaM2(geometry: FeatureGeometry | null | undefined): number {
  const box = polygonBbox(geometry);
  return box ? piecesAreaM2(decomposeTrapezoids(geometry, planeAbout(box))) : 0;
}

const planeAbout = ([west, south, east, north]: LonLatBbox) =>
  localProjection((west + east) / 2, (south + north) / 2);

const counterClockwise = (piece: Piece): Piece => (signedAreaM2(piece) < 0 ? piece.toReversed() : piece);

/** The part of a polygon within a convex one; fewer than three points for none. */
export function clipConvex(subject: Piece, clip: Piece): PlanePoint[] {
  if (subject.length < 3 || clip.length < 3) return [];
  const outline = counterClockwise(clip);
  let points: readonly PlanePoint[] = subject;
  let from = outline.at(-1)!;
  for (const to of outline) {
    if (points.length === 0) return [];
    const side = ({ x, y }: PlanePoint) => (x - from.x) * (to.y - from.y) + (y - from.y) * (from.x - to.x);
    points = cutPolygon(points, side, (value) => value <= 0);
    from = to;
  }
  return [...points];
}

/** The vertices on the wanted side, and the crossings with the line. */
function cutPolygon(
  polygon: readonly PlanePoint[],
  side: (point: PlanePoint) => number,
  isKept: (side: number) => boolean,
  leastStep = 0,
): PlanePoint[] {
  const kept: PlanePoint[] = [];
  let previous = polygon.at(-1)!;
  let previousSide = side(previous);
  for (const current of polygon) {
    const currentSide = side(current);
    const step = previousSide - currentSide;
    if (isKept(currentSide) !== isKept(previousSide) && Math.abs(step) > leastStep) {
      const share = previousSide / step;
      kept.push({
        x: previous.x + share * (current.x - previous.x),
        y: previous.y + share * (current.y - previous.y),
      });
    }
    if (isKept(currentSide)) kept.push(current);
    previous = current;
    previousSide = currentSide;
  }
  return kept;
}

/** The part of a piece to the left of the line from a to b, or to its right. */
export function clipHalfPlane(piece: Piece, a: PlanePoint, b: PlanePoint, keepLeft: boolean): PlanePoint[] {
  if (piece.length < 3) return [];
  const side = ({ x, y }: PlanePoint) => (b.x - a.x) * (y - a.y) - (b.y - a.y) * (x - a.x);
  const isKept = keepLeft
    ? (value: number) => value >= -sideTolerance
    : (value: number) => value <= sideTolerance;
  return cutPolygon(piece, side, isKept, parallelTolerance);
}

/** What a convex polygon leaves of a piece, as convex pieces. */
export function subtractPolygon(piece: Piece, taken: Piece): Piece[] {
  if (piece.length < 3 || polygonAreaM2(piece) <= areaEpsilonM2) return [];
  if (taken.length < 3 || polygonAreaM2(taken) <= areaEpsilonM2) return [piece];
  const outline = counterClockwise(taken);
  const left: Piece[] = [];
  let inside: Piece[] = [piece];
  let from = outline.at(-1)!;
  for (const to of outline) {
    const next: Piece[] = [];
    for (const part of inside) {
      const outer = clipHalfPlane(part, from, to, false);
      if (polygonAreaM2(outer) > areaEpsilonM2) left.push(outer);
      const inner = clipHalfPlane(part, from, to, true);
      if (polygonAreaM2(inner) > areaEpsilonM2) next.push(inner);
    }
    inside = next;
    if (inside.length === 0) break;
    from = to;
  }
  return left;
}

/** A property cut into pieces once, for all that is measured within it. */
export interface ClipIndex {
  proj: LocalPlane;
  bbox: LonLatBbox;
  /** By their lowest y. */
  pieces: Piece[];
  yMin: number[];
  yMax: number[];
  /** The highest y up to each piece. */
  yMaxRunning: number[];
  areaM2: number;
}

/** None for a geometry without any area. */
export function buildClipIndex(property: FeatureGeometry | null | undefined): ClipIndex | null {
  const bbox = polygonBbox(property);
  if (!bbox) return null;
  const proj = planeAbout(bbox);
  const sorted = decomposeTrapezoids(property, proj)
    .map((piece) => ({ piece, ...rangeOf(piece, 'y') }))
    .sort((a, b) => a.low - b.low);
  if (sorted.length === 0) return null;
  let highest = -Infinity;
  return {
    proj,
    bbox,
    pieces: sorted.map(({ piece }) => piece),
    yMin: sorted.map(({ low }) => low),
    yMax: sorted.map(({ high }) => high),
    yMaxRunning: sorted.map(({ high }) => {
      highest = Math.max(highest, high);
      return highest;
    }),
    areaM2: piecesAreaM2(sorted.map(({ piece }) => piece)),
  };
}

function rangeOf(piece: Piece, axis: 'x' | 'y'): { low: number; high: number } {
  let [low, high] = [Infinity, -Infinity];
  for (const point of piece) {
    low = Math.min(low, point[axis]);
    high = Math.max(high, point[axis]);
  }
  return { low, high };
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

export interface ClippedGeometry {
  areaM2: number;
  pieces: Piece[];
}

/** The part of a geometry within the indexed property. */
export function clipToIndex(
  geometry: FeatureGeometry | null | undefined,
  index: ClipIndex,
  keepPieces = true,
): ClippedGeometry {
  const clipped: ClippedGeometry = { areaM2: 0, pieces: [] };
  const bbox = polygonBbox(geometry);
  if (!bbox || !bboxesOverlap(bbox, index.bbox)) return clipped;
  for (const subject of decomposeTrapezoids(geometry, index.proj)) {
    const y = rangeOf(subject, 'y');
    const x = rangeOf(subject, 'x');
    for (let i = lowerBound(index.yMaxRunning, y.low - clipEpsilon); i < index.pieces.length; i++) {
      if (index.yMin[i]! > y.high) break;
      if (index.yMax[i]! < y.low) continue;
      const piece = index.pieces[i]!;
      const across = rangeOf(piece, 'x');
      if (across.high < x.low || across.low > x.high) continue;
      const common = clipConvex(subject, piece);
      const areaM2 = common.length < 3 ? 0 : polygonAreaM2(common);
      if (areaM2 <= clipEpsilon) continue;
      clipped.areaM2 += areaM2;
      if (keepPieces) clipped.pieces.push(common);
    }
  }
  return clipped;
}

/** The same ground, each spot covered once. */
export function makeDisjoint(pieces: readonly Piece[]): Piece[] {
  const accepted: Piece[] = [];
  for (const piece of pieces) accepted.push(...subtractAll(piece, accepted));
  return accepted;
}

function subtractAll(piece: Piece, taken: readonly Piece[]): Piece[] {
  let left: Piece[] = piece.length >= 3 && polygonAreaM2(piece) > areaEpsilonM2 ? [piece] : [];
  for (const other of taken) {
    if (left.length === 0) break;
    left = left.flatMap((part) => (piecesMeet(part, other) ? subtractPolygon(part, other) : [part]));
  }
  return left;
}

function piecesMeet(a: Piece, b: Piece): boolean {
  return (['x', 'y'] as const).every((axis) => {
    const [one, other] = [rangeOf(a, axis), rangeOf(b, axis)];
    return one.low < other.high && one.high > other.low;
  });
}

export function subtractPieces(from: readonly Piece[], taken: readonly Piece[]): Piece[] {
  const others = makeDisjoint(taken);
  return makeDisjoint(from).flatMap((piece) => subtractAll(piece, others));
}

export function intersectPieces(a: readonly Piece[], b: readonly Piece[]): Piece[] {
  const others = makeDisjoint(b);
  return makeDisjoint(a).flatMap((piece) =>
    others
      .filter((other) => piecesMeet(piece, other))
      .map((other) => clipConvex(piece, other))
      .filter((common) => common.length >= 3 && polygonAreaM2(common) > areaEpsilonM2),
  );
}

/** What several geometries cover of the property, overlaps once. */
export function clipGeometriesToIndex(geometries: readonly FeatureGeometry[], index: ClipIndex): Piece[] {
  return makeDisjoint(geometries.flatMap((geometry) => clipToIndex(geometry, index).pieces));
}

/** Closed rings of [longitude, latitude]. */
export function piecesToLonLatRings(pieces: readonly Piece[], plane: LocalPlane): [number, number][][] {
  return pieces.map((piece) => {
    const ring = piece.map((point) => plane.inverse(point));
    return ring.length > 0 ? [...ring, ring[0]!] : ring;
  });
}
