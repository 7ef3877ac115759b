import { computeHaversineDistance } from '../../core/geometry/greatCircle';
import { type TrackChange, type TrackPoint, trackRecordThresholds } from './track';

/** The recorded points with what is read at every draw, so that one more point costs the same on a long day. */
export interface TrackLine {
  points: readonly TrackPoint[];
  lengthM: number;
  /** On the way, without the night between two days. */
  walkedMs: number;
  /**
   * The line in short pieces; one that goes on from the last begins with its end point. Only the newest changes
   * while a recording runs.
   */
  pieces: readonly (readonly TrackPoint[])[];
}

export const emptyTrackLine: TrackLine = { points: [], lengthM: 0, walkedMs: 0, pieces: [] };

/** A new point paints the ground under its whole piece anew, so a piece is short. */
const pointsPerPiece = 256;

export function buildTrackLine(points: readonly TrackPoint[]): TrackLine {
  const pieces: TrackPoint[][] = [];
  let lengthM = 0;
  let walkedMs = 0;
  points.forEach((point, index) => {
    lengthM += computeStepM(points[index - 1], point);
    walkedMs += findWalkedMs(points[index - 1], point);
    const piece = nextPiece(pieces.at(-1), point);
    if (piece) pieces.push(piece);
    else pieces.at(-1)!.push(point);
  });
  return { points, lengthM, walkedMs, pieces };
}

export function changeTrackLine(line: TrackLine, { keptCount, point }: TrackChange): TrackLine {
  let kept = line;
  while (kept.points.length > keptCount) kept = dropLastPoint(kept);
  return point ? extendTrackLine(kept, point) : kept;
}

export function extendTrackLine(
  { points, lengthM, walkedMs, pieces }: TrackLine,
  point: TrackPoint,
): TrackLine {
  const previous = points.at(-1);
  const last = pieces.at(-1);
  const piece = nextPiece(last, point);
  return {
    points: [...points, point],
    lengthM: lengthM + computeStepM(previous, point),
    walkedMs: walkedMs + findWalkedMs(previous, point),
    pieces: piece ? [...pieces, piece] : [...pieces.slice(0, -1), [...(last ?? []), point]],
  };
}

function dropLastPoint({ points, lengthM, walkedMs, pieces }: TrackLine): TrackLine {
  const [previous, dropped] = [points.at(-2), points.at(-1)!];
  const last = pieces.at(-1)!;
  // A piece that goes on from the one before begins with that one's end, and is over when only that is left.
  const isOver = last.length === 1 || (last.length === 2 && pieces.at(-2)?.at(-1) === last[0]);
  return {
    points: points.slice(0, -1),
    lengthM: lengthM - computeStepM(previous, dropped),
    walkedMs: walkedMs - findWalkedMs(previous, dropped),
    pieces: isOver ? pieces.slice(0, -1) : [...pieces.slice(0, -1), last.slice(0, -1)],
  };
}

/** The piece that the point begins, or undefined when it belongs to the last one. */
function nextPiece(last: readonly TrackPoint[] | undefined, point: TrackPoint): TrackPoint[] | undefined {
  const previous = last?.at(-1);
  if (!last || !previous || startsSegment(previous, point)) return [point];
  return last.length < pointsPerPiece ? undefined : [previous, point];
}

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
