import { parseLocaleNumber } from './parseLocaleNumber';

export const largestAngles = { lat: 90, lon: 180 };

/**
 * Signed degrees of written degrees, minutes and seconds; NaN when they make no latitude or longitude. The letter
 * of the hemisphere, English or Portuguese, counts before a sign.
 */
export function joinAngle(
  written: readonly string[],
  hemisphere: string | undefined,
  kind: 'lat' | 'lon',
): number {
  const [degrees = Number.NaN, minutes = 0, seconds = 0] = written.map(parseLocaleNumber);
  const size = Math.abs(degrees) + minutes / 60 + seconds / 3600;
  const isAngle = minutes >= 0 && minutes < 60 && seconds >= 0 && seconds < 60 && size <= largestAngles[kind];
  if (!isAngle) return Number.NaN;
  const isNegative = hemisphere ? 'SWO'.includes(hemisphere.toUpperCase()) : written[0]!.startsWith('-');
  return isNegative ? -size : size;
}
