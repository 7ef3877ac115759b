/*
 * Turns what the phone's recorder reports into values the field code can use. The state is rebuilt
 * key by key from an unknown value, while points are sorted and converted by separate functions,
 * so neither relies on the other having run. A number that fails isFiniteNumber is left out of the
 * state and becomes null in a fix, except that a fix without latitude, longitude or time is
 * refused whole.
 */
import { isFiniteNumber } from '../core/isFiniteNumber';
import { isRecord } from '../core/isRecord';
import type { PositionFix } from '../platform/positionFix';
import type { NativeTrackPoint, TrackProfile } from '../platform/trackRecorder';

/** What the phone's recorder says about its recording. */
export interface NativeTrackState {
  running: boolean;
  paused: boolean;
  profile: TrackProfile;
  startedAt?: number;
  pausedAt?: number;
  totalPausedMs?: number;
  elapsedMs?: number;
  distanceM?: number;
  pointCount?: number;
  lastFixAt?: number;
  lastStoredAt?: number;
  lastAccuracy?: number;
  lastSpeed?: number;
  lastBearing?: number;
  lastSatellites?: number;
  lastProvider?: string;
  lastStatus?: string;
}

/**
 * Sorts a copy, so the caller's array keeps its order. A point without seq counts as 0: seq 2,
 * none, 1 comes out as none, 1, 2.
 */
export function sortBySeq(points: readonly NativeTrackPoint[]): NativeTrackPoint[] {
  return [...points].sort((a, b) => (a.seq ?? 0) - (b.seq ?? 0));
}

export function finiteOrNull(value: unknown): number | null {
  return isFiniteNumber(value) ? value : null;
}

export function normalizeNativeFix(point: NativeTrackPoint): PositionFix | null {
  const { lat, lon, t, accuracy, altitude, speed, bearing, satellites, provider, seq } = point;
  if (!isFiniteNumber(lat) || !isFiniteNumber(lon) || !isFiniteNumber(t)) return null;
  return {
    coord: { lat, lon },
    timestamp: t,
    accuracy: finiteOrNull(accuracy),
    altitude: finiteOrNull(altitude),
    speed: finiteOrNull(speed),
    bearing: finiteOrNull(bearing),
    satellites: finiteOrNull(satellites),
    provider,
    ...(isFiniteNumber(seq) && { seq }),
  };
}

/**
 * A numeric field added to the state has to be listed here too, or it's silently dropped.
 */
const stateNumbers = [
  'startedAt',
  'pausedAt',
  'totalPausedMs',
  'elapsedMs',
  'distanceM',
  'pointCount',
  'lastFixAt',
  'lastStoredAt',
  'lastAccuracy',
  'lastSpeed',
  'lastBearing',
  'lastSatellites',
] as const;

export function normalizeNativeTrackState(value: unknown): NativeTrackState | undefined {
  if (!isRecord(value)) return undefined;
  const state: NativeTrackState = {
    running: value.running === true,
    paused: value.paused === true,
    profile: normalizeTrackProfile(value.profile),
  };
  for (const name of stateNumbers) {
    const number = value[name];
    if (isFiniteNumber(number)) state[name] = number;
  }
  for (const name of ['lastProvider', 'lastStatus'] as const) {
    const text = value[name];
    if (typeof text === 'string') state[name] = text;
  }
  return state;
}

/**
 * An unknown or absent profile becomes 'field', so a state never lacks one.
 */
function normalizeTrackProfile(value: unknown): TrackProfile {
  return value === 'precise' || value === 'economy' ? value : 'field';
}
