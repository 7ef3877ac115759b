import type { PlaneVertex } from '../core/ringGeometry';
import { isEasting, leastEasting } from '../core/utmRanges';
import { fitToNumbers } from './fitToNumbers';
import { ungroupThousands } from './groupedThousands';
import { type AngleNotation, findAngleNotation } from './listAngles';
import { parseLocaleNumber } from './parseLocaleNumber';
import {
  aboveAnyHeight,
  filledCells,
  isDecimal,
  isImpossiblePlace,
  isNumber,
  largestPrecision,
  leastClearHeight,
  mapRowToRawPoint,
  type PointColumns,
  type RawPoint,
  type RawValue,
} from './rawPoints';
import { areMost, middleOf } from './typicalValues';
import { toDecimalText } from './writtenAngles';

export interface ListColumns {
  /** Without coordinates when the user has to say which columns hold them. */
  columnMapping: PointColumns;
  /** The user has to say which column holds the heights, if any does. */
  isHeightOpen?: boolean;
  /** How latitudes and longitudes are written that are no decimal degrees. */
  angles?: AngleNotation;
}

/** The columns of a list without headings, by the numbers of its first points. */
export function guessColumns(points: readonly string[][], isHeightClear = true): ListColumns {
  const layout = guessColumnLayout(points, isHeightClear);
  const rows = points.map((cells) => mapRowToRawPoint(cells, layout.columnMapping));
  return { ...layout, angles: findAngleNotation([], rows) };
}

/**
 * Most programs write a name, two coordinates, the height and a code. What can only be that is read; for any other list the
 * user is asked what its columns hold.
 */
function guessColumnLayout(rows: readonly string[][], isHeightClear: boolean): ListColumns {
  // Some write the code behind the name, and leave its column empty where no point has one.
  const e = rows.every((cells) => !cells[1]?.trim()) ? 2 : 1;
  const n = e + 1;
  const points = rows
    .filter((cells) => filledCells(cells).length > 2)
    .map((cells) => cells.map(toDecimalText));
  if (!areCoordinates(points, e, n)) return { columnMapping: {} };
  const place = fitToNumbers({ e, n }, points);
  // Degrees have decimals beside whole heights, too.
  const mayBeWhole = place.lat !== undefined || !areMost(points, (cells) => hasDecimals(cells, place));
  const height = isHeightClear ? findHeight(rows, n + 1, mayBeWhole) : undefined;
  const code = height?.h === n + 1 ? n + 2 : n + 1;
  const columnMapping = turnInNorth({ name: 0, ...(height && { ...height, code }), ...place }, points);
  if (height) return { columnMapping };
  const isEitherWay = (cells: readonly string[]) => mayBeExchanged(readPlace(cells, columnMapping));
  // A wrong proposal would be overlooked.
  return areMost(points, isEitherWay) ? { columnMapping: {} } : { columnMapping, isHeightOpen: true };
}

function readPlace(cells: readonly string[], columns: PointColumns): PlaneVertex {
  const { e, n } = mapRowToRawPoint(cells, columns);
  return { e: parseLocaleNumber(e), n: parseLocaleNumber(n) };
}

// --- Coordinates ---

/** Whether most points have their coordinates in these two columns, and none may be a column of codes. */
function areCoordinates(points: readonly string[][], e: number, n: number): boolean {
  const mayBeCodes = (column: number) => points.every((cells) => isShortNumber(cells[column]));
  const isPlaced = (cells: readonly string[]) => {
    const point = ungroupThousands(mapRowToRawPoint(cells, { name: 0, e, n }));
    return !beginsWithEasting(point) && !isImpossiblePlace(point);
  };
  return !mayBeCodes(e) && !mayBeCodes(n) && areMost(points, isPlaced);
}

const sizeOf = (value: RawValue) => Math.abs(parseLocaleNumber(value));

const isShortNumber = (value: RawValue) => !isDecimal(value) && sizeOf(value) < leastEasting;

/** Those of "5,12E+05" are none of metres. */
function hasDecimals(cells: readonly string[], place: PointColumns): boolean {
  const { e, n } = ungroupThousands(mapRowToRawPoint(cells, place));
  return [e, n].some((value) => /[.,]\d+$/.test(String(value).trim()));
}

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
 * The column of the heights, if any has them: the only measure, right behind the coordinates, or the only one that is clearly
 * a height. Nothing where only the user can tell.
 *
 * @param mayBeWhole Whether whole numbers alone may be heights. Behind coordinates with decimals they are rather codes.
 */
function findHeight(
  rows: readonly string[][],
  usual: number,
  mayBeWhole: boolean,
): Pick<PointColumns, 'h'> | undefined {
  const measures = listMeasures(rows, usual);
  if (measures.length === 0) return {};
  // Larger ones are the coordinates of a base.
  const [first, ...others] = measures.filter(({ size }) => size < aboveAnyHeight);
  if (!first) return undefined;
  const texts = rows.map((cells) => cells[first.column] ?? '');
  if (areCodes(texts) || (!mayBeWhole && others.length === 0 && !texts.some(isDecimal))) return undefined;
  const isPrecision = first.size > 0 && first.size < largestPrecision;
  const isAlone = first.column === usual && others.length === 0 && !isPrecision;
  const isClear = first.size >= leastClearHeight && others.every(({ size }) => size < leastClearHeight);
  return isAlone || isClear ? { h: first.column } : undefined;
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

/** A few whole numbers that come again and again, as no heights do. */
function areCodes(texts: readonly string[]): boolean {
  const kinds = new Set(texts.filter(Boolean));
  return kinds.size > 1 && kinds.size <= texts.length / 2 && ![...kinds].some(isDecimal);
}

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
