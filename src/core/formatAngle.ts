import { missingMark } from './formatText';

interface SecondsStyle {
  decimals: number;
  /** The smallest value that would print as 60. */
  carryFrom: number;
}

const memorialSeconds: SecondsStyle = { decimals: 2, carryFrom: 59.995 };
const preciseSeconds: SecondsStyle = { decimals: 3, carryFrom: 59.9995 };
const sheetSeconds: SecondsStyle = { decimals: 1, carryFrom: 59.95 };

function formatDms(angle: number, { decimals, carryFrom }: SecondsStyle): string {
  const wholeDegrees = Math.floor(angle);
  const exactMinutes = (angle - wholeDegrees) * 60;
  const wholeMinutes = Math.floor(exactMinutes);
  const exactSeconds = (exactMinutes - wholeMinutes) * 60;
  const carries = exactSeconds >= carryFrom;
  const minutes = carries ? wholeMinutes + 1 : wholeMinutes;
  const degrees = minutes >= 60 ? wholeDegrees + 1 : wholeDegrees;
  const minutesText = String(minutes >= 60 ? 0 : minutes).padStart(2, '0');
  const secondsText = (carries ? 0 : exactSeconds).toFixed(decimals).padStart(decimals + 3, '0');
  return `${degrees}°${minutesText}'${secondsText}"`;
}

export function formatMemorialDms(degrees: number): string {
  return formatDms(degrees, memorialSeconds);
}

export function formatLatitudeDms(latitude: number): string {
  return formatMemorialDms(Math.abs(latitude)) + (latitude < 0 ? 'S' : 'N');
}

export function formatLongitudeDms(longitude: number): string {
  return formatMemorialDms(Math.abs(longitude)) + (longitude < 0 ? 'W' : 'E');
}

export function formatDmsPrecise(degrees: number): string {
  return formatDms(degrees, preciseSeconds);
}

export function formatLatitudeDmsPrecise(latitude: number | null | undefined): string {
  return latitude == null ? missingMark : formatDmsPrecise(Math.abs(latitude)) + (latitude < 0 ? 'S' : 'N');
}

export function formatLongitudeDmsPrecise(longitude: number | null | undefined): string {
  return longitude == null
    ? missingMark
    : formatDmsPrecise(Math.abs(longitude)) + (longitude < 0 ? 'W' : 'E');
}

export function formatSheetDms(degrees: number): string {
  return (degrees < 0 ? '-' : '') + formatDms(Math.abs(degrees), sheetSeconds);
}

export function formatConvergence(degrees: number): string {
  return (degrees < 0 ? '-' : '+') + formatDms(Math.abs(degrees), sheetSeconds);
}

/** Whole seconds; a rounded-up 60 carries on into the minutes and the degrees. */
export function formatDmsCompact(angleDeg: number): string {
  const totalSeconds = Math.round(angleDeg * 3600);
  const minutes = Math.floor(totalSeconds / 60) % 60;
  const twoDigits = (value: number) => String(value).padStart(2, '0');
  return `${Math.floor(totalSeconds / 3600)}°${twoDigits(minutes)}'${twoDigits(totalSeconds % 60)}"`;
}

export const formatCadDms = formatDmsCompact;
