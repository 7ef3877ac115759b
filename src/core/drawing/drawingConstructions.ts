import { computeSideDistance, crossProduct, wayBetween } from '../geometry/ringGeometry';
import type { LatLon, PlaneVertex } from '../records';
import type { RingVertex } from '../survey/ringVertex';
import type { CadEntity } from './drawing';
import { planeOf } from './drawingGeometry';

/** What the drawing tools construct from points of the drawing. */

export function pointAtDistanceAzimuth(
  origin: RingVertex,
  distanceM: number,
  azimuthDeg: number,
): RingVertex {
  const plane = planeOf([origin]);
  const { e, n } = plane.project(origin);
  const azimuth = (azimuthDeg * Math.PI) / 180;
  return plane.locate({ e: e + distanceM * Math.sin(azimuth), n: n + distanceM * Math.cos(azimuth) });
}

/** Three points count as one line when the arc through them bends by less than the last digits of its coordinates. */
const flatness = 1e-9;

/** The centre of the circle through three points; none when they lie on one line. */
export function circumcenter(p1: PlaneVertex, p2: PlaneVertex, p3: PlaneVertex): PlaneVertex | undefined {
  // Measured from the first point: squares of whole UTM coordinates would cost the millimetres.
  const [to2, to3] = [wayBetween(p1, p2), wayBetween(p1, p3)];
  const [squared2, squared3] = [to2.e ** 2 + to2.n ** 2, to3.e ** 2 + to3.n ** 2];
  const bend = 2 * crossProduct(to2, to3);
  if (Math.abs(bend) < flatness * Math.max(1, squared2, squared3)) return undefined;
  return {
    e: p1.e + (to3.n * squared2 - to2.n * squared3) / bend,
    n: p1.n + (to2.e * squared3 - to3.e * squared2) / bend,
  };
}

const fullTurn = 2 * Math.PI;

/** As so many equal sides an arc is drawn, and written into files. Even: its middle is a corner, too. */
export const arcSegments = 28;

/** `segments` + 1 points from start to end by way of the middle; the three points themselves when in line. */
export function arcThroughPoints(
  start: RingVertex,
  middle: RingVertex,
  end: RingVertex,
  segments = arcSegments,
): LatLon[] {
  const plane = planeOf([start, middle, end]);
  const [a, m, b] = [plane.project(start), plane.project(middle), plane.project(end)];
  const center = circumcenter(a, m, b);
  if (!center) return [start, middle, end].map(({ lat, lon }) => ({ lat, lon }));
  const radius = computeSideDistance(center, a);
  const angleOf = ({ e, n }: PlaneVertex) => Math.atan2(n - center.n, e - center.e);
  const first = angleOf(a);
  const turnTo = (point: PlaneVertex) => (angleOf(point) - first + 2 * fullTurn) % fullTurn;
  const isCounterclockwise = turnTo(m) <= turnTo(b);
  const sweep = isCounterclockwise ? turnTo(b) : turnTo(b) - fullTurn;
  return Array.from({ length: segments + 1 }, (_, k) => {
    const angle = first + (sweep * k) / segments;
    return plane.locate({ e: center.e + radius * Math.cos(angle), n: center.n + radius * Math.sin(angle) });
  });
}

/** From due east counter-clockwise; the last of the `segments` + 1 points is the first again. */
export function circleRing(center: RingVertex, radiusM: number, segments = 48): LatLon[] {
  const plane = planeOf([center]);
  const { e, n } = plane.project(center);
  const ring = Array.from({ length: segments }, (_, k) => {
    const angle = (fullTurn * k) / segments;
    return plane.locate({ e: e + radiusM * Math.cos(angle), n: n + radiusM * Math.sin(angle) });
  });
  return [...ring, ...ring.slice(0, 1)];
}

/**
 * The sine of the angle, a fifth of a second, below which two lines are parallel: they would cross beyond the earth.
 */
const parallelSine = 1e-6;

/** Where the lines cross that run on through both segments; none when they are parallel. */
export function lineIntersection(
  a1: RingVertex,
  a2: RingVertex,
  b1: RingVertex,
  b2: RingVertex,
): RingVertex | undefined {
  const plane = planeOf([a1, a2, b1, b2]);
  const [startA, startB] = [plane.project(a1), plane.project(b1)];
  const alongA = wayBetween(startA, plane.project(a2));
  const alongB = wayBetween(startB, plane.project(b2));
  const cross = crossProduct(alongA, alongB);
  const lengths = Math.hypot(alongA.e, alongA.n) * Math.hypot(alongB.e, alongB.n);
  if (Math.abs(cross) <= parallelSine * lengths) return undefined;
  const share = crossProduct(wayBetween(startA, startB), alongB) / cross;
  return plane.locate({ e: startA.e + share * alongA.e, n: startA.n + share * alongA.n });
}

export type DrawKind = 'point' | 'text' | 'polygon' | 'polyline';

interface DrawPoints {
  pts: readonly LatLon[];
  kind: DrawKind;
}

const drawPointsOf = new WeakMap<CadEntity, DrawPoints>();

/** The points that stand for an entity wherever it is drawn, picked or selected. */
export function entityDrawPoints(entity: CadEntity): DrawPoints {
  let drawn = drawPointsOf.get(entity);
  if (!drawn) {
    drawn = computeDrawPoints(entity);
    drawPointsOf.set(entity, drawn);
  }
  return drawn;
}

function computeDrawPoints({ type, vertices, radiusM = 1 }: CadEntity): DrawPoints {
  const [first, second, third] = vertices;
  if (type === 'point' || type === 'text') return { pts: vertices.slice(0, 1), kind: type };
  if (type === 'circle' && first) return { pts: circleRing(first, radiusM), kind: 'polygon' };
  if (type === 'arc' && third) return { pts: arcThroughPoints(first!, second!, third), kind: 'polyline' };
  return { pts: vertices, kind: type === 'polygon' ? 'polygon' : 'polyline' };
}
