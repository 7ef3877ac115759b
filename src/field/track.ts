import { computeBearing, computeHaversineDistance } from '../core/geometry/greatCircle';
import { isRecord } from '../core/isRecord';
import type { LatLon } from '../core/records';
import type { PositionFix } from '../platform/positionFix';

export interface TrackPoint extends LatLon {
  /** Milliseconds since the epoch. */
  t: number;
  /** Metres. */
  accuracy?: number | null;
  altitude?: number;
  /** Metres a second. */
  speed?: number;
  bearing?: number;
  satellites?: number;
  /** Number given by the phone's recorder, which begins anew after each clearing. */
  seq?: number;
  provider?: string;
  /** The longest time without any position since the point before. Tracks of earlier versions don't say. */
  silentMs?: number;
}

/** A corner of the boundary that the surveyor marked on the way. */
export interface TrackMark extends LatLon {
  t: number;
  name: string;
  accuracy: number | null;
}

export interface TrackPhoto extends LatLon {
  /** Also tells one photo from another. */
  t: number;
  note?: string;
  /** No receiver said where it was taken: it stands where it can be found on the map, and nowhere else. */
  isUnplaced?: boolean;
  /** The picture, while the device has not taken it. */
  dataUrl?: string;
}

export type TakenPhoto = TrackPhoto & { dataUrl: string };

export const defaultTrackName = 'Trilha Velunor';

/** When a recording keeps a position. */
export const trackRecordThresholds = {
  /** The usual distance from one point to the next, on a straight way. */
  regularStepM: 12,
  /** At a turn points stand closer, but never closer than this. */
  minimumStepM: 3,
  /** What counts as a turn. */
  turnDeg: 18,
  /** A step of this length is kept, however large the usual one. */
  alwaysRecordStepM: 30,
  /** A position less exact than this is left out. */
  maximumAccuracyM: 100,
} as const;

/** What was walked while the receiver was silent for longer is missing. */
const longestSilenceMs = 25_000;
/** Whoever stood longer without a position was not on his way. */
const longestRestMs = 10 * 60_000;
/** A position that is farther away, and farther than any surveyor drives meanwhile, is the receiver's error. */
export const jumpM = 80;
export const jumpSpeedMps = 45;

const optionalNumbers = [
  'accuracy',
  'altitude',
  'speed',
  'bearing',
  'satellites',
  'seq',
  'silentMs',
] as const;

/** A stored point with its sound fields only; null when it has no place or time. */
export function normalizeTrackPoint(value: unknown): TrackPoint | null {
  if (!isRecord(value)) return null;
  const { lat, lon, t, provider } = value;
  if (!isFiniteNumber(lat) || !isFiniteNumber(lon) || !isFiniteNumber(t)) return null;
  const point: TrackPoint = { lat, lon, t };
  for (const name of optionalNumbers) {
    const number = value[name];
    if (isFiniteNumber(number)) point[name] = number;
  }
  if (typeof provider === 'string' && provider.trim()) point.provider = provider;
  return point;
}

export function isFiniteNumber(value: unknown): value is number {
  return typeof value === 'number' && Number.isFinite(value);
}

interface RecordDecision {
  record: boolean;
  /** Direction of the walk from here on; null until there is one. */
  bearing: number | null;
}

/** The shortest step that counts. Less may be noise while the surveyor stands still. */
export function findLeastStepM(accuracy: number | null | undefined): number {
  return Math.max(trackRecordThresholds.minimumStepM, 0.75 * (accuracy ?? 0));
}

/** Keeps a walked line clean: steps within the noise of the fix are left out, turns are caught early. */
export function shouldRecordTrackPoint(
  previous: LatLon | undefined,
  next: LatLon,
  lastBearing: number | null,
  accuracy: number | null,
): RecordDecision {
  const { regularStepM, turnDeg, alwaysRecordStepM, maximumAccuracyM } = trackRecordThresholds;
  if (!previous) return { record: true, bearing: null };
  if (accuracy !== null && accuracy > maximumAccuracyM) return { record: false, bearing: lastBearing };
  const stepM = computeHaversineDistance(previous, next);
  const leastStepM = findLeastStepM(accuracy);
  if (stepM < leastStepM) return { record: false, bearing: lastBearing };
  const bearing = computeBearing(previous, next);
  if (stepM >= alwaysRecordStepM) return { record: true, bearing };
  if (lastBearing !== null) {
    const turn = Math.abs(bearing - lastBearing);
    if (Math.min(turn, 360 - turn) >= turnDeg) return { record: true, bearing };
  }
  return { record: stepM >= Math.max(regularStepM, leastStepM), bearing };
}

export function toTrackPoint(fix: PositionFix): TrackPoint {
  const { coord, timestamp, accuracy, altitude, speed, bearing, satellites, provider, seq } = fix;
  return {
    lat: coord.lat,
    lon: coord.lon,
    t: timestamp || Date.now(),
    accuracy,
    ...(altitude != null && { altitude }),
    ...(speed != null && { speed }),
    ...(bearing != null && { bearing }),
    ...(satellites != null && { satellites }),
    ...(provider !== undefined && { provider }),
    ...(seq !== undefined && { seq }),
  };
}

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
  // Who hardly moved meanwhile missed nothing: the recording leaves out such steps anyway.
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
