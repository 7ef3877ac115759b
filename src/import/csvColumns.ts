import type { PlaneVertex } from '../core/ringGeometry';
import { isEasting, isNorthing, leastEasting } from '../core/utmCoordinates';
import { isPlausibleVertexName } from './cadAttributes';
import { hasCoordinates, listNameColumns, mapHeaderColumns, normalizeHeader } from './columnHeadings';
import { parseLocaleNumber } from './parseLocaleNumber';
import type { ColumnMapping, ImportOptions, PointField, RawPoint, RawValue } from './results';
import { type AngleNotation, findAngleNotation, isParted, readAngles, toDecimalText } from './writtenAngles';

interface ListColumns {
  /** Without coordinates when the user has to say which columns hold them. */
  columnMapping: ColumnMapping;
  /** How latitudes and longitudes are written that are no decimal degrees. */
  angles?: AngleNotation;
}

export interface ListLayout extends ListColumns {
  titleLines: number;
  header?: string[];
  /** Columns that name datum or zone. */
  systemColumns: number[];
}

/**
 * Tells from the first rows where a list begins and what its columns mean. What the user said goes first, then the
 * headings; only a list without headings is guessed from its numbers.
 */
export function findListLayout(
  rows: readonly string[][],
  { headerRow, columnMapping: given }: ImportOptions,
): ListLayout {
  const titleLines = headerRow === undefined ? countTitleLines(rows) : 0;
  const firstRow = completeHeader(rows[titleLines] ?? [], rows[titleLines - 1]);
  // A point with many texts looks like a header. Where its columns are known, its coordinates tell that it is none.
  const isPoint = given !== undefined && holdsCoordinates(mapRowToRawPoint(firstRow, given));
  const hasHeader = headerRow !== undefined || (isHeaderRow(firstRow) && !isPoint);
  const header = hasHeader ? firstRow : [];
  const points = rows.slice(titleLines + (hasHeader ? 1 : 0));
  const columns = given
    ? { columnMapping: completeMapping(given, header, points) }
    : hasHeader
      ? findNamedColumns(header, points)
      : guessColumns(points, rows[titleLines - 1]);
  return {
    titleLines,
    header: hasHeader ? header : undefined,
    systemColumns: [...header.keys()].filter((column) =>
      systemColumn.test(normalizeHeader(header[column] ?? '')),
    ),
    ...columns,
  };
}

const systemColumn = /fuso|^zona|zone|datum|epsg|srid|^crs|^cs_name|^sistema|^srs$|coord\w*_system/;

/** The user's columns with the measurements that the header names. */
function completeMapping(
  given: ColumnMapping,
  header: readonly string[],
  points: readonly string[][],
): ColumnMapping {
  const chosen = new Set(mappedColumns(given).map(([, column]) => column));
  const { mapping } = mapHeaderColumns(header);
  const measured = measuredFields.flatMap((field) =>
    mapping[field] === undefined || chosen.has(Number(mapping[field])) ? [] : [[field, mapping[field]]],
  );
  return { ...Object.fromEntries(measured), ...fitToNumbers(given, points) };
}

/** What the user isn't asked for, and only a header names. */
const measuredFields: readonly PointField[] = [
  'ellipsoidalH',
  'solution',
  'pdop',
  'hrms',
  'vrms',
  'sigmaE',
  'sigmaN',
  'date',
  'time',
  'positioningMethod',
  'base',
  'baseE',
  'baseN',
];

/** The columns by their headings, corrected by what stands below them. */
function findNamedColumns(header: readonly string[], points: readonly string[][]): ListColumns {
  const named = chooseNames(mapHeaderColumns(header).mapping, header, points);
  const mapping = fitToNumbers(chooseSolution(named, header, points), points);
  const { lat, lon } = mapping;
  const angles = findAngleNotation(
    [lat, lon].map((column) => header[Number(column)] ?? ''),
    points.map((cells) => mapRowToRawPoint(cells, { lat, lon })),
  );
  const readRow = (cells: readonly string[]) =>
    readAngles(ungroupThousands(mapRowToRawPoint(cells, mapping)), angles);
  const sample = takeSample(points).map(readRow);
  const isWrong = hasCoordinates(mapping) && sample.length > 0 && sample.every(isMisplaced);
  if (isWrong) return { columnMapping: {}, angles };
  const placed = points.filter((cells) => holdsCoordinates(readRow(cells)));
  return { columnMapping: addNames(mapping, placed), angles };
}

