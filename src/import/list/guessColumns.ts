import type { PlaneVertex } from '../../core/records';
import { isEasting, isNorthing, leastEasting } from '../../core/systems/utmZones';
import {
  aboveAnyHeight,
  areMost,
  filledCells,
  isDecimal,
  isImpossiblePlace,
  isNumber,
  largestEasting,
  largestPrecision,
  leastClearHeight,
  mapRowToRawPoint,
  middleOf,
  type PointColumns,
  parseLocaleNumber,
  type RawPoint,
  type RawValue,
  ungroupThousands,
} from '../rawPoints';
import { findAngleNotation, type ListColumns, toDecimalText } from '../writtenAngles';
import { fitToNumbers } from './namedColumns';

/** The columns of a list without headings, by the numbers of its first points. */
export function guessColumns(points: readonly string[][], isHeightClear = true): ListColumns {
  const layout = guessColumnLayout(points, isHeightClear);
  const rows = points.map((cells) => mapRowToRawPoint(cells, layout.columnMapping));
  return { ...layout, angles: findAngleNotation([], rows) };
}

/**
 * Most programs write a name, two coordinates, the height and a code; some have the code behind the name. What can only be
 * that is read; for any other list the user is asked what its columns hold.
 */
export function guessColumnLayout(rows: readonly string[][], isHeightClear = true): ListColumns {
  const points = rows.filter((cells) => filledCells(cells).length > 2).map(readAnglePairs);
  const e = [1, 2, 3, 0].find((column) => areCoordinates(points, column));
  if (e === undefined) return { columnMapping: {} };
  const { h, isOpen = e === 0 } = findHeight(rows, e + 2, isHeightClear);
  const behind = h === e + 2 ? e + 3 : e + 2;
  const texts = nameTexts(points, e > 0 ? Array.from({ length: e }, (_, column) => column) : [behind]);
  const others = { ...(h !== undefined && { h }), ...(!isOpen && { code: behind }), ...texts };
  const columnMapping = turnInNorth({ ...others, ...fitToNumbers({ e, n: e + 1 }, points) }, points);
  if (!isOpen) return { columnMapping };
  const isEitherWay = (cells: readonly string[]) => mayBeExchanged(readPlace(cells, columnMapping));
  // A wrong proposal for the coordinates would be overlooked.
  return { columnMapping: areMost(points, isEitherWay) ? others : columnMapping, isOpen };
}

/** Latitude and longitude stand side by side: a lonely angle is an azimuth, or a clock time. */
function readAnglePairs(cells: readonly string[]): string[] {
  const texts = cells.map(toDecimalText);
  const isAngle = (column: number) => texts[column] !== cells[column];
  return cells.map((cell, i) => (isAngle(i - 1) || isAngle(i + 1) ? texts[i]! : cell));
}

function readPlace(cells: readonly string[], columns: PointColumns): PlaneVertex {
  const { e, n } = ungroupThousands(mapRowToRawPoint(cells, columns));
  return { e: parseLocaleNumber(e), n: parseLocaleNumber(n) };
}

// --- Names and codes ---

/** Which of these columns has the names, and which the codes, if any does: codes come again, and a count has no letters. */
function nameTexts(points: readonly string[][], columns: readonly number[]): PointColumns {
  const textsOf = (column: number) => points.map((cells) => cells[column]?.trim() ?? '').filter(Boolean);
  const tellsApart = (column: number) => new Set(textsOf(column)).size >= points.length - 1;
  const isLabel = (text: string) => /\p{L}.*\d/u.test(text);
  const filled = columns.filter((column) => textsOf(column).length > 0);
  const name =
    filled.find((column) => tellsApart(column) && textsOf(column).every(isLabel)) ??
    filled.find(tellsApart) ??
    filled[0];
  const code = filled.find((column) => column !== name);
  return { ...(name !== undefined && { name }), ...(code !== undefined && { code }) };
}

// --- Coordinates ---

/**
 * Whether most points have their coordinates in this column and the next, and none may be a column of codes. Behind numbers, or
 * without a name before them, they have to be those of UTM. A number before two that are clearly coordinates is none.
 */
function areCoordinates(points: readonly string[][], e: number): boolean {
  const areShort = (column: number) =>
    points.every(({ [column]: cell }) => !cell?.trim() || isShortNumber(cell));
  const isPlaced = (cells: readonly string[]) => {
    const point = ungroupThousands(mapRowToRawPoint(cells, { name: 0, e, n: e + 1 }));
    return !beginsWithEasting(point) && !isImpossiblePlace(point);
  };
  const isUtm = (cells: readonly string[]) => {
    const place = readPlace(cells, { e, n: e + 1 });
    const [easting, northing] = [place.e, place.n].sort((a, b) => a - b);
    return isEasting(easting!) && northing! > largestEasting && isNorthing(northing!);
  };
  const isBehindNumbers = points.some((cells) =>
    cells.slice(1, e).some((cell) => isNumber(cell) || azimuth.test(cell)),
  );
  if (e === 0 || isBehindNumbers) return areMost(points, isUtm);
  const isClear = (cell = '') => sizeOf(cell) >= leastEasting || /[.,]\d{5}/.test(cell);
  const isBeside = (cells: readonly string[]) =>
    !isClear(cells[e]) && isClear(cells[e + 1]) && isClear(cells[e + 2]);
  return !areShort(e) && !areShort(e + 1) && areMost(points, isPlaced) && !areMost(points, isBeside);
}

