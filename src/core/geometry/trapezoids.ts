import { isFinitePosition } from '../checks';
import type { FeatureGeometry, LonLatRing } from '../earth/publicFeature';
import { squareMetresPerHectare } from '../format/format';
import type { LonLatBox } from '../records';
import { type LocalPlane, localProjection } from './localPlane';
import { polygonBbox, polygonRings } from './polygonRings';
import { type PlanePoint, sidesOf, signedRingArea } from './ring';

/** Polygons cut into convex pieces, in which areas and clipping are plain arithmetic. */

/** A convex polygon in metres, without a closing repeat. */
export type Piece = readonly PlanePoint[];

/** Slabs thinner than this (metres) and trapezoids smaller (square metres) are noise of the arithmetic. */
const clipEpsilon = 1e-6;

interface PlaneEdge {
  x0: number;
  y0: number;
  x1: number;
  y1: number;
}

/** All sides of the rings but the horizontal ones. */
export function projectedRingEdges(rings: readonly LonLatRing[], plane: LocalPlane): PlaneEdge[] {
  return rings.flatMap((ring) => {
    const points = ring.filter(isFinitePosition).map(([lon, lat]) => plane.forward(lon, lat));
    if (points.length < 3) return [];
    return sidesOf(points).flatMap(([from, to]) =>
      from.y === to.y ? [] : [{ x0: from.x, y0: from.y, x1: to.x, y1: to.y }],
    );
  });
}

export function edgeXAtY({ x0, y0, x1, y1 }: PlaneEdge, y: number): number {
  return x0 + ((y - y0) / (y1 - y0)) * (x1 - x0);
}

export const signedAreaM2 = (piece: Piece): number => signedRingArea(piece);
export const polygonAreaM2 = (piece: Piece): number => Math.abs(signedRingArea(piece));
export const piecesAreaM2 = (pieces: readonly Piece[]): number =>
  pieces.reduce((sum, piece) => sum + polygonAreaM2(piece), 0);
export const squareMetresToHectares = (squareMetres: number): number => squareMetres / squareMetresPerHectare;

/**
 * The inside of a geometry as trapezoids with level bases, from south to north. Each reaches as far up as its two
 * sides bound the inside together. Outlines drawn by hand cross themselves: there one trapezoid ends as well.
 */
export function decomposeTrapezoids(
  geometry: FeatureGeometry | null | undefined,
  plane: LocalPlane,
): PlanePoint[][] {
  const spans: EdgeSpan[] = [];
  /** Those that reach up to the slab, by their left side. */
  let below = new Map<PlaneEdge, EdgeSpan>();
  for (const { bottom, top, fromWest } of listSlabs(projectedRingEdges(polygonRings(geometry), plane))) {
    const reaching = new Map<PlaneEdge, EdgeSpan>();
    for (let i = 0; i + 1 < fromWest.length; i += 2) {
      const [left, right] = [fromWest[i]!, fromWest[i + 1]!];
      let span = below.get(left);
      if (span?.right !== right) {
        span = { left, right, bottom, top };
        spans.push(span);
      }
      span.top = top;
      reaching.set(left, span);
    }
    below = reaching;
  }
  return spans.map(trapezoidOf).filter((trapezoid) => polygonAreaM2(trapezoid) > clipEpsilon);
}

interface EdgeSpan {
  left: PlaneEdge;
  right: PlaneEdge;
  bottom: number;
  top: number;
}

/** A level strip in which no edge begins, ends or crosses another. */
interface Slab {
  bottom: number;
  top: number;
  fromWest: readonly PlaneEdge[];
}

/** From south to north. */
function* listSlabs(edges: readonly PlaneEdge[]): Generator<Slab> {
  const heights = [...new Set(edges.flatMap(({ y0, y1 }) => [y0, y1]))].sort((a, b) => a - b);
  // Edges join at their lower end and leave at their upper one, so that each slab sees only its own.
  const waiting = edges.toSorted((a, b) => Math.min(a.y0, a.y1) - Math.min(b.y0, b.y1));
  let next = 0;
  let present: PlaneEdge[] = [];
  for (let i = 0; i + 1 < heights.length; i++) {
    const [bottom, top] = [heights[i]!, heights[i + 1]!];
    present = present.filter(({ y0, y1 }) => Math.max(y0, y1) >= top);
    for (let edge = waiting[next]; edge && Math.min(edge.y0, edge.y1) <= bottom; edge = waiting[next]) {
      present.push(edge);
      next += 1;
    }
    yield* partAtCrossings(present, bottom, top);
  }
}

/** The slabs between two heights through which all of these edges run; none where they are too near to each other. */
function partAtCrossings(edges: readonly PlaneEdge[], bottom: number, top: number): Slab[] {
  if (top - bottom <= clipEpsilon) return [];
  const middle = (bottom + top) / 2;
  const fromWest = edges
    .map((edge) => ({ edge, x: edgeXAtY(edge, middle) }))
    .sort((one, other) => one.x - other.x)
    .map(({ edge }) => edge);
  const crossingY = findCrossingY(fromWest, bottom, top);
  if (crossingY === undefined) return [{ bottom, top, fromWest }];
  return [...partAtCrossings(edges, bottom, crossingY), ...partAtCrossings(edges, crossingY, top)];
}

/** Where two neighbours, of the edges from west to east in the middle of a slab, change places within it. */
function findCrossingY(fromWest: readonly PlaneEdge[], bottom: number, top: number): number | undefined {
  let [lowX, highX] = [-Infinity, -Infinity];
  for (const edge of fromWest) {
    const [low, high] = [edgeXAtY(edge, bottom), edgeXAtY(edge, top)];
    const [lowGap, highGap] = [low - lowX, high - highX];
    if (lowGap < -clipEpsilon || highGap < -clipEpsilon) {
      const y = bottom + (lowGap / (lowGap - highGap)) * (top - bottom);
      if (y > bottom + clipEpsilon && y < top - clipEpsilon) return y;
    }
    [lowX, highX] = [low, high];
  }
  return undefined;
}

function trapezoidOf({ left, right, bottom, top }: EdgeSpan): PlanePoint[] {
  return [
    { x: edgeXAtY(left, bottom), y: bottom },
    { x: edgeXAtY(right, bottom), y: bottom },
    { x: edgeXAtY(right, top), y: top },
    { x: edgeXAtY(left, top), y: top },
  ];
}

/** Square metres in a plane about the middle of the geometry. */
export function geometryAreaM2(geometry: FeatureGeometry | null | undefined): number {
  const box = polygonBbox(geometry);
  return box ? piecesAreaM2(decomposeTrapezoids(geometry, planeAbout(box))) : 0;
}

/** A plane of metres about the middle of a box. */
export const planeAbout = ([west, south, east, north]: LonLatBox) =>
  localProjection((west + east) / 2, (south + north) / 2);
