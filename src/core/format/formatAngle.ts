import { missingMark } from './formatText';

export const splitAzimuthDms = (azimuthDeg: number) => splitDms(azimuthDeg, 4);

/** The azimuth of a side, in every document. */
export function formatAzimuthDms(azimuthDeg: number): string {
  const { d, m, s } = splitAzimuthDms(azimuthDeg);
  return `${String(d).padStart(3, '0')}°${String(m).padStart(2, '0')}'${s}"`;
}

export function formatMemorialDms(degrees: number): string {
  return formatDms(degrees, 2);
}

/** With the side of the equator or of Greenwich in place of a sign. */
const formatSided = (degrees: number, decimals: number, above: 'N' | 'E', below: 'S' | 'W') =>
  formatDms(Math.abs(degrees), decimals) + (degrees < 0 ? below : above);

export function formatLatitudeDms(latitude: number): string {
  return formatSided(latitude, 2, 'N', 'S');
}

export function formatLongitudeDms(longitude: number): string {
  return formatSided(longitude, 2, 'E', 'W');
}

export function formatDmsPrecise(degrees: number): string {
  return formatDms(degrees, 3);
}

export function formatLatitudeDmsPrecise(latitude: number | null | undefined): string {
  return latitude == null ? missingMark : formatSided(latitude, 3, 'N', 'S');
}

export function formatLongitudeDmsPrecise(longitude: number | null | undefined): string {
  return longitude == null ? missingMark : formatSided(longitude, 3, 'E', 'W');
}

export function formatSheetDms(degrees: number): string {
  return (degrees < 0 ? '-' : '') + formatDms(Math.abs(degrees), 1);
}

export function formatConvergence(degrees: number): string {
  return (degrees < 0 ? '-' : '+') + formatDms(Math.abs(degrees), 1);
}

export function formatDmsCompact(degrees: number): string {
  return formatDms(degrees, 0);
}

export const formatCadDms = formatDmsCompact;

function formatDms(degrees: number, decimals: number): string {
  const { d, m, s } = splitDms(degrees, decimals);
  return `${d}°${String(m).padStart(2, '0')}'${s}"`;
}

interface AngleParts {
  d: number;
  m: number;
  /** With two digits before the decimals. */
  s: string;
}

/** An angle from 0 on. Seconds that would print as 60 carry on into the minutes, and 60 minutes into the degrees. */
export function splitDms(degrees: number, decimals: number): AngleParts {
  const wholeDegrees = Math.floor(degrees);
  const exactMinutes = (degrees - wholeDegrees) * 60;
  const wholeMinutes = Math.floor(exactMinutes);
  const exactSeconds = (exactMinutes - wholeMinutes) * 60;
  const carries = exactSeconds >= 60 - 0.5 * 10 ** -decimals;
  const minutes = carries ? wholeMinutes + 1 : wholeMinutes;
  return {
    d: minutes === 60 ? wholeDegrees + 1 : wholeDegrees,
    m: minutes % 60,
    s: (carries ? 0 : exactSeconds).toFixed(decimals).padStart(decimals > 0 ? decimals + 3 : 2, '0'),
  };
}

/**
 * An angle from 0 on in degrees; NaN where its minutes or seconds are more than 60. 60 itself is the next unit:
 * programs that round the seconds by themselves write 14'60,000" for 14'59,9996".
 */
export function joinDms(degrees: number, minutes = 0, seconds = 0): number {
  const areSixtieths = [minutes, seconds].every((part) => part >= 0 && part <= 60);
  const isWithinDegree = minutes * 60 + seconds <= 3600;
  return areSixtieths && isWithinDegree ? degrees + minutes / 60 + seconds / 3600 : Number.NaN;
}
