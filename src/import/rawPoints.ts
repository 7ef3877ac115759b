import { parseLocaleNumber } from './parseLocaleNumber';

export type RawValue = string | number | undefined;

/** A row of a reader before normalisation. */
export type RawPoint = {
  id?: string;
  name?: RawValue;
  e?: RawValue;
  n?: RawValue;
  lat?: RawValue;
  lon?: RawValue;
  h?: RawValue;
  ellipsoidalH?: RawValue;
  code?: RawValue;
  description?: RawValue;
  solution?: RawValue;
  pdop?: RawValue;
  hrms?: RawValue;
  vrms?: RawValue;
  sigmaE?: RawValue;
  sigmaN?: RawValue;
  date?: RawValue;
  time?: RawValue;
  positioningMethod?: RawValue;
  base?: RawValue;
  baseE?: RawValue;
  baseN?: RawValue;
};

/** A row that could not become a point, with its values as read. */
export type SkippedRow = { [field: string]: RawValue };

export type PointField = Exclude<keyof RawPoint, 'id'>;

/** The 0-based column of each point field. */
export type PointColumns = { [field in PointField]?: number };

/** The same as a caller gives it, who may have the columns as text. */
export type ColumnMapping = { [field in PointField]?: number | string };

export const filledCells = (cells: readonly string[]) => cells.filter((cell) => cell.trim());

/** Columns by field, so that a hundred thousand rows don't each look them up again. */
export function mappedColumns(columns: PointColumns): [PointField, number][] {
  return (Object.entries(columns) as [PointField, number | undefined][]).flatMap(([field, column]) =>
    column === undefined ? [] : [[field, column]],
  );
}

export function mapRowToRawPoint(cells: readonly string[], columns: PointColumns): RawPoint {
  return rawPointOf(cells, mappedColumns(columns));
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
  if (!separator && hasDecimalComma.test(row.n)) return ungroupWholeMetres(row);
  if (!separator && !/\d[\sm]/.test(row.n)) return row;
  const ungroup = (value: RawValue) =>
    typeof value === 'string' ? plainMetres(separator ? value.replaceAll(separator, '') : value) : value;
  const { e, n, h, ellipsoidalH } = row;
  return { ...row, e: ungroup(e), n: ungroup(n), h: ungroup(h), ellipsoidalH: ungroup(ellipsoidalH) };
}

const hasDecimalComma = /^\s*\d+,\d+\s*$/;
const groupedMetres = /^\s*\d{1,3}(?:\.\d{3})+\s*$/;

/** Beside a decimal comma the point in "1.012" can only stand between thousands, unless no height is that large. */
function ungroupWholeMetres(row: RawPoint): RawPoint {
  const ungroup = (value: RawValue, limit: number) => {
    if (typeof value !== 'string' || !groupedMetres.test(value)) return value;
    const whole = value.replaceAll('.', '');
    return Number(whole) < limit ? whole : value;
  };
  const { e, h, ellipsoidalH } = row;
  if (![e, h, ellipsoidalH].some((value) => typeof value === 'string' && value.includes('.'))) return row;
  return {
    ...row,
    e: ungroup(e, largestEasting),
    h: ungroup(h, aboveAnyHeight),
    ellipsoidalH: ungroup(ellipsoidalH, aboveAnyHeight),
  };
}

// --- Whether a row can be a point ---

/** Metres. Heights are less, eastings and northings more. */
export const aboveAnyHeight = 10_000;
export const largestEasting = 1_000_000;

export const isNumber = (value: RawValue) => Number.isFinite(parseLocaleNumber(value));

export const isDecimal = (value: RawValue) => isNumber(value) && /[.,]/.test(String(value));

/** Whether the cells for the coordinates hold numbers: a header's don't. */
export function hasPosition(row: RawPoint): boolean {
  return (isNumber(row.e) && isNumber(row.n)) || (isNumber(row.lat) && isNumber(row.lon));
}

/** Without a position, with a latitude in whole degrees, or with a northing of UTM size beside a much smaller easting. */
export function isImpossiblePlace(row: RawPoint): boolean {
  if (!hasPosition(row)) return true;
  const metres = [row.e, row.n].map((value) => Math.abs(parseLocaleNumber(value)));
  if (metres.some(Number.isNaN)) return !isDecimal(row.lat);
  return Math.max(...metres) > largestEasting && Math.min(...metres) < aboveAnyHeight;
}
