import { computeSideDistance, crossProduct, type PlaneVertex, wayBetween } from '../geometry/ringGeometry';
import type { LatLon } from '../records';
import type { RingVertex } from '../survey/ringVertex';
import { planeOf } from './drawingGeometry';
import { offsetCorners } from './offsetCorners';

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

/** The parallel to the left of the vertex order, or at a negative distance to its right. */
export function offsetPolyline(
  vertices: readonly RingVertex[],
  distanceM: number,
  isClosed: boolean,
): RingVertex[] {
  if (vertices.length < 2) return vertices.map(({ lat, lon }) => ({ lat, lon }));
  const plane = planeOf(vertices);
  const { corners, cornerOfPoint } = joinRepeats(vertices.map(plane.project), isClosed);
  const moved = offsetCorners(corners, distanceM, isClosed).map(plane.locate);
  return cornerOfPoint.map((corner) => ({ ...moved[corner]! }));
}

/** Vertices on the same place are one corner: a side without length has no direction. */
function joinRepeats(points: readonly PlaneVertex[], isClosed: boolean) {
  const corners: PlaneVertex[] = [];
  const cornerOfPoint = points.map((point) => {
    const last = corners.at(-1);
    if (!last || computeSideDistance(last, point) > 0) corners.push(point);
    return corners.length - 1;
  });
  const endsAtFirst = corners.length > 1 && computeSideDistance(corners[0]!, corners.at(-1)!) === 0;
  if (!isClosed || !endsAtFirst) return { corners, cornerOfPoint };
  corners.pop();
  return { corners, cornerOfPoint: cornerOfPoint.map((corner) => corner % corners.length) };
}
