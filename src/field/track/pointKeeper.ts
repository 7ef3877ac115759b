import { computeBearing, computeHaversineDistance } from '../../core/geometry/greatCircle';
import type { LatLon } from '../../core/records';
import { type TrackChange, type TrackPoint, trackRecordThresholds } from './track';
import { leastJumpM, startsSegment, timeOnTheWayMs } from './trackLine';

/**
 * Is told of every position and answers how the track changes, or nothing. The last position may be told again as the
 * end of the walk, which is kept even after less than a whole step.
 */
type PointKeeper = (
  points: readonly TrackPoint[],
  position: TrackPoint,
  isEnd?: boolean,
) => TrackChange | undefined;

/** Decides which positions of a recording become points of its track, also of those that the phone's recorder heard. */
export function createPointKeeper(): PointKeeper {
  /** How long no position came at most since the track's last point, and when the last one came. */
  let heard: { since: TrackPoint; atMs: number; silentMs: number } | undefined;
  /** Where the surveyor has been standing since. */
  let rest: TrackPoint | undefined;
  /** When the newest line began. */
  let begunMs = Number.NEGATIVE_INFINITY;
  return (points, position, isEnd = false) => {
    if (isVague(position)) return undefined;
    if (!rest || position.t < rest.t || computeHaversineDistance(rest, position) > restM) rest = position;
    const last = points.at(-1);
    if (!last) {
      begunMs = position.t;
      return { keptCount: 0, point: position };
    }
    const before = heard?.since === last ? heard : { atMs: last.t, silentMs: 0 };
    const longestMs = Math.max(before.silentMs, position.t - before.atMs);
    heard = { since: last, atMs: position.t, silentMs: longestMs };
    const next = { ...position, silentMs: longestMs };
    if (startsSegment(last, next)) begunMs = next.t;
    const isStanding = next.t - rest.t >= restMs;
    const doubtful = findDoubtfulBeginning(points, next, isStanding, next.t - begunMs <= beginningMs);
    if (doubtful !== undefined) {
      return { keptCount: doubtful, point: { ...next, silentMs: points[doubtful]!.silentMs } };
    }
    const secondLast = points.at(-2);
    if (!secondLast || !isStray(secondLast, last, next)) return follow(points, next, isEnd);
    // While the receiver was mistaken nobody knows where the surveyor went.
    const silentMs = (last.silentMs ?? 0) + next.t - last.t;
    const keptCount = points.length - 1;
    return follow(points.slice(0, keptCount), { ...next, silentMs }) ?? { keptCount };
  };
}

const isVague = ({ accuracy }: TrackPoint) =>
  accuracy != null && accuracy > trackRecordThresholds.maximumAccuracyM;

function follow(points: readonly TrackPoint[], next: TrackPoint, isEnd = false): TrackChange | undefined {
  const last = points.at(-1)!;
  if (startsSegment(last, next)) return { keptCount: points.length, point: next };
  const before = points.at(-2);
  const isBeginning = startsSegment(before, last);
  if (!isBeginning && isCorrection(last, next)) {
    return { keptCount: points.length - 1, point: { ...next, silentMs: last.silentMs } };
  }
  const bearing = before && !isBeginning ? computeBearing(before, last) : null;
  const isKept = isEnd
    ? computeHaversineDistance(last, next) >= findLeastStepM(next.accuracy)
    : shouldRecordTrackPoint(last, next, bearing, next.accuracy ?? null).record;
  return isKept ? { keptCount: points.length, point: next } : undefined;
}

/** Who moved less than this for so long stands still: a receiver that has settled wanders more slowly. */
const restM = 5;
const restMs = 8000;
/** Whoever walks off at once loses no more of the way than this. */
const beginningMs = 20_000;
/** A first point that is this exact is right also for somebody who walks on. */
const settledAccuracyM = 8;

/**
 * From which point on the newest line is to begin anew, at the next position. A receiver that warms up moves about while
 * the surveyor waits at the first corner: as long as he may have stood here at each point so far, a better position takes
 * their place. Later than at the very beginning it does so only while he stands, or else his first steps were lost.
 */
