import { isEasting, isNorthing } from '../core/utmRanges';
import { isPlausibleVertexName } from './cadAttributes';
import { hasCoordinates, listNameColumns, mapHeaderColumns, normalizeHeader } from './columnHeadings';
import { filledCells, guessColumns, isInDegrees, type ListColumns, takeSample } from './guessColumns';
import { parseLocaleNumber } from './parseLocaleNumber';
import {
  aboveAnyHeight,
  hasPosition,
  isImpossiblePlace,
  isNumber,
  largestEasting,
  mappedColumns,
  mapRowToRawPoint,
  ungroupThousands,
} from './rawPoints';
import type { ColumnMapping, ImportOptions, PointColumns, PointField } from './results';
import { findAngleNotation, isParted, readAngles } from './writtenAngles';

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
  { headerRow, columnMapping }: ImportOptions,
): ListLayout {
  const given = columnMapping && readColumnNumbers(columnMapping);
  const titleLines = headerRow === undefined ? countTitleLines(rows) : 0;
  const firstRow = completeHeader(rows[titleLines] ?? [], rows[titleLines - 1]);
  // A point with many texts looks like a header. Where its columns are known, its coordinates tell that it is none.
  const isPoint = given !== undefined && hasPosition(mapRowToRawPoint(firstRow, given));
  const hasHeader = headerRow !== undefined || (isHeaderRow(firstRow) && !isPoint);
  const header = hasHeader ? firstRow : undefined;
  const points = rows.slice(titleLines + (hasHeader ? 1 : 0));
  return {
    titleLines,
    header,
    systemColumns: [...(header ?? []).keys()].filter((column) =>
      systemColumn.test(normalizeHeader(header?.[column] ?? '')),
    ),
    ...findColumns(given, header, points, rows[titleLines - 1]),
  };
}

function findColumns(
  given: PointColumns | undefined,
  header: readonly string[] | undefined,
  points: readonly string[][],
  title: readonly string[] | undefined,
): ListColumns {
  if (given) return { columnMapping: completeMapping(given, header ?? [], points) };
  if (header) return findNamedColumns(header, points);
  return isUnalignedHeader(title) ? { columnMapping: {} } : guessColumns(points);
}

const systemColumn = /fuso|^zona|zone|datum|epsg|srid|^crs|^cs_name|^sistema|^srs$|coord\w*_system/;

const readColumnNumbers = (given: ColumnMapping): PointColumns =>
  Object.fromEntries(
    Object.entries(given)
      .map(([field, column]) => [field, Number.parseInt(String(column), 10)] as const)
      .filter(([, column]) => Number.isInteger(column)),
  );

/** The user's columns with the measurements that the header names. */
function completeMapping(
  given: PointColumns,
  header: readonly string[],
  points: readonly string[][],
): PointColumns {
  const chosen = new Set(mappedColumns(given).map(([, column]) => column));
  const { mapping } = mapHeaderColumns(header);
  const measured = measuredFields.flatMap((field) => {
    const column = mapping[field];
    return column === undefined || chosen.has(column) ? [] : [[field, column]];
  });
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
    [lat, lon].flatMap((column) => (column === undefined ? [] : (header[column] ?? []))),
    points.map((cells) => mapRowToRawPoint(cells, { lat, lon })),
  );
  const readRow = (cells: readonly string[]) =>
    readAngles(ungroupThousands(mapRowToRawPoint(cells, mapping)), angles);
  const sample = takeSample(points).map(readRow);
  const isWrong = hasCoordinates(mapping) && sample.length > 0 && sample.every(isImpossiblePlace);
  if (isWrong) return { columnMapping: {}, angles };
  const placed = points.filter((cells) => hasPosition(readRow(cells)));
  return { columnMapping: addNames(mapping, placed), angles };
}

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
  mapping: PointColumns,
  header: readonly string[],
  points: readonly string[][],
): PointColumns {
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
  { solution: _, ...mapping }: PointColumns,
  header: readonly string[],
  points: readonly string[][],
): PointColumns {
  const solution = findSolutionColumn(header, points);
  return solution === undefined ? mapping : { ...mapping, solution };
}

function findSolutionColumn(header: readonly string[], points: readonly string[][]): number | undefined {
  const { solution } = mapHeaderColumns(header).mapping;
  if (solution === undefined) return undefined;
  const isSolution = cellsOf(solution, points).every((text) => solutionWord.test(text));
  return isSolution ? solution : findSolutionColumn(header.with(solution, ''), points);
}

/** Many call longitude and latitude "X" and "Y" too, and surveyors often count X northwards: the numbers tell. */
function fitToNumbers(mapping: PointColumns, points: readonly string[][]): PointColumns {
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
function fitDegreesToNumbers(mapping: PointColumns, points: readonly string[][]): PointColumns {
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
function addNames(mapping: PointColumns, points: readonly string[][]): PointColumns {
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
