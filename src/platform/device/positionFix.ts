import { computeBearing, computeHaversineDistance } from '../../core/geometry/greatCircle';
import type { LatLon } from '../../core/records';

export interface PositionFix {
  /** Degrees, as the device reports them. */
  coord: LatLon;
  /** Metres; null when the source gives none. */
  accuracy: number | null;
  /** Milliseconds since the epoch. */
  timestamp: number;
  /** By how much the phone's clock is ahead of the one that `timestamp` was read from. */
  clockErrorMs?: number;
  /** The following come from the phone's track recorder only. */
  altitude?: number | null;
  speed?: number | null;
  bearing?: number | null;
  provider?: string;
  satellites?: number | null;
  seq?: number;
}

export interface GpsFixQuality {
  level: 'bad' | 'approximate' | 'moderate' | 'field' | 'high';
  /** Good enough to record or capture. */
  usable: boolean;
  /** Good enough to show as the current position. */
  showable: boolean;
  stale: boolean;
  label: string;
}

const maxFixAgeMs = 30_000;
/** Metres by which a position of each level may be wrong. */
const largestErrorsM = { high: 10, field: 20, moderate: 100, approximate: 1000 };

/** How far a fix can be trusted, with the text of the GPS status. */
export function classifyGpsFix(
  { accuracy, timestamp, clockErrorMs = 0 }: PositionFix,
  now = Date.now(),
): GpsFixQuality {
  const bad = { level: 'bad', usable: false, showable: false, stale: false } as const;
  if (Number.isFinite(timestamp) && now - clockErrorMs - timestamp > maxFixAgeMs) {
    return { ...bad, stale: true, label: 'Aguardando GPS atual…' };
  }
  // Below zero the phone says that the position is none.
  if (accuracy === null || !(accuracy >= 0 && accuracy <= largestErrorsM.approximate)) {
    return { ...bad, label: 'Sinal GPS fraco. Vá para área aberta.' };
  }
  if (accuracy > largestErrorsM.moderate) {
    const label = 'Localização aproximada — aguardando GPS melhor.';
    return { ...bad, level: 'approximate', showable: true, label };
  }
  const good = { usable: true, showable: true, stale: false };
  const error = formatAccuracy(accuracy);
  if (accuracy > largestErrorsM.field) return { ...good, level: 'moderate', label: `GPS ${error}` };
  if (accuracy > largestErrorsM.high) return { ...good, level: 'field', label: `GPS confiável ${error}` };
  return { ...good, level: 'high', label: `GPS alta precisão ${error}` };
}

/** By how much a position may be wrong: "± 5 m", with a receiver of centimetres "± 2 cm". */
export function formatAccuracy(metres: number): string {
  const centimetres = findCentimetres(metres);
  return centimetres === undefined ? `± ${Math.round(metres)} m` : `± ${centimetres} cm`;
}

/** The accuracy of a receiver of centimetres in whole ones, rounded up: 0 would say that the position is exact. */
export function findCentimetres(metres: number): number | undefined {
  // 0.07 m is a little more than 7 cm in binary.
  return metres > 0 && metres < 0.5 ? Math.ceil(metres * 100 - 1e-6) : undefined;
}

/** Jitter moves a position by less. */
const clearMoveM = 100;

interface FixProgress {
  /** No usable fix came before this one. */
  firstUsable: boolean;
  distanceFromPrevM: number | null;
  accuracy: number | null;
  bestAccuracy: number;
}

/** Whether a map should follow the fix: jitter alone must not move it. */
export function isBetterFix({
  firstUsable,
  distanceFromPrevM,
  accuracy,
  bestAccuracy,
}: FixProgress): boolean {
  return (
    firstUsable ||
    (accuracy !== null && accuracy <= bestAccuracy / 2) ||
    (distanceFromPrevM !== null && distanceFromPrevM > clearMoveM)
  );
}

const leastArrivalRadiusM = 4;
/** Metres. With a less exact position nobody can tell whether the target is reached. */
const arrivalAccuracyM = 10;

export interface NavigationMetrics {
  distanceM: number;
  bearingDeg: number;
  /** Within what an exact receiver can tell. */
  hasArrived: boolean;
  /** The target may be here, or as far away as the position is vague. */
  isTooVague: boolean;
}

/** The way from a position to a target, and whether such a position can tell that it is reached. */
export function measureNavigation(
  position: LatLon,
  target: LatLon,
  accuracyM?: number | null,
): NavigationMetrics {
  const distanceM = computeHaversineDistance(position, target);
  const isNear = distanceM <= Math.max(accuracyM ?? 0, leastArrivalRadiusM);
  const isExact = accuracyM != null && accuracyM <= arrivalAccuracyM;
  return {
    distanceM,
    bearingDeg: computeBearing(position, target),
    hasArrived: isNear && isExact,
    isTooVague: isNear && !isExact,
  };
}