/** The columns of a list without headings, by its numbers. */
function guessColumns(points: readonly string[][], title: readonly string[] | undefined): ListColumns {
  const guess = guessBesideGap(points.map((cells) => cells.map(toDecimalText)));
  const readRow = (cells: readonly string[]) => ungroupThousands(mapRowToRawPoint(cells, guess));
  const angles = findAngleNotation([], points.map(readRow));
  const sample = takeSample(points).map((cells) => readAngles(readRow(cells), angles));
  const isWrong = isUnalignedHeader(title) || (sample.length > 0 && sample.every(isMisread));
  return { columnMapping: isWrong ? {} : guess, angles };
}

const filledCells = (cells: readonly string[]) => cells.filter((cell) => cell.trim());

const takeSample = (points: readonly string[][]) =>
  points.slice(0, 5).filter((cells) => filledCells(cells).length >= 2);

// --- Titles and headers ---

/** Lines above the header or the first point: a title, the coordinate system, a spreadsheet's "sep=;". */
function countTitleLines(rows: readonly string[][]): number {
  const header = rows.findIndex((cells) => isHeaderRow(cells) && mapHeaderColumns(cells).hasCoordinates);
  const above = rows.slice(0, Math.max(0, header));
  if (header > 0 && above.every((cells) => cells.filter(isNumber).length < 2)) return header;
  const first = rows.findIndex((cells) => filledCells(cells).length > 1);
  return rows.some((cells) => filledCells(cells).length > 2) ? Math.max(0, first) : 0;
}

/** Spreadsheets spread a header over two rows: "Altitude" stands above "(m)", a merged name above nothing. */
function completeHeader(cells: string[], above: readonly string[] | undefined): string[] {
  if (!above || filledCells(above).length < 2) return cells;
  // A spreadsheet's row ends with its last filled cell.
  return Array.from({ length: Math.max(cells.length, above.length) }, (_, column) => {
    const cell = cells[column] ?? '';
    return /^\(?m?\)?$/.test(cell) ? above[column] || cell : cell;
  });
}

export function isHeaderRow(cells: readonly string[]): boolean {
  const filled = cells.map((cell) => cell.trim()).filter(Boolean);
  if (holdsMetres(filled)) return false;
  const numeric = filled.filter(isParted).length;
  const text = filled.length - numeric;
  return text > 0 && numeric <= text;
}

/** Whether an easting and a northing are among the cells: then they are no header, whatever texts stand beside them. */
function holdsMetres(cells: readonly string[]): boolean {
  const numbers = cells.filter((cell) => /^\d[\d.,]*$/.test(cell.trim())).map(parseLocaleNumber);
  return numbers.some(isEasting) && numbers.some((number) => number > largestEasting && isNorthing(number));
}

/** A title that names coordinates: in a list set out with blanks its words don't tell which column is whose. */
function isUnalignedHeader([text, ...others]: readonly string[] = []): boolean {
  return text !== undefined && others.length === 0 && mapHeaderColumns(text.split(/\s+/)).hasCoordinates;
}

// --- Columns with headings ---

const cellsOf = (column: number, points: readonly string[][]) =>
  points.map((cells) => cells[column]?.trim() ?? '').filter(Boolean);

/**
 * Several headings may stand over the names of the points. The first column that tells the points apart by more than a
 * count has them, else the first that tells them apart at all.
 */
function chooseNames(
  mapping: ColumnMapping,
  header: readonly string[],
  points: readonly string[][],
): ColumnMapping {
  const columns = listNameColumns(header);
  const tellsApart = (column: number) => new Set(cellsOf(column, points)).size > 1;
  const isCount = (column: number) => cellsOf(column, points).every((text) => /^\d+$/.test(text));
  const name =
    columns.find((column) => tellsApart(column) && !isCount(column)) ??
    columns.find(tellsApart) ??
    columns[0];
  return name === undefined ? mapping : { ...mapping, name };
}

const solutionWord =
  /fix|fij[oa]|float|flutuante|flotante|aut[oôó]n|single|sbas|d-?gps|rtk|pp[pk]|stat|estát|estat|base|code|código|phase|fase|invalid|^[0-5]$/i;

/** "Tipo" and "Status" also stand over kinds of boundaries and of vertices, perhaps beside the solution. */
function chooseSolution(
  { solution: _, ...mapping }: ColumnMapping,
  header: readonly string[],
  points: readonly string[][],
): ColumnMapping {
  const solution = findSolutionColumn(header, points);
  return solution === undefined ? mapping : { ...mapping, solution };
}

