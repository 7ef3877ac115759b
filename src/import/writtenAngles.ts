import { joinDms } from '../core/joinDms';
import { parseLocaleNumber } from './parseLocaleNumber';

export const largestAngles = { lat: 90, lon: 180 };

export const isOnEarth = (lat: number, lon: number) =>
  Math.abs(lat) <= largestAngles.lat && Math.abs(lon) <= largestAngles.lon;

/**
 * Signed degrees of written degrees, minutes and seconds; NaN when they make no latitude or longitude. The letter
 * of the hemisphere, English or Portuguese, counts before a sign.
 */
export function joinAngle(
  written: readonly string[],
  hemisphere: string | undefined,
  kind: 'lat' | 'lon',
): number {
  const [degrees = Number.NaN, minutes, seconds] = written.map(parseLocaleNumber);
  const size = joinDms(Math.abs(degrees), minutes, seconds);
  if (!(size <= largestAngles[kind])) return Number.NaN;
  const isNegative = hemisphere ? 'SWO'.includes(hemisphere.toUpperCase()) : written[0]?.startsWith('-');
  return isNegative ? -size : size;
}

/** Word processors set a real minus or a dash for the sign, some people a blank after it. */
export const withPlainSign = (text: string) => text.replace(/^\s*[-−–]\s*/, '-');

/** Of the hemisphere, before or behind the angle, where it may be written out: "Oeste", "Sur". */
export const findLetter = (text: string) =>
  /^\s*[NSEWLO](?![a-z])|(?<![a-z])[NSEWLO](?:ort[eh]|ul|ur|outh|este|ste|ast|est)?\s*$/i
    .exec(text)?.[0]
    .trim()[0];

/** Signed degrees of an angle such as "48°12'34,5"W", "S 15.78" or "-0 30 15"; NaN when it is none. */
export function parseAngle(text: string, kind: 'lat' | 'lon'): number {
  const written = withPlainSign(text).match(/[+-]?\d+(?:[.,]\d+)?/g) ?? [];
  return joinAngle(written, findLetter(text), kind);
}

/** Only what angles and clock times are made of: "23°00'11,4"S", "-23 00 11.4", "08:01:30". */
export const isParted = (text: string) =>
  /^[NSEWLO]?\s*[-−–]?\s*\d[\d.,:\s°º˚'’′"”″´]*[NSEWLO]?$/i.test(text);

/** The angle in degrees as a number's text; any other text as it is. */
export function toDecimalText(text: string): string {
  if (!isParted(text) || Number.isFinite(parseLocaleNumber(text))) return text;
  const degrees = parseAngle(text, 'lon');
  return Number.isFinite(degrees) ? String(degrees) : text;
}
