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

/** Metres. Heights are less, eastings and northings more. */
export const aboveAnyHeight = 10_000;
export const largestEasting = 1_000_000;
/** Metres that neither a precision nor a rod's height nor a PDOP reaches. */
export const leastClearHeight = 5;
/** Metres; below them most points of a survey have precisions, but no heights. */
export const largestPrecision = 0.1;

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
