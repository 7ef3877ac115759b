import type { PlaneVertex } from '../core/ringGeometry';
import { isEasting, isNorthing, leastEasting } from '../core/utmCoordinates';
import { isPlausibleVertexName } from './cadAttributes';
import { hasCoordinates, listNameColumns, mapHeaderColumns, normalizeHeader } from './columnHeadings';
import { parseLocaleNumber } from './parseLocaleNumber';
import type { ColumnMapping, ImportOptions, PointField, RawPoint, RawValue } from './results';
import { type AngleNotation, findAngleNotation, isParted, readAngles, toDecimalText } from './writtenAngles';

/** Metres: what is less is the height of a point, not its easting or northing. */
const aboveAnyHeight = 10_000;
const largestEasting = 1_000_000;
/** Metres; Brazil's longitudes are less. */
const belowAnyGround = -28;

/** Columns that name the list's datum or zone. */
const systemColumn = /fuso|^zona|zone|datum|epsg|srid|^crs|^cs_name|^sistema|^srs$|coord\w*_system/;

/** What the mapping form doesn't ask for; a header names it even where the coordinates have odd names. */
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

/** Whatever texts stand beside them: no header has an easting and a northing. */
function holdsMetres(cells: readonly string[]): boolean {
  const numbers = cells.filter((cell) => /^\d[\d.,]*$/.test(cell.trim())).map(parseLocaleNumber);
  return numbers.some(isEasting) && numbers.some((number) => number > largestEasting && isNorthing(number));
}

export function isHeaderRow(cells: readonly string[]): boolean {
  const filled = cells.map((cell) => cell.trim()).filter(Boolean);
  if (holdsMetres(filled)) return false;
  const numeric = filled.filter(isParted).length;
  const text = filled.length - numeric;
  return text > 0 && numeric <= text;
}

/** Brazil ends at 33.8° S and begins at 34.8° W: what is farther from zero is the longitude. */
const southernmostLatitude = -34;

/** Brazil's islands end at 28.8° W. Other small numbers are metres of a local grid. */
const isInDegrees = (lon: number, lat: number) => lon < -28 && lon >= -180 && Math.abs(lat) <= 90;

/** Metres; Brazil ends 583 km north of the equator. */
const aboveNorthernBrazil = 600_000;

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
  const hasGap = rows.length > 0 && rows.every((cells) => cells.length > 3 && !cells[1]!.trim());
  if (!hasGap) return guessColumnLayout(rows);
  const { name, ...others } = guessColumnLayout(rows.map(([first, , ...rest]) => [first!, ...rest]));
  return { name, ...Object.fromEntries(mappedColumns(others).map(([field, column]) => [field, column + 1])) };
}

/**
 * Whether the two numbers of a point without headings may as well be the other way round: near the equator, and in a
 * total station's own grid, which most instruments write northing first.
 */
export function mayBeExchanged({ e, n }: PlaneVertex): boolean {
  if (Math.abs(e) < leastEasting && Math.abs(n) < leastEasting) return true;
  return isEasting(n) && n <= aboveNorthernBrazil && e > aboveAnyHeight && e < aboveNorthernBrazil;
}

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

/** The first of them, a coordinate itself, would name the points, and a height would be one of their coordinates. */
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

const filledCells = (cells: readonly string[]) => cells.filter((cell) => cell.trim());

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

/** A title that names coordinates: in a list set out with blanks its words don't tell which column is whose. */
function isUnalignedHeader(title: readonly string[] | undefined): boolean {
  return title?.length === 1 && mapHeaderColumns(title[0]!.split(/\s+/)).hasCoordinates;
}

interface ListLayout {
  titleLines: number;
  header?: string[];
  /** Without coordinates when the user has to say which columns hold them. */
  columnMapping: ColumnMapping;
  /** Columns that name datum or zone. */
  systemColumns: number[];
  /** How latitudes and longitudes are written that are no decimal degrees. */
  angles?: AngleNotation;
}

