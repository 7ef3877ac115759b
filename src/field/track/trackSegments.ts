import { computeHaversineDistance } from '../../core/geometry/greatCircle';
import { trackRecordThresholds } from './recordRule';
import type { TrackPoint } from './track';

/** What was walked while the receiver was silent for longer is missing. */
const longestSilenceMs = 25_000;
/** Whoever stood longer without a position was not on his way. */
const longestRestMs = 10 * 60_000;
/** A position that is farther away, and farther than any surveyor drives meanwhile, is the receiver's error. */
export const jumpM = 80;
const jumpSpeedMps = 45;

/** The pieces of the way: a new one begins where the receiver was silent or jumped. */
export function splitTrackSegments(points: readonly TrackPoint[]): TrackPoint[][] {
  const segments: TrackPoint[][] = [];
  points.forEach((point, index) => {
    if (startsSegment(points[index - 1], point)) segments.push([point]);
    else segments.at(-1)!.push(point);
  });
  return segments;
}

export function startsSegment(previous: TrackPoint | undefined, point: TrackPoint): boolean {
  if (!previous || isJump(previous, point)) return true;
  if (!(findSilenceMs(previous, point) > longestSilenceMs)) return false;
  if (point.silentMs !== undefined && point.silentMs > longestRestMs) return true;
  // Who hardly moved meanwhile missed nothing.
  const noiseM = Math.max(previous.accuracy ?? 0, point.accuracy ?? 0);
  return (
    computeHaversineDistance(previous, point) > Math.max(trackRecordThresholds.alwaysRecordStepM, noiseM)
  );
}

/** Only the recorder knows whether it heard anything while no point was worth keeping. */
function findSilenceMs(previous: TrackPoint, point: TrackPoint): number {
  return point.silentMs ?? point.t - previous.t;
}

/** How long the surveyor was on the way from one point to the next, without the time that he stood there. */
export function timeOnTheWayMs(from: TrackPoint, to: TrackPoint): number {
  return Math.min(to.t - from.t, findSilenceMs(from, to));
}

export function isJump(from: TrackPoint, to: TrackPoint): boolean {
  const movedM = computeHaversineDistance(from, to);
  return movedM > leastJumpM(from, to) && movedM > (jumpSpeedMps * timeOnTheWayMs(from, to)) / 1000;
}

/** The shortest distance that can be a jump. Less may be the noise of both positions. */
export function leastJumpM(from: TrackPoint, to: TrackPoint): number {
  return Math.max(jumpM, (from.accuracy ?? 0) + (to.accuracy ?? 0));
}

/** Segments that can be drawn or exported as a line; a single position beside them was never walked to. */
export function listTrackLines(points: readonly TrackPoint[]): TrackPoint[][] {
  return splitTrackSegments(points).filter((segment) => segment.length > 1);
}

/** Metres of the lines, as they are drawn and exported. */
export function computeTrackLengthM(points: readonly TrackPoint[]): number {
  let lengthM = 0;
  let previous: TrackPoint | undefined;
  for (const point of points) {
    lengthM += computeStepM(previous, point);
    previous = point;
  }
  return lengthM;
}

export function computeStepM(previous: TrackPoint | undefined, point: TrackPoint): number {
  return !previous || startsSegment(previous, point) ? 0 : computeHaversineDistance(previous, point);
}

/** What the point adds to the time on the way, which a night between two days doesn't. */
export function findWalkedMs(previous: TrackPoint | undefined, point: TrackPoint): number {
  if (!previous || startsSegment(previous, point)) return 0;
  return findSilenceMs(previous, point) > longestRestMs ? 0 : point.t - previous.t;
}
