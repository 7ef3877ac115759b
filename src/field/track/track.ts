import { isRecord } from '../../core/checks';
import { isFiniteNumber } from '../../core/numbers';
import type { LatLon } from '../../core/records';
import type { PositionFix } from '../../platform/device/positionFix';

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

export const defaultTrackName = 'Trilha Velunor';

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
  if (!isRecord(value) || !hasPlaceAndTime(value)) return null;
  const { lat, lon, t, provider } = value;
  const point: TrackPoint = { lat, lon, t };
  for (const name of optionalNumbers) {
    const number = value[name];
    if (isFiniteNumber(number)) point[name] = number;
  }
  if (typeof provider === 'string' && provider.trim()) point.provider = provider;
  return point;
}

/** Whether a stored or handed over value says where it was and when. */
export function hasPlaceAndTime<Stored extends object>(
  value: Stored & { lat?: unknown; lon?: unknown; t?: unknown },
): value is Stored & LatLon & { t: number } {
  return isFiniteNumber(value.lat) && isFiniteNumber(value.lon) && isFiniteNumber(value.t);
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

/** For exported files, which write a point as decimal mark. */
export function formatTrackLength(metres: number): string {
  return metres >= 1000 ? `${(metres / 1000).toFixed(2)} km` : `${metres.toFixed(0)} m`;
}

/** Minutes are not capped: a long walk shows 75:03. */
export function formatElapsed(ms: number): string {
  const seconds = Math.floor(ms / 1000);
  return `${String(Math.floor(seconds / 60)).padStart(2, '0')}:${String(seconds % 60).padStart(2, '0')}`;
}

/** The day of the last point or photo. */
export function formatTrackDate(taken: readonly { t: number }[]): string {
  return new Date(taken.at(-1)?.t ?? Date.now()).toLocaleDateString('pt-BR');
}

export function formatLocalTime(t: number): string {
  return new Date(t).toLocaleString('pt-BR');
}

const shortTrackMessage = 'Trilha muito curta para exportar (mín. 2 pontos).';

export function requireTwoPoints(points: readonly unknown[]): void {
  if (points.length < 2) throw new Error(shortTrackMessage);
}

/** What a heard position changes at the end of a track. */
export interface TrackChange {
  /** So many of its points stay. */
  keptCount: number;
  /** Comes after them. */
  point?: TrackPoint;
}
