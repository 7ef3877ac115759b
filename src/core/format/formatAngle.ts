import { missingMark } from './formatText';
import { splitDms } from './splitDms';

function formatDms(degrees: number, decimals: number): string {
  const { d, m, s } = splitDms(degrees, decimals);
  return `${d}°${String(m).padStart(2, '0')}'${s}"`;
}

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
