import { computeSideDistance, crossProduct, wayBetween } from '../geometry/ringGeometry';
import type { PlaneVertex } from '../records';
import type { RingVertex } from '../survey/ringVertex';
import { listSides, planeOf } from './drawingGeometry';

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

/** A corner of a parallel, which moves on as the parallel leaves its figure. */
interface Corner {
  /** Where its path begins, at distance 0. */
  start: PlaneVertex;
  /** How far it goes for each metre to the left. */
  pace: PlaneVertex;
  /** Of length 1, as far as there are sides. */
  incoming?: PlaneVertex;
  outgoing?: PlaneVertex;
  /** The vertices of the figure that have met in it. */
  vertices: number[];
}

const dotProduct = (one: PlaneVertex, other: PlaneVertex) => one.e * other.e + one.n * other.n;
const follow = (from: PlaneVertex, way: PlaneVertex, share: number): PlaneVertex => ({
  e: from.e + way.e * share,
  n: from.n + way.n * share,
});

/** Two unit normals sum up to less than this where the figure turns back sharply: there an outer corner is cut. */
const sharpestMiter = 0.4;
/** And to less than this where it runs back on itself: no parallel has a corner there. */
const fullReversal = 1e-6;

/** The corner's way for each metre, so that it keeps its distance from both sides. */
function computePace(incoming?: PlaneVertex, outgoing?: PlaneVertex, leastSum = 0): PlaneVertex {
  const sum = {
    e: -(incoming?.n ?? 0) - (outgoing?.n ?? 0),
    n: (incoming?.e ?? 0) + (outgoing?.e ?? 0),
  };
  const length = Math.hypot(sum.e, sum.n);
  if (length < fullReversal) return { e: 0, n: 0 };
  const stretch = incoming && outgoing ? 2 / Math.max(leastSum, length) ** 2 : 1;
  return { e: sum.e * stretch, n: sum.n * stretch };
}

/**
 * The corners of the parallel to the left, or at a negative distance to the right. Those of a side that is too short
 * for it meet in one place. No two neighbours may be equal.
 */
export function offsetCorners(
  places: readonly PlaneVertex[],
  distanceM: number,
  isClosed: boolean,
): PlaneVertex[] {
  const ways = listSides(places, isClosed).map(([from, to]): PlaneVertex => {
    const length = computeSideDistance(from, to);
    return { e: (to.e - from.e) / length, n: (to.n - from.n) / length };
  });
  const corners = places.map((start, i): Corner => {
    const [incoming, outgoing] = [isClosed ? ways.at(i - 1) : ways[i - 1], ways[i]];
    return { start, pace: computePace(incoming, outgoing), incoming, outgoing, vertices: [i] };
  });
  joinSwallowed(corners, distanceM, isClosed);

  const moved: PlaneVertex[] = [];
  for (const [i, corner] of corners.entries()) {
    const place = placeCorner(corners, i, distanceM);
    for (const vertex of corner.vertices) moved[vertex] = place;
  }
  return moved;
}

/** The length of the side between two corners of the parallel; negative when they have passed each other. */
const measureSide = (from: Corner, to: Corner, distanceM: number) =>
  dotProduct(from.outgoing!, wayBetween(from.start, to.start)) +
  dotProduct(from.outgoing!, wayBetween(from.pace, to.pace)) * distanceM;

/** Metres; corners that passed each other by less have only met. */
const roundingM = 1e-6;

/** Joins the corners of each side that vanishes on the way, the first to vanish first. */
function joinSwallowed(corners: Corner[], distanceM: number, isClosed: boolean): void {
  const findAt = (i: number) =>
    findVanishing(corners[i]!, corners[i + 1] ?? (isClosed ? corners[0] : undefined), distanceM);
  const sides = corners.map((_, i) => findAt(i));
  // Of three sides none vanishes alone.
  while (!isClosed || corners.length > 3) {
    let first = -1;
    let leastShare = 1;
    // Thousands of sides, as many times: a plain loop is several times faster here.
    for (let i = 0; i < sides.length; i++) {
      const side = sides[i];
      if (side && side.share < leastShare) [first, leastShare] = [i, side.share];
    }
    if (first < 0) return;
    corners[first] = sides[first]!.joined;
    const gone = (first + 1) % corners.length;
    corners.splice(gone, 1);
    sides.splice(gone, 1);
    // Only the sides beside the joined corner have changed.
    const joinedAt = gone === 0 ? first - 1 : first;
    for (const i of [joinedAt, (joinedAt || corners.length) - 1]) sides[i] = findAt(i);
  }
}

/** Where on the way, as a part of it, the side between two corners vanishes, and the corner that they become. */
function findVanishing(from: Corner, to: Corner | undefined, distanceM: number) {
  if (!to || !from.incoming || !to.outgoing) return undefined;
  const [before, after] = [measureSide(from, to, 0), measureSide(from, to, distanceM)];
  if (after > -roundingM || before < 0) return undefined;
  const share = before / (before - after);
  const joined = joinCorners(from, to, distanceM, share);
  return joined && { share, joined };
}

/** None where the sides beside the vanished one don't meet: the figure is too narrow there. */
function joinCorners(from: Corner, to: Corner, distanceM: number, share: number): Corner | undefined {
  const { incoming } = from;
  const { outgoing } = to;
  const pace = computePace(incoming, outgoing);
  const turn = crossProduct(incoming!, outgoing!) * Math.sign(distanceM);
  if (turn < -fullReversal || (pace.e === 0 && pace.n === 0)) return undefined;
  const metAtM = distanceM * share;
  const place = follow(from.start, from.pace, metAtM);
  return {
    start: follow(place, pace, -metAtM),
    pace,
    incoming,
    outgoing,
    vertices: [...from.vertices, ...to.vertices],
  };
}

function placeCorner(corners: readonly Corner[], i: number, distanceM: number): PlaneVertex {
  const corner = corners[i]!;
  const { start, pace, incoming, outgoing, vertices } = corner;
  if (!incoming || !outgoing || vertices.length > 1) return follow(start, pace, distanceM);
  const isInner = crossProduct(incoming, outgoing) * distanceM > 0;
  const [previous, next] = [corners.at(i - 1)!, corners[i + 1] ?? corners[0]!];
  // Where a side has no room, its sharp corner would lie far outside the figure.
  const hasRoom = measureSide(previous, corner, distanceM) >= 0 && measureSide(corner, next, distanceM) >= 0;
  return isInner && hasRoom
    ? follow(start, pace, distanceM)
    : follow(start, computePace(incoming, outgoing, sharpestMiter), distanceM);
}
