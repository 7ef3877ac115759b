import { joinDms } from '../core/format/formatAngle';
import { normalizeHeader } from './list/columnHeadings';
import { type PointColumns, parseLocaleNumber, type RawPoint, type RawValue } from './rawPoints';

export const largestAngles = { lat: 90, lon: 180 };

export const isOnEarth = (lat: number, lon: number) =>
  Math.abs(lat) <= largestAngles.lat && Math.abs(lon) <= largestAngles.lon;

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

/** Only what angles and clock times are made of: "23°00'11,4"S", "-23 00 11.4", "08:01:30". */
export const isParted = (text: string) =>
  /^[NSEWLO]?\s*[-−–]?\s*\d[\d.,:\s°º˚'’′"”″´]*[NSEWLO]?$/i.test(text);

/** The angle in degrees as a number's text; any other text as it is. */
export function toDecimalText(text: string): string {
  if (!isParted(text) || Number.isFinite(parseLocaleNumber(text))) return text;
  const degrees = parseAngle(text, 'lon');
  return Number.isFinite(degrees) ? String(degrees) : text;
}

// --- How a list writes them ---

/** How a list writes its latitudes and longitudes where they are no decimal degrees. */
export type AngleNotation = 'parted' | 'packed';

/** "Latitude (GMS)", "Lat DD.MMSSssss" */
const namesSeconds = (heading: string) => /(?:^|_)[dg]_?m_?s(?:_|$)|mm_?ss/.test(normalizeHeader(heading));

const singleNumber = /^\D*\d+(?:[.,]\d+)?\D*$/;

export function findAngleNotation(
  headings: readonly string[],
  rows: readonly RawPoint[],
): AngleNotation | undefined {
  const pairs = rows.flatMap(({ lat, lon }) => (lat && lon ? [[String(lat), String(lon)] as const] : []));
  if (pairs.length === 0) return undefined;
  if (headings.some(namesSeconds) && pairs.flat().every((text) => singleNumber.test(text))) return 'packed';
  const isWritten = ([lat, lon]: readonly [string, string]) =>
    Number.isNaN(parseLocaleNumber(lat)) &&
    Number.isFinite(parseAngle(lat, 'lat')) &&
    Number.isFinite(parseAngle(lon, 'lon'));
  return pairs.every(isWritten) ? 'parted' : undefined;
}

/** The same point in decimal degrees. */
export function readAngles(row: RawPoint, notation: AngleNotation | undefined): RawPoint {
  if (!notation) return row;
  const parse = notation === 'packed' ? parsePackedAngle : parseAngle;
  const read = (value: RawValue, kind: 'lat' | 'lon') => (value ? parse(String(value), kind) : value);
  return { ...row, lat: read(row.lat, 'lat'), lon: read(row.lon, 'lon') };
}

/** "-14.0311185" or "-140311,185" for 14°03'11,185": two digits each for minutes and seconds. */
function parsePackedAngle(text: string, kind: 'lat' | 'lon'): number {
  const [, sign = '', whole = '', decimals = ''] =
    /^\D*?(-?)(\d+)(?:[.,](\d+))?\D*$/.exec(withPlainSign(text)) ?? [];
  const isJoined = whole.length > 3;
  const degrees = isJoined ? whole.slice(0, -4) : whole;
  const rest = isJoined ? whole.slice(-4) + decimals : decimals.padEnd(4, '0');
  const parts = [sign + degrees, rest.slice(0, 2), `${rest.slice(2, 4)}.${rest.slice(4)}0`];
  return joinAngle(parts, findLetter(text), kind);
}

/** With so many points it is no coincidence that all minutes and seconds are below 60. */
const leastPoints = 4;

/** With more than four decimals: 0.003 doesn't mean 18 seconds. */
const packedDigits = /^-?\d+[.,][0-5]\d[0-5]\d\d*[1-9]/;

/** Whether degrees such as -18.3038123 could also mean 18°30'38", as no minutes or seconds would be 60 or more. */
export function mayBePacked(rows: readonly RawPoint[]): boolean {
  const angles = rows.flatMap(({ lat, lon }) => (lat && lon ? [String(lat), String(lon)] : []));
  return (
    angles.length >= 2 * leastPoints && angles.every((text) => packedDigits.test(withPlainSign(text).trim()))
  );
}

// --- Signs that stand apart from the degrees ---

/** Sets the signs that a list writes as "Latitude S" or in columns of their own; nothing where it has none of them. */
export function findSignSetter(
  { lat, lon }: PointColumns,
  header: readonly string[],
  points: readonly string[][],
): ((row: RawPoint, cells: readonly string[]) => RawPoint) | undefined {
  const isSouth = findHemisphere(lat, header, points, /^[ns]$/i);
  const isWest = findHemisphere(lon, header, points, /^[ewlo]$/i);
  if (!isSouth && !isWest) return undefined;
  return (row, cells) => ({
    ...row,
    ...(isSouth?.(cells) && { lat: toNegative(row.lat) }),
    ...(isWest?.(cells) && { lon: toNegative(row.lon) }),
  });
}

type HemisphereTest = (cells: readonly string[]) => boolean;

/**
 * Tells whether unsigned degrees lie south or west, where the list says so: in the column's heading, or in the next
 * column.
 */
function findHemisphere(
  column: number | undefined,
  header: readonly string[],
  points: readonly string[][],
  letters: RegExp,
): HemisphereTest | undefined {
  if (column === undefined) return undefined;
  if (/_(?:s|sul|sur|south|w|o|west|oeste)$/.test(normalizeHeader(header[column] ?? ''))) return () => true;
  const letterBeside = (cells: readonly string[]) => cells[column + 1] ?? '';
  const isLettered = points.length > 0 && points.every((cells) => letters.test(letterBeside(cells)));
  return isLettered ? (cells) => /^[swo]$/i.test(letterBeside(cells)) : undefined;
}

const toNegative = (value: RawValue) => {
  const degrees = parseLocaleNumber(value);
  return degrees > 0 ? -degrees : value;
};

export interface ListColumns {
  /** Without coordinates when the user has to say which columns hold them. */
  columnMapping: PointColumns;
  /** Only the user can tell which column has the heights, or the names; the likeliest ones are proposed. */
  isOpen?: boolean;
  /** How latitudes and longitudes are written that are no decimal degrees. */
  angles?: AngleNotation;
}