function findSolutionColumn(header: readonly string[], points: readonly string[][]): number | undefined {
  const { solution } = mapHeaderColumns(header).mapping;
  if (solution === undefined) return undefined;
  const column = Number(solution);
  const isSolution = cellsOf(column, points).every((text) => solutionWord.test(text));
  return isSolution ? column : findSolutionColumn(header.with(column, ''), points);
}

/** Many call longitude and latitude "X" and "Y" too, and surveyors often count X northwards: the numbers tell. */
function fitToNumbers(mapping: ColumnMapping, points: readonly string[][]): ColumnMapping {
  const { e, n, ...others } = mapping;
  if (e === undefined && n === undefined) return fitDegreesToNumbers(mapping, points);
  if (e === undefined || n === undefined || others.lat !== undefined) return mapping;
  const positions = points
    .map((cells) => mapRowToRawPoint(cells, { e, n }))
    .map((row) => ({ x: parseLocaleNumber(row.e), y: parseLocaleNumber(row.n) }))
    .filter(({ x, y }) => Number.isFinite(x) && Number.isFinite(y));
  if (positions.length === 0) return mapping;
  if (positions.every(({ x, y }) => isInDegrees(x, y))) return { ...others, lon: e, lat: n };
  const isTurned = positions.every(
    ({ x, y }) => x > largestEasting && y > aboveAnyHeight && y < largestEasting,
  );
  return isTurned ? { ...others, e: n, n: e } : mapping;
}

/** "E/Long" and "N/Lat" stand over metres as well. */
function fitDegreesToNumbers(mapping: ColumnMapping, points: readonly string[][]): ColumnMapping {
  const { lat, lon, ...others } = mapping;
  if (lat === undefined || lon === undefined) return mapping;
  const positions = points
    .map((cells) => ungroupThousands(mapRowToRawPoint(cells, { e: lon, n: lat })))
    .filter(({ e, n }) => isNumber(e) && isNumber(n));
  const areMetres = positions.every(
    ({ e, n }) => isEasting(parseLocaleNumber(e)) && parseLocaleNumber(n) > aboveAnyHeight,
  );
  return positions.length > 0 && areMetres ? { ...others, e: lon, n: lat } : mapping;
}

/**
 * Where no heading stands over names, the first column whose texts could be names has them. Columns of a known meaning
 * are left out, except the code, which may be the name.
 */
function addNames(mapping: ColumnMapping, points: readonly string[][]): ColumnMapping {
  const [first] = points;
  if (mapping.name !== undefined || !first) return mapping;

  const { code: _, ...others } = mapping;
  const taken = new Set(mappedColumns(others).map(([, column]) => column));
  const name = first.findIndex(
    (_cell, column) => !taken.has(column) && areNames(points.map((cells) => cells[column]?.trim() ?? '')),
  );
  return name < 0 ? mapping : { ...mapping, name };
}

/** Whether the texts tell the points apart, as plausible names or by counting them. */
function areNames(texts: readonly string[]): boolean {
  const isName = (text: string, i: number) =>
    /^\d+$/.test(text) ? Number(text) > Number(texts[i - 1] ?? -1) : isPlausibleVertexName(text);
  return new Set(texts).size === texts.length && texts.every(isName);
}

// --- Columns without headings ---

/** Metres. Heights are less, eastings and northings more. */
const aboveAnyHeight = 10_000;
const largestEasting = 1_000_000;
/** Metres above the sea. No ground in Brazil lies lower, but its longitudes in degrees are all less. */
const belowAnyGround = -28;
/** Brazil ends at 33.8° S and begins at 34.8° W: what is farther from zero is the longitude. */
const southernmostLatitude = -34;
/** Metres; Brazil ends 583 km north of the equator. */
const aboveNorthernBrazil = 600_000;

/** Brazil's islands end at 28.8° W. Other small numbers are metres of a local grid. */
const isInDegrees = (lon: number, lat: number) => lon < -28 && lon >= -180 && Math.abs(lat) <= 90;

/** Which of the usual headerless layouts the numbers of the first rows look like. */
export function guessColumnLayout(rows: readonly string[][]): ColumnMapping {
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
  if (second > 1_000_000 && third < 1_000_000) return { name: 0, n: 1, e: 2, h: 3, code: 4 };
  const isNorthFirst = third > aboveNorthernBrazil && second > aboveAnyHeight && second < aboveNorthernBrazil;
  if (isEasting(third) && isNorthFirst) return { name: 0, n: 1, e: 2, h: 3, code: 4 };
  return { name: 0, e: 1, n: 2, h: 3, code: 4 };
}