/** A written angle beside no other one. */
const azimuth = /\d\s?°/;

const sizeOf = (value: RawValue) => Math.abs(parseLocaleNumber(value));

const isShortNumber = (value: RawValue) => !isDecimal(value) && sizeOf(value) < leastEasting;

/** Whether a point has no name, and its coordinates and height stand for name and coordinates: "512345.6;80123.4;61.3". */
function beginsWithEasting({ name, e, n }: RawPoint): boolean {
  const isMeasure = /^-?\d+[.,]\d/.test(String(name));
  const areWholeMetres = [name, e].every((value) => sizeOf(value) >= leastEasting);
  return (isMeasure || areWholeMetres) && sizeOf(n) < aboveAnyHeight;
}

// --- Heights ---

/** A column behind the coordinates, and what its middle number is. */
interface Measure {
  column: number;
  size: number;
}

/**
 * The column of the heights, if any has them: the one right behind the coordinates, unless only another has decimals. It is open
 * which one it is where several could be.
 */
function findHeight(
  rows: readonly string[][],
  usual: number,
  isClear: boolean,
): { h?: number; isOpen?: boolean } {
  const isAzimuth = (cell = '') => azimuth.test(cell);
  const beginsWithAzimuth = rows.some((cells) => isAzimuth(cells[usual]));
  // The distance that belongs to it.
  const measures = listMeasures(rows, usual).slice(Number(beginsWithAzimuth));
  const isDistance =
    measures.length === 1 && !beginsWithAzimuth && rows.some((cells) => cells.slice(usual).some(isAzimuth));
  if (measures.length === 0 || isDistance) return {};
  // Larger ones are the coordinates of a base, smaller ones precisions.
  const heights = measures.filter(
    ({ size }) => size <= 0 || (size >= largestPrecision && size < aboveAnyHeight),
  );
  const large = heights.filter(({ size }) => size >= leastClearHeight);
  const atUsual = heights.find(({ column }) => column === usual);
  const isWhole = !rows.some((cells) => isDecimal(cells[usual]));
  const own = isWhole ? (large.find(({ column }) => column > usual) ?? atUsual) : (atUsual ?? large[0]);
  if (!own) return { isOpen: true };
  const rivals = own.size >= leastClearHeight && !isWhole ? large : heights.filter(({ size }) => size > 0);
  const hasRival = rivals.some((each) => each !== own) || (atUsual !== undefined && own !== atUsual);
  return { h: own.column, ...((hasRival || !isClear) && { isOpen: true }) };
}

function listMeasures(rows: readonly string[][], usual: number): Measure[] {
  const width = Math.max(...rows.map(({ length }) => length));
  const measures: Measure[] = [];
  for (let column = usual; column < width; column++) {
    const cells = rows.map((each) => each[column] ?? '').filter(Boolean);
    // Heights may be whole; farther behind, whole numbers are codes and counts.
    const numbers = cells.filter(column === usual ? isNumber : isDecimal);
    // Among codes of words some may be numbers.
    const areWords = column === usual && !areMost(cells, isNumber);
    if (numbers.length > 0 && !areWords) {
      measures.push({ column, size: middleOf(numbers.map(parseLocaleNumber)) });
    }
  }
  return measures;
}

/** Whether what was taken for heights may be codes: whole numbers behind metres with decimals, and no codes behind them. */
export const mayBeCodes = (
  rows: readonly RawPoint[],
  { h: height = 0, code: codes = 0 }: PointColumns,
): boolean =>
  areMost(rows, ({ h }) => isNumber(h) && Number(h) !== 0) &&
  !rows.some(({ h, code }) => isDecimal(h) || (codes > height && code && !isNumber(code))) &&
  rows.some(({ e }) => isDecimal(e));

// --- Which coordinate is which ---

/** Metres; Brazil ends 583 km north of the equator. */
const northernmostNorthing = 600_000;

/** Exchanges the axes where what is taken for the northing lies beyond Brazil and can only be the easting. */
function turnInNorth(columns: PointColumns, points: readonly string[][]): PointColumns {
  const isBeyond = (cells: readonly string[]) => {
    const { e, n } = readPlace(cells, columns);
    return isEasting(n) && n > northernmostNorthing && e < northernmostNorthing;
  };
  return areMost(points, isBeyond) ? { ...columns, e: columns.n, n: columns.e } : columns;
}

/**
 * Whether the two numbers of a point without headings could also be northing and easting: near the equator both have
 * the same size, and in a total station's own grid, where most instruments write the northing first.
 */
export function mayBeExchanged({ e, n }: PlaneVertex): boolean {
  if (Math.abs(e) < leastEasting && Math.abs(n) < leastEasting) return true;
  return isEasting(n) && e < northernmostNorthing;
}
