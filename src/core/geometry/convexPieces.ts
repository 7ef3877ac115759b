import type { PlanePoint } from './ring';
import { type Piece, polygonAreaM2, signedAreaM2 } from './trapezoids';

/** Cutting a piece of ground with a line, and with a convex piece. */

/** Square metres; smaller pieces are noise of the arithmetic. */
const areaEpsilonM2 = 1e-6;
/**
 * On which side of a line a point lies is told by the parallelogram that both span, in square metres. So little is on the
 * line, and two points that differ by less are equally far from it.
 */
const onLineM2 = 1e-8;
const equallyFarM2 = 1e-12;
const shortestSideM = 1e-6;

/** Whether anything is left of a piece. */
export const hasGround = (piece: Piece) => piece.length >= 3 && polygonAreaM2(piece) > areaEpsilonM2;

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
  if (!hasGround(piece)) return [];
  if (!hasGround(taken)) return [piece];
  const left: Piece[] = [];
  let inside: Piece[] = [piece];
  for (const [from, to] of listSides(taken)) {
    const next: Piece[] = [];
    for (const part of inside) {
      const outer = clipHalfPlane(part, from, to, false);
      if (hasGround(outer)) left.push(outer);
      const inner = clipHalfPlane(part, from, to, true);
      if (hasGround(inner)) next.push(inner);
    }
    inside = next;
    if (inside.length === 0) break;
  }
  return left;
}

/** Whether a side of either convex piece parts them: neighbours that only touch stay whole. */
export function areApart(a: Piece, b: Piece): boolean {
  return hasAllOutside(a, b) || hasAllOutside(b, a);
}

function hasAllOutside(piece: Piece, points: Piece): boolean {
  return listSides(piece).some(([from, to]) => {
    const [dx, dy] = [to.x - from.x, to.y - from.y];
    const touchingM2 = shortestSideM * Math.hypot(dx, dy);
    return points.every(({ x, y }) => dx * (y - from.y) - dy * (x - from.x) <= touchingM2);
  });
}
