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

// --- How numbers are written ---

/** How most collectors write numbers, tried first: lists have tens of thousands of them. */
const plainNumber = /^-?\d+(?:\.\d+)?$/;

/** A number in Brazilian or international notation; NaN when it cannot be read. */
export function parseLocaleNumber(value: RawValue | null): number {
  if (typeof value === 'number') return value;
  if (value && plainNumber.test(value)) return Number(value);
  let text = value?.trim();
  if (!text || text === '-' || text === '—') return Number.NaN;
  // Word processors and statistics programs write the real minus.
  if (text.startsWith('−')) text = `-${text.slice(1)}`;
  const comma = text.lastIndexOf(',');
  const point = text.lastIndexOf('.');
  if (comma > point) text = (point < 0 ? text : text.replaceAll('.', '')).replace(',', '.');
  else if (comma >= 0) text = text.replaceAll(',', '');
  // `Number` also reads words and other bases, which are no measurements.
  if (/[^\d.e+-]/i.test(text)) return Number.NaN;
  const number = Number(text);
  return Number.isFinite(number) ? number : Number.NaN;
}

/** Blanks between thousands and a unit behind: "512 345,678 m" as some spreadsheets show it. */
const hasBlanksOrUnit = /\d[\sm]/;
const plainMetres = (text: string) => text.replace(/(?<=\d)\s(?=\d{3})/g, '').replace(/\s*m$/, '');

type Separator = '.' | ',';

const grouped: Record<Separator, RegExp> = {
  '.': /^\s*[1-9]\d{0,2}(?:\.\d{3})+(?!\d)/,
  ',': /^\s*[1-9]\d{0,2}(?:,\d{3})+(?!\d)/,
};

/** Spreadsheets group thousands: beside "7.456.123" the easting "512.345" is none of 512 m. */
export function ungroupThousands(row: RawPoint): RawPoint {
  const { e, n, h, ellipsoidalH } = row;
  if (typeof n !== 'string') return row;
  const separator = findSeparator(n);
  const isPlain = (value: RawValue) =>
    typeof value !== 'string' || !(hasBlanksOrUnit.test(value) || (separator && value.includes(separator)));
  if ([e, n, h, ellipsoidalH].every(isPlain)) return row;
  /** A number that would reach the limit has decimals: no height is 812345 m. */
  const ungroup = (value: RawValue, limit: number) => {
    if (typeof value !== 'string') return value;
    const text = plainMetres(value);
    if (!separator || !grouped[separator].test(text)) return text;
    const whole = text.replaceAll(separator, '');
    return parseLocaleNumber(whole) < limit ? whole : text;
  };
  return {
    ...row,
    e: ungroup(e, largestEasting),
    n: ungroup(n, Number.POSITIVE_INFINITY),
    h: ungroup(h, aboveAnyHeight),
    ellipsoidalH: ungroup(ellipsoidalH, aboveAnyHeight),
  };
}

/** Only a northing has two such marks; and beside a decimal comma a point can only stand between thousands. */
function findSeparator(northing: string): Separator | undefined {
  const [, twice] = /^\s*\d{1,2}([.,])\d{3}\1\d{3}(?!\d)/.exec(northing) ?? [];
  if (twice) return twice as Separator;
  return /^\s*\d+,\d+\s*$/.test(northing) ? '.' : undefined;
}

// --- What most points are like: a wrong one among them changes nothing ---

/** The value that half of the others reach: one wrong number doesn't move it, as it would the mean. */
export const middleOf = (values: readonly number[]) =>
  values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)] ?? Number.NaN;

export const areMost = <Item>(items: readonly Item[], test: (item: Item) => boolean) =>
  items.filter(test).length > items.length / 2;
