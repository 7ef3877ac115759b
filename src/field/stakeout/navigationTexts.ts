/*
 * Turns bearings, coordinates and distances into short display texts. Each bearing goes through
 * normalizeDegrees before it is rounded, so negative angles and full turns are accepted, and each
 * formatter must then cope with a result rounded up to its limit.
 */
import { formatDecimal } from '../../core/format/format';
import { splitDms } from '../../core/format/formatAngle';
import { missingMark } from '../../core/format/formatText';
import { valueAround } from '../../core/geometry/ring';
import { normalizeDegrees } from '../../core/numbers';
import type { LatLon } from '../../core/records';

/**
 * Clockwise from north in steps of 45°: the index computed below depends on this order.
 */
const compassPoints = ['N', 'NE', 'L', 'SE', 'S', 'SO', 'O', 'NO'];

export function compassPointLabel(degrees: number): string {
  // 337.5° gives 7.5, which rounds to 8, one past the list; valueAround brings it back to N.
  return valueAround(compassPoints, Math.round(normalizeDegrees(degrees) / 45));
}

/** Just west of north reads 360°. */
export function formatWholeBearing(degrees: number): string {
  return `${Math.round(normalizeDegrees(degrees))}°`;
}

export function formatBearingDms(degrees: number): string {
  const { d, m, s } = splitDms(normalizeDegrees(degrees), 0);
  // 359.99999° rounds up to a d of 360, which the remainder turns into 0.
  return `${d % 360}° ${String(m).padStart(2, '0')}' ${s}"`;
}

/** With a point as decimal mark, to be pasted into other programs. */
export function formatLatLonText({ lat, lon }: LatLon): string {
  return `${lat.toFixed(6)}, ${lon.toFixed(6)}`;
}

export function formatNavDistance(metres: number | null | undefined): { value: string; unit: string } {
  if (metres == null || !Number.isFinite(metres)) return { value: missingMark, unit: '' };
  const isFar = metres >= 1000;
  // Unit and decimals follow the unrounded distance: 99.96 m keeps one decimal and reads 100,0 m,
  // and 999.96 m reads 1.000 m, not 1,00 km.
  const decimals = isFar ? 2 : metres >= 100 ? 0 : 1;
  const value = (isFar ? metres / 1000 : metres).toLocaleString('pt-BR', {
    minimumFractionDigits: decimals,
    maximumFractionDigits: decimals,
  });
  return { value, unit: isFar ? 'km' : 'm' };
}

/** On the map itself, where room is short. */
export function formatLineDistance(metres: number): string {
  return metres >= 1000 ? `${formatDecimal(metres / 1000, 2)} km` : `${formatDecimal(metres, 0)} m`;
}
