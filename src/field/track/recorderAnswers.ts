/*
 * Turns the loosely typed points and state of the phone's recorder into the program's own types. A
 * point without place or time is refused, while lesser fields that are no finite numbers become
 * null or are left out.
 */
import { isFiniteNumber } from '../../core/isFiniteNumber';
import { isRecord } from '../../core/isRecord';
import type { PositionFix } from '../../platform/positionFix';
import type { NativeTrackPoint, TrackProfile } from '../../platform/trackRecorder';

/** What the phone's recorder says about its recording, as far as anybody asks. */
export interface NativeTrackState {
  paused: boolean;
  profile: TrackProfile;
  /** Without the pauses. */
  elapsedMs?: number;
  lastStoredAt?: number;
  /** Metres. */
  lastAccuracy?: number;
  lastSatellites?: number;
}

/**
 * Sorts a copy, so the caller's array keeps its order. Points without a number count as 0.
 */
export function sortBySeq(points: readonly NativeTrackPoint[]): NativeTrackPoint[] {
  return [...points].sort((a, b) => (a.seq ?? 0) - (b.seq ?? 0));
}

export function finiteOrNull(value: unknown): number | null {
  return isFiniteNumber(value) ? value : null;
}

/**
 * seq is left out when it is missing, not set to null, so whoever reads the fix can test for its
 * presence.
 */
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
 * A further number in the state has to be named here too, or it is never copied.
 */
const stateNumbers = ['elapsedMs', 'lastStoredAt', 'lastAccuracy', 'lastSatellites'] as const;

export function normalizeNativeTrackState(value: unknown): NativeTrackState | undefined {
  if (!isRecord(value)) return undefined;
  const state: NativeTrackState = {
    paused: value.paused === true,
    profile: normalizeTrackProfile(value.profile),
  };
  for (const name of stateNumbers) {
    const number = value[name];
    if (isFiniteNumber(number)) state[name] = number;
  }
  return state;
}

/**
 * A missing or unknown profile becomes 'field'.
 */
function normalizeTrackProfile(value: unknown): TrackProfile {
  return value === 'precise' || value === 'economy' ? value : 'field';
}