/** Collectors that write the code behind the name leave its column empty where no point has one. */
function guessBesideGap(rows: readonly string[][]): ColumnMapping {
  const hasGap = rows.length > 0 && rows.every((cells) => cells.length > 3 && cells[1]?.trim() === '');
  if (!hasGap) return guessColumnLayout(rows);
  const { name, ...others } = guessColumnLayout(rows.map((cells) => cells.toSpliced(1, 1)));
  return { name, ...Object.fromEntries(mappedColumns(others).map(([field, column]) => [field, column + 1])) };
}

/**
 * Whether the two numbers of a point without headings could also be northing and easting: near the equator both have
 * the same size, and in a total station's own grid, where most instruments write the northing first.
 */
export function mayBeExchanged({ e, n }: PlaneVertex): boolean {
  if (Math.abs(e) < leastEasting && Math.abs(n) < leastEasting) return true;
  return isEasting(n) && n <= aboveNorthernBrazil && e > aboveAnyHeight && e < aboveNorthernBrazil;
}

// --- Whether the columns are right ---

const isNumber = (value: RawValue) => Number.isFinite(parseLocaleNumber(value));

const isDecimal = (value: RawValue) => isNumber(value) && /[.,]/.test(String(value));

/** Whether the mapped coordinate cells of a row read as numbers, so that it is a point and no header. */
function holdsCoordinates(row: RawPoint): boolean {
  return (isNumber(row.e) && isNumber(row.n)) || (isNumber(row.lat) && isNumber(row.lon));
}

/** No place at all, a latitude in whole degrees, or a northing of UTM size without an easting of that size. */
function isMisplaced(row: RawPoint): boolean {
  if (!holdsCoordinates(row)) return true;
  const metres = [row.e, row.n].map((value) => Math.abs(parseLocaleNumber(value)));
  if (metres.some(Number.isNaN)) return !isDecimal(row.lat);
  return Math.max(...metres) > largestEasting && Math.min(...metres) < aboveAnyHeight;
}

/** Also wrong is a guess that names a point by one of its coordinates, or takes one for its height. */
function isMisread(row: RawPoint): boolean {
  if (isMisplaced(row)) return true;
  if (row.lat !== undefined) return isDecimal(row.name);
  // "M-01;12;-23.0012;-50.8012": a code stands before degrees.
  if (parseLocaleNumber(row.h) < belowAnyGround) return true;
  // "MARCO 1 512000.1 7456000.4" has one column more than it seems.
  if (Math.abs(parseLocaleNumber(row.h)) > aboveAnyHeight) return true;
  const isNamedByCoordinate = isNumber(row.name) && /[.,]|\d{6}/.test(String(row.name));
  return isNamedByCoordinate && [row.e, row.n].some((metres) => parseLocaleNumber(metres) < aboveAnyHeight);
}

// --- Rows as points ---

const columnIndex = (column: number | string | undefined) =>
  typeof column === 'string' ? Number.parseInt(column, 10) : column;

/** Columns as numbers, so that a hundred thousand rows don't each read them again. */
export function mappedColumns(mapping: ColumnMapping): [PointField, number][] {
  return (Object.entries(mapping) as [PointField, number | string][])
    .map(([field, column]): [PointField, number] => [field, columnIndex(column) ?? Number.NaN])
    .filter(([, column]) => Number.isInteger(column));
}

export function mapRowToRawPoint(cells: readonly string[], mapping: ColumnMapping): RawPoint {
  return rawPointOf(cells, mappedColumns(mapping));
}

export function rawPointOf(cells: readonly string[], columns: readonly [PointField, number][]): RawPoint {
  const point: RawPoint = {};
  for (const [field, column] of columns) point[field] = cells[column];
  return point;
}

/** Two separators of thousands, which only a northing in metres has. */
const groupedNorthing = /^\d{1,2}([.,])\d{3}\1\d{3}(?!\d)/;

/** "512 345,678 m" as some spreadsheets show it. */
const plainMetres = (text: string) => text.replace(/(?<=\d)\s(?=\d{3})/g, '').replace(/\s*m$/, '');

/** Spreadsheets group thousands: beside "7.456.123" the easting "512.345" is none of 512 m. */
export function ungroupThousands(row: RawPoint): RawPoint {
  if (typeof row.n !== 'string') return row;
  const separator = groupedNorthing.exec(row.n)?.[1];
  if (!separator && !/\d[\sm]/.test(row.n)) return row;
  const ungroup = (value: RawValue) =>
    typeof value === 'string' ? plainMetres(separator ? value.replaceAll(separator, '') : value) : value;
  return { ...row, e: ungroup(row.e), n: ungroup(row.n), h: ungroup(row.h) };
}
