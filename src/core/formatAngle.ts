/*
 * Writes decimal degrees as degrees, minutes and seconds, with decimals that depend on the
 * document. splitDms does the rounding and carrying; the functions here add padding, a sign or a
 * hemisphere letter.
 */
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

/**
 * The absolute value goes in because splitDms rounds degrees down: -23.5 would split into -24 and
 * 30 minutes.
 */
export function formatLatitudeDms(latitude: number): string {
  return formatMemorialDms(Math.abs(latitude)) + (latitude < 0 ? 'S' : 'N');
}

export function formatLongitudeDms(longitude: number): string {
  return formatMemorialDms(Math.abs(longitude)) + (longitude < 0 ? 'W' : 'E');
}

export function formatDmsPrecise(degrees: number): string {
  return formatDms(degrees, 3);
}

/**
 * Zero is a real latitude and prints with N; the dash is for null and undefined.
 */
export function formatLatitudeDmsPrecise(latitude: number | null | undefined): string {
  return latitude == null ? missingMark : formatDmsPrecise(Math.abs(latitude)) + (latitude < 0 ? 'S' : 'N');
}

export function formatLongitudeDmsPrecise(longitude: number | null | undefined): string {
  return longitude == null
    ? missingMark
    : formatDmsPrecise(Math.abs(longitude)) + (longitude < 0 ? 'W' : 'E');
}

/**
 * The sign is written apart, since the whole degrees of -0.5 are 0 and could not carry it:
 * -0°30'00.0".
 */
export function formatSheetDms(degrees: number): string {
  return (degrees < 0 ? '-' : '') + formatDms(Math.abs(degrees), 1);
}

/**
 * Zero takes the plus.
 */
export function formatConvergence(degrees: number): string {
  return (degrees < 0 ? '-' : '+') + formatDms(Math.abs(degrees), 1);
}

export function formatDmsCompact(degrees: number): string {
  return formatDms(degrees, 0);
}

export const formatCadDms = formatDmsCompact;
