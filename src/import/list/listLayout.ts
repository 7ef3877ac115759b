import { isEasting, isNorthing } from '../../core/systems/utmZones';
import {
  type ColumnMapping,
  filledCells,
  hasPosition,
  isNumber,
  largestEasting,
  mappedColumns,
  mapRowToRawPoint,
  type PointColumns,
  type PointField,
  parseLocaleNumber,
} from '../rawPoints';
import type { ImportOptions } from '../results';
import { findAngleNotation, isParted, type ListColumns } from '../writtenAngles';
import { mapHeaderColumns, normalizeHeader } from './columnHeadings';
import { guessColumns } from './guessColumns';
import { findNamedColumns, fitToNumbers } from './namedColumns';

export interface ListLayout extends ListColumns {
  /** How many lines stand above the points: titles and the header. */
  firstPoint: number;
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
  const firstPoint = titleLines + (hasHeader ? 1 : 0);
  return {
    firstPoint,
    header,
    systemColumns: listSystemColumns(header),
    ...findColumns(given, header, rows.slice(firstPoint), rows[titleLines - 1]),
  };
}

function findColumns(
  given: PointColumns | undefined,
  header: readonly string[] | undefined,
  points: readonly string[][],
  title: readonly string[] | undefined,
): ListColumns {
  if (given) {
    const columnMapping = completeMapping(given, header ?? [], points);
    const rows = points.map((cells) => mapRowToRawPoint(cells, columnMapping));
    return { columnMapping, angles: findAngleNotation([], rows) };
  }
  if (header) return findNamedColumns(header, points);
  return guessColumns(points, !isUnalignedHeader(title));
}

const listSystemColumns = (header: readonly string[] = []) =>
  header.flatMap((heading, column) => (systemHeading.test(normalizeHeader(heading)) ? column : []));

const systemHeading =
  /fuso|^mc$|^meridiano|^zona|zone|datum|epsg|srid|^crs|^cs_name|^sistema|^srs$|coord\w*_system/;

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
  if (holdsMetres(filled) || filled.filter((cell) => exactDegrees.test(cell)).length > 1) return false;
  // Spreadsheets write "5,12E+05" in narrow columns.
  const numeric = filled.filter((cell) => isParted(cell) || isNumber(cell)).length;
  const text = filled.length - numeric;
  return text > 0 && numeric <= text;
}

const exactDegrees = /^[^a-z]*\d[.,]\d{4,}\D{0,3}$/i;

/** Whether an easting and a northing are among the cells: then they are no header, whatever texts stand beside them. */
function holdsMetres(cells: readonly string[]): boolean {
  const numbers = cells.filter((cell) => /^\d[\d.,]*$/.test(cell.trim())).map(parseLocaleNumber);
  return numbers.some(isEasting) && numbers.some((number) => number > largestEasting && isNorthing(number));
}

/** A title that names coordinates: in a list set out with blanks its words don't tell which column is whose. */
function isUnalignedHeader([text, ...others]: readonly string[] = []): boolean {
  return text !== undefined && others.length === 0 && mapHeaderColumns(text.split(/\s+/)).hasCoordinates;
}
