import { computeBearing, computeHaversineDistance } from '../../core/geometry/greatCircle';
import type { LatLon } from '../../core/records';

/** When a recording keeps a position. */
export const trackRecordThresholds = {
  /** The usual distance from one point to the next, on a straight way. */
  regularStepM: 12,
  /** At a turn points stand closer, but never closer than this. */
  minimumStepM: 3,
  /** What counts as a turn. */
  turnDeg: 18,
  /** Who moved less than this while the receiver was silent missed nothing of the way. */
  alwaysRecordStepM: 30,
  /** A position less exact than this is left out. */
  maximumAccuracyM: 100,
} as const;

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
