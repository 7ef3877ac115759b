import { computeHaversineDistance } from '../../core/geometry/greatCircle';
import { type PlanePoint, signedRingArea, valueAround } from '../../core/geometry/ring';
import { projectRing } from '../../core/geometry/ringMeasures';
import { distanceBetween, squaredDistanceToSegment } from '../../core/geometry/segment';
import type { LatLon } from '../../core/records';
import type { RingVertex } from '../../core/survey/ringVertex';
import type { TrackMark, TrackPoint } from '../track/track';
import { isJump, jumpM } from '../track/trackLine';

export interface Walk {
  points: readonly TrackPoint[];
  marks: readonly TrackMark[];
}

export const noWalk: Walk = { points: [], marks: [] };

interface WalkedArea {
  /** Fewer than three are no area. */
  corners: RingVertex[];
  /** Whether these are the marked corners. */
  isMarked: boolean;
  /** What was walked before at another property. */
  earlier: Walk;
}

const areaToleranceM = 5;

/** The corners of the walked area: the marks, else the simplified track. */
export function findWalkedArea(walk: Walk): WalkedArea {
  const { earlier, last } = splitAtDrive(walk);
  const marks = dropRepeatedMarks(last.marks);
  if (marks.length >= 3) {
    // Their names stand in the field book.
    const corners = marks.map(({ lat, lon, name }): RingVertex => ({ lat, lon, source: 'walked', name }));
    return { corners, isMarked: true, earlier };
  }
  const walked = closeWalk(simplifyTrack(dropJumps(last.points), areaToleranceM));
  const corners = walked.map(({ lat, lon }): RingVertex => ({ lat, lon, source: 'walked' }));
  return { corners, isMarked: false, earlier };
}

const otherPropertyM = 5000;
const shortestDriveMs = 5 * 60_000;

/**
 * A recording goes on from the last one, which may have been made at another property: that walk is no part of this
 * boundary.
 */
function splitAtDrive({ points, marks }: Walk): { earlier: Walk; last: Walk } {
  const start = points.findLastIndex((point, index) => {
    const previous = points[index - 1];
    return (
      previous !== undefined &&
      point.t - previous.t > shortestDriveMs &&
      computeHaversineDistance(previous, point) > otherPropertyM
    );
  });
  const first = points[start];
  if (!first) return { earlier: noWalk, last: { points, marks } };
  // A mark is made where a point was recorded or between two.
  const isEarlier = ({ t }: TrackMark) => t < first.t;
  return {
    earlier: { points: points.slice(0, start), marks: marks.filter(isEarlier) },
    last: { points: points.slice(start), marks: marks.filter((mark) => !isEarlier(mark)) },
  };
}

/** Where the receiver was mistaken for a moment, nobody walked. */
function dropJumps(points: readonly TrackPoint[]): readonly TrackPoint[] {
  const pieces: TrackPoint[][] = [];
  points.forEach((point, index) => {
    const previous = points[index - 1];
    if (!previous || isJump(previous, point)) pieces.push([point]);
    else pieces.at(-1)!.push(point);
  });
  const isAway = (piece: TrackPoint[], index: number) => {
    const [before, after] = [pieces[index - 1], pieces[index + 1]];
    // A lone position at either end was never walked to: the line of the track leaves it out, too.
    if (!before || !after) return piece.length === 1 && (before ?? after ?? []).length > 1;
    if (piece.length >= Math.min(before.length, after.length)) return false;
    return computeHaversineDistance(before.at(-1)!, after[0]!) < jumpM;
  };
  return pieces.filter((piece, index) => !isAway(piece, index)).flat();
}

/** Marked twice without a step between: the area has one corner there, and no side without length. */
function dropRepeatedMarks(marks: readonly TrackMark[]): readonly TrackMark[] {
  return marks.filter(({ lat, lon }, index) => {
    const before = valueAround(marks, index - 1);
    return marks.length === 1 || lat !== before.lat || lon !== before.lon;
  });
}

/** A corner that takes more of the land with it is none that was passed twice. */
const leastShareLeft = 0.75;

/**
 * Whoever walked round the land ends where the walk began, or some steps farther along its first side: there the area has
 * one corner, and no side that leads back.
 */
function closeWalk(corners: TrackPoint[]): TrackPoint[] {
  const places = projectRing(corners).map(({ e, n }) => ({ x: e, y: n }));
  const [first, second] = places;
  const [before, last] = places.slice(-2);
  if (!first || !second || !before || !last || corners.length <= 3) return corners;
  const reachM = Math.max(areaToleranceM, corners.at(-1)?.accuracy ?? 0);
  const isBeside = ({ x, y }: PlanePoint, from: PlanePoint, to: PlanePoint) =>
    squaredDistanceToSegment(x, y, from, to) <= reachM ** 2;
  const isBack = isBeside(first, before, last) && isBeside(last, first, second);
  if (!isBack) return corners;
  const wasAtStart = distanceBetween(before, first) <= areaToleranceM;
  const dropped = wasAtStart ? 2 : 1;
  // On land that is narrower than the position is exact the last corner lies beside the first side, too.
  const areaOf = (ring: readonly PlanePoint[]) => Math.abs(signedRingArea(ring));
  const isCorner = areaOf(places.slice(0, -dropped)) < leastShareLeft * areaOf(places);
  return isCorner ? corners : corners.slice(0, -dropped);
}

const metresPerDegree = 111_320;

/**
 * Leaves out the points that lie within the tolerance of the line through those kept (Douglas-Peucker): a stretch whose
 * farthest point is beyond it is parted there, and both halves are looked at again.
 */
export function simplifyTrack<Point extends LatLon>(points: readonly Point[], toleranceM = 5): Point[] {
  const [origin] = points;
  if (!origin || points.length <= 2) return [...points];
  const lonScale = metresPerDegree * Math.cos((origin.lat * Math.PI) / 180);
  const places = points.map(({ lat, lon }) => ({ x: lon * lonScale, y: lat * metresPerDegree }));
  const kept = new Set([0, points.length - 1]);
  const stretches: [first: number, last: number][] = [[0, points.length - 1]];
  for (let stretch = stretches.pop(); stretch; stretch = stretches.pop()) {
    const [first, last] = stretch;
    const farthest = findFarthest(places, first, last, toleranceM);
    if (farthest === undefined) continue;
    kept.add(farthest);
    stretches.push([first, farthest], [farthest, last]);
  }
  return points.filter((_, index) => kept.has(index));
}

/** The index of the point between both that lies farthest from their line; undefined when none exceeds the tolerance. */
function findFarthest(
  places: readonly PlanePoint[],
  first: number,
  last: number,
  toleranceM: number,
): number | undefined {
  const [from, to] = [places[first]!, places[last]!];
  const [dx, dy] = [to.x - from.x, to.y - from.y];
  const lineM = Math.hypot(dx, dy);
  let farthest: number | undefined;
  let farthestM = toleranceM;
  for (let index = first + 1; index < last; index += 1) {
    const { x, y } = places[index]!;
    const [px, py] = [x - from.x, y - from.y];
    // From the line without ends; from the point itself where both are one.
    const distanceM = lineM ? Math.abs(px * dy - py * dx) / lineM : Math.hypot(px, py);
    if (distanceM > farthestM) {
      farthest = index;
      farthestM = distanceM;
    }
  }
  return farthest;
}
