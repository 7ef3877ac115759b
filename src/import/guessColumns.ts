import type { PlaneVertex } from '../core/ringGeometry';
import { isEasting, leastEasting } from '../core/utmRanges';
import { type AngleNotation, findAngleNotation, readAngles } from './listAngles';
import { parseLocaleNumber } from './parseLocaleNumber';
import {
  aboveAnyHeight,
  isDecimal,
  isImpossiblePlace,
  isNumber,
  largestEasting,
  mappedColumns,
  mapRowToRawPoint,
  type PointColumns,
  type RawPoint,
  ungroupThousands,
} from './rawPoints';
import { isOnEarth, toDecimalText } from './writtenAngles';

export interface ListColumns {
  /** Without coordinates when the user has to say which columns hold them. */
  columnMapping: PointColumns;
  /** How latitudes and longitudes are written that are no decimal degrees. */
  angles?: AngleNotation;
}

/** The columns of a list without headings, by the numbers of its first points. */
export function guessColumns(points: readonly string[][]): ListColumns {
  const rows = points.map((cells) => cells.map(toDecimalText));
  const guess = findHeight(guessBesideGap(rows), rows);
  if (!guess) return { columnMapping: {} };
  const readRow = (cells: readonly string[]) => ungroupThousands(mapRowToRawPoint(cells, guess));
  const angles = findAngleNotation([], points.map(readRow));
  const sample = takeSample(points).map((cells) => readAngles(readRow(cells), angles));
  const isWrong = sample.length > 0 && sample.every(isWronglyGuessed);
  return { columnMapping: isWrong ? {} : guess, angles };
}

export const filledCells = (cells: readonly string[]) => cells.filter((cell) => cell.trim());

/** The rows by which a choice of columns is tried. */
export const takeSample = (points: readonly string[][]) =>
  points.slice(0, 5).filter((cells) => filledCells(cells).length >= 2);

/** Collectors that write the code behind the name leave its column empty where no point has one. */
function guessBesideGap(rows: readonly string[][]): PointColumns {
  const hasGap = rows.length > 0 && rows.every((cells) => cells.length > 3 && cells[1]?.trim() === '');
  if (!hasGap) return guessColumnLayout(rows);
  const { name, ...others } = guessColumnLayout(rows.map((cells) => cells.toSpliced(1, 1)));
  return { name, ...Object.fromEntries(mappedColumns(others).map(([field, column]) => [field, column + 1])) };
}

/** Metres that neither a precision nor a rod's height nor a PDOP reaches. */
const leastClearHeight = 5;

/**
 * The columns with that of the heights, before which codes may stand. None where two may be it: a later measure is larger
 * than the first, which then is a precision or a rod's height, or stands behind whole numbers, which may be codes.
 */
function findHeight(guess: PointColumns, rows: readonly string[][]): PointColumns | undefined {
  const { h: usual = 3, code } = guess;
  const meanOf = (column: number) => {
    const sizes = rows
      .map((cells) => cells[column])
      .filter(isDecimal)
      .map(parseLocaleNumber);
    return sizes.reduce((sum, size) => sum + size, 0) / sizes.length;
  };
  const width = Math.max(...rows.map(({ length }) => length));
  const measures = Array.from({ length: Math.max(0, width - usual) }, (_, i) => usual + i)
    .map((column) => ({ column, mean: meanOf(column) }))
    // Others may be the coordinates of a base.
    .filter(({ mean }) => mean < aboveAnyHeight);
  const [first] = measures;
  if (!first) return guess;
  if (measures.some(({ mean }) => mean > first.mean)) return undefined;
  if (first.column === usual) return guess;
  if (rows.some((cells) => isNumber(cells[usual]))) return first.mean < leastClearHeight ? guess : undefined;
  return { ...guess, h: first.column, code: code === first.column ? usual : code };
}

/** Brazil's islands end at 28.8° W. */
const easternmostLongitude = -28;
/** No ground in Brazil lies so many metres below the sea: what passes for such a height is a longitude. */
const belowAnyGround = easternmostLongitude;
/** Brazil ends at 33.8° S and begins at 34.8° W: what is farther from zero is the longitude. */
export const southernmostLatitude = -34;
/** Metres; Brazil ends 583 km north of the equator. */
const aboveNorthernBrazil = 600_000;

/** Other small numbers are metres of a local grid. */
export const isInDegrees = (lon: number, lat: number) => lon < easternmostLongitude && isOnEarth(lat, lon);

/** Which of the usual headerless layouts the numbers of the first rows look like. */
export function guessColumnLayout(rows: readonly string[][]): PointColumns {
  const sample = rows.slice(0, 5).filter((row) => row.length >= 3);
  const meanOf = (column: number) => {
    const numbers = sample.map((row) => parseLocaleNumber(row[column])).filter(Number.isFinite);
    return numbers.reduce((sum, number) => sum + number, 0) / numbers.length;
  };
  const [second, third] = [meanOf(1), meanOf(2)];
  if (isInDegrees(third, second) && second >= southernmostLatitude) {
    return { name: 0, lat: 1, lon: 2, h: 3, code: 4 };
  }
  if (isInDegrees(second, third)) return { name: 0, lon: 1, lat: 2, h: 3, code: 4 };
  const isNorthernBrazil = isEasting(third) && third > aboveNorthernBrazil && second < aboveNorthernBrazil;
  const isNorthFirst = (second > largestEasting && third < largestEasting) || isNorthernBrazil;
  return isNorthFirst ? { name: 0, n: 1, e: 2, h: 3, code: 4 } : { name: 0, e: 1, n: 2, h: 3, code: 4 };
}

/** Also wrong is a guess that names a point by one of its coordinates, or takes one for its height. */
function isWronglyGuessed(row: RawPoint): boolean {
  if (isImpossiblePlace(row)) return true;
  if (row.lat !== undefined) return isDecimal(row.name);
  // "M-01;12;-23.0012;-50.8012": a code stands before degrees.
  if (parseLocaleNumber(row.h) < belowAnyGround) return true;
  // "MARCO 1 512000.1 7456000.4" has one column more than it seems.
  if (Math.abs(parseLocaleNumber(row.h)) > aboveAnyHeight) return true;
  const isNamedByCoordinate = isNumber(row.name) && /[.,]|\d{6}/.test(String(row.name));
  return isNamedByCoordinate && [row.e, row.n].some((metres) => parseLocaleNumber(metres) < aboveAnyHeight);
}

/**
 * Whether the two numbers of a point without headings could also be northing and easting: near the equator both have
 * the same size, and in a total station's own grid, where most instruments write the northing first.
 */
export function mayBeExchanged({ e, n }: PlaneVertex): boolean {
  if (Math.abs(e) < leastEasting && Math.abs(n) < leastEasting) return true;
  return isEasting(n) && n <= aboveNorthernBrazil && e < aboveNorthernBrazil;
}