/** Tells from the first rows where a list begins and what its columns mean. */
export function findListLayout(
  rows: readonly string[][],
  { headerRow, columnMapping: given }: ImportOptions,
): ListLayout {
  const titleLines = headerRow === undefined ? countTitleLines(rows) : 0;
  const firstRow = completeHeader(rows[titleLines] ?? [], rows[titleLines - 1]);
  // A point with a text column looks like a header; once its columns are known, its coordinates tell.
  const isPointAfterAll =
    given && headerRow === undefined && holdsCoordinates(mapRowToRawPoint(firstRow, given));
  const hasHeader = !isPointAfterAll && (headerRow !== undefined || isHeaderRow(firstRow));
  const points = rows.slice(titleLines + (hasHeader ? 1 : 0));
  const found = {
    titleLines,
    header: hasHeader ? firstRow : undefined,
    systemColumns: hasHeader
      ? firstRow.flatMap((name, column) => (systemColumn.test(normalizeHeader(name)) ? [column] : []))
      : [],
  };
  if (given) {
    return { ...found, columnMapping: completeMapping(given, hasHeader ? firstRow : [], points) };
  }
  const sample = points.slice(0, 5).filter((cells) => filledCells(cells).length >= 2);
  if (hasHeader) {
    const named = chooseNames(mapHeaderColumns(firstRow).mapping, firstRow, points);
    const mapping = fitToNumbers(chooseSolution(named, firstRow, points), points);
    const { lat, lon } = mapping;
    const angles = findAngleNotation(
      [lat, lon].map((column) => firstRow[Number(column)] ?? ''),
      points.map((cells) => mapRowToRawPoint(cells, { lat, lon })),
    );
    const rowOf = (cells: readonly string[]) =>
      readAngles(ungroupThousands(mapRowToRawPoint(cells, mapping)), angles);
    const isWrong =
      hasCoordinates(mapping) && sample.length > 0 && sample.every((cells) => isMisplaced(rowOf(cells)));
    if (isWrong) return { ...found, columnMapping: {}, angles };
    const placed = points.filter((cells) => holdsCoordinates(rowOf(cells)));
    return { ...found, columnMapping: addNames(mapping, placed), angles };
  }
  const guess = guessBesideGap(points.map((cells) => cells.map(toDecimalText)));
  const rowsOf = (lines: readonly string[][]) =>
    lines.map((cells) => ungroupThousands(mapRowToRawPoint(cells, guess)));
  const angles = findAngleNotation([], rowsOf(points));
  const isWrong =
    isUnalignedHeader(rows[titleLines - 1]) ||
    (sample.length > 0 && rowsOf(sample).every((row) => isMisread(readAngles(row, angles))));
  return { ...found, columnMapping: isWrong ? {} : guess, angles };
}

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

const cellsOf = (column: number, points: readonly string[][]) =>
  points.map((cells) => cells[column]?.trim() ?? '').filter(Boolean);

/** Of columns whose headings all may name the points, one that counts them or is the same for all has the least to say. */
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
  { solution, ...mapping }: ColumnMapping,
  header: readonly string[],
  points: readonly string[][],
): ColumnMapping {
  const others = [...header];
  let column = solution;
  while (column !== undefined && cellsOf(Number(column), points).some((text) => !solutionWord.test(text))) {
    others[Number(column)] = '';
    column = mapHeaderColumns(others).mapping.solution;
  }
  return column === undefined ? mapping : { ...mapping, solution: column };
}

/** Under whatever header they stand, texts that tell the points apart are their names; numbers count them. */
function addNames(mapping: ColumnMapping, named: readonly string[][]): ColumnMapping {
  if (mapping.name !== undefined || named.length === 0) return mapping;
  const { code: _, ...others } = mapping;
  const taken = new Set(mappedColumns(others).map(([, column]) => column));
  const name = named[0]!.findIndex((_cell, column) => {
    const names = named.map((cells) => cells[column]?.trim() ?? '');
    return (
      !taken.has(column) &&
      new Set(names).size === names.length &&
      names.every((text, i) =>
        /^\d+$/.test(text) ? Number(text) > Number(names[i - 1] ?? -1) : isPlausibleVertexName(text),
      )
    );
  });
  return name < 0 ? mapping : { ...mapping, name };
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