function findDoubtfulBeginning(
  points: readonly TrackPoint[],
  next: TrackPoint,
  isStanding: boolean,
  isBeginning: boolean,
): number | undefined {
  for (let index = points.length - 1; index >= 0; index -= 1) {
    const point = points[index]!;
    const accuracyM = point.accuracy ?? 0;
    if (next.accuracy == null || next.accuracy >= accuracyM) return undefined;
    if (!isStanding && !(isBeginning && accuracyM > settledAccuracyM)) return undefined;
    // One position in three lies outside its own accuracy, hardly any twice as far away.
    if (computeHaversineDistance(point, next) > 2 * accuracyM) return undefined;
    if (startsSegment(points[index - 1], point)) return index;
  }
  return undefined;
}

/** On the way a point that is this exact stays, however good the next one is. */
const goodAccuracyM = 10;

/** Whether the next position shows that the last point was inexact, and takes its place. */
function isCorrection(last: TrackPoint, next: TrackPoint): boolean {
  const accuracyM = last.accuracy ?? 0;
  if (accuracyM <= goodAccuracyM || next.accuracy == null || next.accuracy > accuracyM / 2) return false;
  return computeHaversineDistance(last, next) <= accuracyM;
}

/** Faster than anybody turns round. */
const turningMps = 10;

/** Whether the last point lies far off a way that came straight back from it: there the receiver was mistaken. */
function isStray(before: TrackPoint, last: TrackPoint, next: TrackPoint): boolean {
  const outM = computeHaversineDistance(before, last);
  const backM = computeHaversineDistance(last, next);
  const leastM = Math.min(outM, backM);
  if (leastM <= leastJumpM(before, last) || computeHaversineDistance(before, next) > leastM / 2) return false;
  const isFast = (metres: number, ms: number) => metres > (turningMps * ms) / 1000;
  return isFast(outM, timeOnTheWayMs(before, last)) && isFast(backM, timeOnTheWayMs(last, next));
}

/**
 * The track with everything that the phone's recorder holds. It may hold more than the program heard, and reading it
 * twice adds nothing.
 */
export function mergeRecorded(
  known: readonly TrackPoint[],
  recorded: readonly TrackPoint[],
): readonly TrackPoint[] {
  const usable = recorded.filter((point) => !isVague(point));
  const knownIds = new Set(known.map(pointId));
  // A track of an earlier version, which kept all of them, stays as it is.
  if (usable.every((point) => knownIds.has(pointId(point)))) return known;
  const held = new Set(recorded.map(pointId));
  const own = new Set(known.filter((point) => !held.has(pointId(point))));
  const points: TrackPoint[] = [];
  const keep = createPointKeeper();
  for (const point of [...own, ...usable].sort((a, b) => a.t - b.t)) {
    const change = own.has(point) ? { keptCount: points.length, point } : keep(points, point);
    if (!change) continue;
    points.length = change.keptCount;
    if (change.point) points.push(change.point);
  }
  return points;
}

/** Number and time: the phone's numbering begins anew after each clearing. */
export function pointId({ seq, t, lat, lon }: TrackPoint): string {
  return seq === undefined ? `${t}:${lat.toFixed(7)}:${lon.toFixed(7)}` : `seq:${seq}:${t}`;
}

/** The shortest step that counts. Less may be noise while the surveyor stands still. */
export function findLeastStepM(accuracy: number | null | undefined): number {
  return Math.max(trackRecordThresholds.minimumStepM, 0.75 * (accuracy ?? 0));
}

interface RecordDecision {
  record: boolean;
  /** Direction of the walk from here on, for the next decision; null until there is one. */
  bearing: number | null;
}

/** Keeps a walked line clean: steps within the noise of the fix are left out, turns are caught early. */
export function shouldRecordTrackPoint(
  previous: LatLon | undefined,
  next: LatLon,
  lastBearing: number | null,
  accuracy: number | null,
): RecordDecision {
  const { regularStepM, turnDeg, maximumAccuracyM } = trackRecordThresholds;
  if (!previous) return { record: true, bearing: null };
  const stepM = computeHaversineDistance(previous, next);
  const isVague = accuracy !== null && accuracy > maximumAccuracyM;
  if (isVague || stepM < findLeastStepM(accuracy)) return { record: false, bearing: lastBearing };
  const bearing = computeBearing(previous, next);
  const isTurn = lastBearing !== null && angleBetween(lastBearing, bearing) >= turnDeg;
  return { record: isTurn || stepM >= regularStepM, bearing };
}

/** The smaller angle between two directions in degrees. */
function angleBetween(a: number, b: number): number {
  const turn = Math.abs(a - b);
  return Math.min(turn, 360 - turn);
}
