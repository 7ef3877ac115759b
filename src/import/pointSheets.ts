import { sidesOf } from '../core/geometry/ring';
import type { ImportedBoundary, LatLon, SurveyPoint } from '../core/records';
import { inferUtmZone, latLonToUtm } from '../core/utmCoordinates';
import { checkPointRanges, noticeMissingHeight, setHeight } from './normalize';
import type { readIdentificationSheet } from './odsIdentification';
import {
  findLabelValue,
  normalizeOdsLabel,
  type OdsCell,
  type OdsRow,
  type OdsSheet,
  odsCellNumber,
  odsCellText,
} from './odsSheets';
import { parseLocaleNumber } from './parseLocaleNumber';
import type { ImportIssue, ImportOptions, ImportResult, OdsSheetOption, SkippedRow } from './results';
import { noticeClosingRepeat } from './trimListEnd';
import { largestAngles, parseAngle } from './writtenAngles';

/** Sheets of points in the two layouts that surveyors share: SIGEF's perimeter and the flat table. */

type OdsField =
  | 'name'
  | 'e'
  | 'n'
  | 'h'
  | 'sigmaE'
  | 'sigmaN'
  | 'sigmaH'
  | 'positioningMethod'
  | 'boundaryType'
  | 'neighborCns'
  | 'neighborMatricula'
  | 'confrontante';

/** Column labels as `normalizeOdsLabel` leaves them. */
type OdsLayout = Record<OdsField, RegExp>;

const flatLayout: OdsLayout = {
  name: /^\*?\s*VERTICE$/,
  e: /^ESTE=X$/,
  n: /^NORTE=Y$/,
  h: /^(ALTIT=Z|ALTITUDE)$/,
  sigmaE: /^SIGMA [XE]$/,
  sigmaN: /^SIGMA [YN]$/,
  sigmaH: /^SIGMA [ZH]$/,
  positioningMethod: /^MET POS$|METODO POSICIONAMENTO/,
  boundaryType: /^TIP LIM$|TIPO LIMITE/,
  neighborCns: /^CNS$/,
  neighborMatricula: /^(MATR|MATRICULA)$/,
  confrontante: /^(CONFRONTANTE|DESCRITIVO)$/,
};

/** The first coordinate is the easting or the longitude, the second the northing or the latitude. */
const sigefLayout: OdsLayout = {
  name: /^VERTICE$/,
  e: /^(E\/LONG|E|LONG)$/,
  n: /^(N\/LAT|N|LAT)$/,
  h: /^(H|ALTITUDE)$/,
  sigmaE: /^SIGMA (LONG|E)$/,
  sigmaN: /^SIGMA (LAT|N)$/,
  sigmaH: /^SIGMA [HZ]$/,
  positioningMethod: /METODO POSICIONAMENTO/,
  boundaryType: /TIPO LIMITE/,
  neighborCns: /^CNS$/,
  neighborMatricula: /^MATRICULA$/,
  confrontante: /^(DESCRITIVO|CONFRONTANTE)$/,
};

type OdsColumns = { [field in OdsField]?: number };

interface PointTable {
  columns: OdsColumns;
  dataRows: OdsRow[];
}

interface OdsPointRow {
  point: SurveyPoint;
  edge: Omit<ImportedBoundary, 'fromPointId' | 'toPointId'>;
}

/** What was read of one sheet. */
export interface PointSheet {
  layout: OdsSheetOption['layout'];
  name: string;
  rows: OdsPointRow[];
  warnings: ImportIssue[];
  errors: ImportIssue[];
  skipped: SkippedRow[];
  coordinateSystem?: string;
  needsCoordinateSystem: boolean;
}

/** Metres within which a last vertex repeats the first. */
const closingToleranceM = 1e-4;

/** The sheet's header, as the official spreadsheet has it also when it was saved as another kind of file. */
export const isSigefHeader = (cells: readonly string[]) => {
  const labels = cells.map(normalizeOdsLabel);
  return ['VERTICE', 'E/LONG', 'N/LAT'].every((label) => labels.includes(label));
};

function findPointTable(sheet: OdsSheet, layout: OdsLayout): PointTable | undefined {
  for (const [i, { cells }] of sheet.rows.entries()) {
    const labels = Array.from(cells, (cell) => normalizeOdsLabel(odsCellText(cell)));
    const columns: OdsColumns = {};
    for (const [field, label] of Object.entries(layout) as [OdsField, RegExp][]) {
      const column = labels.findIndex((text) => label.test(text));
      if (column >= 0) columns[field] = column;
    }
    if (columns.name === undefined || columns.e === undefined || columns.n === undefined) continue;
    return { columns, dataRows: sheet.rows.slice(i + 1) };
  }
  return undefined;
}

const cellOf = (row: OdsRow, columns: OdsColumns, field: OdsField): OdsCell | undefined =>
  columns[field] === undefined ? undefined : row.cells[columns[field]];

const cellTextOf = (row: OdsRow, columns: OdsColumns, field: OdsField) =>
  odsCellText(cellOf(row, columns, field)).trim();

function makeOdsPoint(
  id: string,
  position: { e: number; n: number },
  row: OdsRow,
  columns: OdsColumns,
): SurveyPoint {
  const finiteNumber = (field: OdsField) => {
    const number = odsCellNumber(cellOf(row, columns, field));
    return Number.isFinite(number) ? number : undefined;
  };
  const [sigmaE, sigmaN, sigmaH] = [finiteNumber('sigmaE'), finiteNumber('sigmaN'), finiteNumber('sigmaH')];
  const point: SurveyPoint = {
    id,
    name: cellTextOf(row, columns, 'name'),
    e: position.e,
    n: position.n,
    h: 0,
    solution: 'Desconhecido',
    pdop: 0,
    hrms: Math.max(Math.abs(sigmaE ?? 0), Math.abs(sigmaN ?? 0)),
    vrms: Math.abs(sigmaH ?? 0),
    sigmaE,
    sigmaN,
    sigmaH,
    positioningMethod: cellTextOf(row, columns, 'positioningMethod') || undefined,
  };
  setHeight(point, odsCellNumber(cellOf(row, columns, 'h')));
  return point;
}

/** Adds a row with its position, or says why it cannot be used. */
function addRow(
  read: PointSheet,
  row: OdsRow,
  columns: OdsColumns,
  position: { e: number; n: number },
  raw: SkippedRow,
  coordinateKind: 'UTM' | 'geográficas',
) {
  const name = cellTextOf(row, columns, 'name');
  const rowNumber = row.index + 1;
  if (!name || !Number.isFinite(position.e) || !Number.isFinite(position.n)) {
    read.skipped.push(raw);
    read.errors.push({
      code: name ? 'INVALID_NUMBER' : 'MISSING_NAME',
      message: `Linha ${rowNumber}: vértice ou coordenadas ${coordinateKind} inválidos.`,
      pointName: name || undefined,
      row: rowNumber,
    });
    return;
  }
  if (!Number.isFinite(odsCellNumber(cellOf(row, columns, 'h')))) {
    read.warnings.push(noticeMissingHeight(name, rowNumber));
  }
  const id = `ods_${read.name.replace(/[^\p{L}\p{N}]+/gu, '_')}_${read.rows.length}`;
  const edgeText = (field: OdsField) => cellTextOf(row, columns, field) || undefined;
  read.rows.push({
    point: makeOdsPoint(id, position, row, columns),
    edge: {
      confrontante: edgeText('confrontante'),
      boundaryType: edgeText('boundaryType'),
      neighborCns: edgeText('neighborCns'),
      neighborMatricula: edgeText('neighborMatricula'),
    },
  });
}

export function readFlatPointSheet(sheet: OdsSheet, options: ImportOptions): PointSheet | undefined {
  const table = findPointTable(sheet, flatLayout);
  if (!table) return undefined;
  const { columns, dataRows } = table;
  const read: PointSheet = {
    layout: 'topocad-flat',
    name: sheet.name,
    rows: [],
    warnings: [],
    errors: [],
    skipped: [],
    coordinateSystem: options.coordSystem,
    needsCoordinateSystem: options.coordSystem === undefined,
  };
  for (const row of dataRows) {
    const e = odsCellNumber(cellOf(row, columns, 'e'));
    const n = odsCellNumber(cellOf(row, columns, 'n'));
    if (!cellTextOf(row, columns, 'name') && !Number.isFinite(e) && !Number.isFinite(n)) continue;
    const fields = ['name', 'e', 'n', 'h', 'sigmaE', 'sigmaN', 'sigmaH', 'positioningMethod'] as const;
    const raw = Object.fromEntries(fields.map((field) => [field, cellTextOf(row, columns, field)]));
    addRow(read, row, columns, { e, n }, raw, 'UTM');
  }
  return read;
}

function odsCellAngle(cell: OdsCell | undefined, kind: 'lat' | 'lon'): number {
  const degrees = cell?.number ?? parseAngle(odsCellText(cell), kind);
  return Math.abs(degrees) <= largestAngles[kind] ? degrees : Number.NaN;
}

export function isGeographicSheet(
  sheet: OdsSheet,
  dataRows: readonly OdsRow[],
  columns: OdsColumns,
): boolean {
  const declared = normalizeOdsLabel(findLabelValue(sheet, 'TIPO DE COORDENADA'));
  if (declared.includes('GEOGRAF')) return true;
  if (declared.includes('UTM')) return false;
  const first = dataRows.find((row) => cellTextOf(row, columns, 'name'));
  if (!first) return false;
  const endsInHemisphere = (field: OdsField) => /[NSEWLO]$/i.test(cellTextOf(first, columns, field));
  if (endsInHemisphere('e') || endsInHemisphere('n')) return true;
  return (
    Math.abs(odsCellNumber(cellOf(first, columns, 'e'))) <= 180 &&
    Math.abs(odsCellNumber(cellOf(first, columns, 'n'))) <= 90
  );
}

function normalizeZoneOption(zone: string | undefined): string | undefined {
  const [, digits, hemisphere = ''] = /^\s*(\d{1,2})\s*([NS])\s*$/i.exec(zone ?? '') ?? [];
  const number = Number(digits);
  return number >= 1 && number <= 60 ? `${number}${hemisphere.toUpperCase()}` : undefined;
}

/** The zone of the central meridian and hemisphere that the sheet names. */
function sigefSheetZone(sheet: OdsSheet, options: ImportOptions): string | undefined {
  const given = normalizeZoneOption(options.utmZone);
  if (given) return given;
  // Also "45" and "45° W": the spreadsheet knows only meridians of Brazil, all west of Greenwich.
  const written = findLabelValue(sheet, 'MERIDIANO CENTRAL').replace(/\s*(?:°|º|[wo]$).*$/i, '');
  const meridian = -Math.abs(parseLocaleNumber(written));
  const number = Math.round((meridian + 183) / 6);
  if (!(number >= 1 && number <= 60)) return undefined;
  return `${number}${normalizeOdsLabel(findLabelValue(sheet, 'HEMISFERIO')).startsWith('N') ? 'N' : 'S'}`;
}

export function readSigefPerimeterSheet(sheet: OdsSheet, options: ImportOptions): PointSheet | undefined {
  const table = findPointTable(sheet, sigefLayout);
  if (!table) return undefined;
  const { columns, dataRows } = table;
  const isGeographic = isGeographicSheet(sheet, dataRows, columns);
  const sheetZone = sigefSheetZone(sheet, options);
  const converted = isGeographic ? findConversionZone(dataRows, columns, options) : undefined;
  const zone = isGeographic ? converted?.zone : sheetZone;
  const read: PointSheet = {
    layout: 'sigef',
    name: sheet.name,
    rows: [],
    warnings: converted?.isUsed ? noticeConversion(converted, sheetZone) : [],
    errors: [],
    skipped: [],
    coordinateSystem: options.coordSystem ?? (zone ? `SIRGAS 2000 / UTM zone ${zone}` : 'SIRGAS 2000'),
    needsCoordinateSystem: !isGeographic && !zone && options.coordSystem === undefined,
  };
  for (const row of dataRows) {
    const [name, first, second, h] = (['name', 'e', 'n', 'h'] as const).map((field) =>
      cellTextOf(row, columns, field),
    );
    if (!name && !first && !second) continue;
    if (isGeographic) {
      const place = readPlace(row, columns);
      const position = place ? latLonToUtm(place.lat, place.lon, zone) : { e: Number.NaN, n: Number.NaN };
      addRow(read, row, columns, position, { name, lon: first, lat: second, h }, 'geográficas');
    } else {
      const e = odsCellNumber(cellOf(row, columns, 'e'));
      const n = odsCellNumber(cellOf(row, columns, 'n'));
      addRow(read, row, columns, { e, n }, { name, e: first, n: second, h }, 'UTM');
    }
  }
  return read;
}

/** Where a named row lies; nothing where its angles can't be read. */
function readPlace(row: OdsRow, columns: OdsColumns): LatLon | undefined {
  const lon = odsCellAngle(cellOf(row, columns, 'e'), 'lon');
  const lat = odsCellAngle(cellOf(row, columns, 'n'), 'lat');
  const isReadable = cellTextOf(row, columns, 'name') && Number.isFinite(lon) && Number.isFinite(lat);
  return isReadable ? { lat, lon } : undefined;
}

interface ConversionZone {
  zone?: string;
  isGiven: boolean;
  /** Whether any row can be converted into it. */
  isUsed: boolean;
}

/** The zone into which degrees are converted: the user's, or that of the first vertex. */
function findConversionZone(
  rows: readonly OdsRow[],
  columns: OdsColumns,
  options: ImportOptions,
): ConversionZone {
  const given = normalizeZoneOption(options.utmZone);
  const firstRow = rows.find((row) => readPlace(row, columns));
  const first = firstRow && readPlace(firstRow, columns);
  return {
    zone: given ?? (first && inferUtmZone(first.lon, first.lat)),
    isGiven: given !== undefined,
    isUsed: first !== undefined,
  };
}

function noticeConversion({ zone, isGiven }: ConversionZone, sheetZone: string | undefined): ImportIssue[] {
  const notice: ImportIssue = {
    code: 'LAT_LON_CONVERTED',
    message: `Coordenadas geográficas convertidas para UTM (zona ${zone}).`,
  };
  if (isGiven || !sheetZone || sheetZone === zone) return [notice];
  return [
    notice,
    {
      code: 'ZONE_METADATA_IGNORED',
      message: `A planilha indica fuso ${sheetZone}, mas as coordenadas geográficas correspondem ao fuso ${zone}. Usando ${zone} (derivado das coordenadas).`,
    },
  ];
}

export function buildSheetResult(
  read: PointSheet,
  fileName: string,
  { prefilledInfo, importedSigef }: ReturnType<typeof readIdentificationSheet>,
): ImportResult {
  const { errors, skipped, coordinateSystem, needsCoordinateSystem } = read;
  const repeated = findClosingRepeat(read.rows);
  const rows = repeated ? read.rows.slice(0, -1) : read.rows;
  const warnings = [...read.warnings, ...(repeated ? [noticeClosingRepeat(repeated.name)] : [])];
  if (needsCoordinateSystem) {
    warnings.push({
      code: 'ODS_METADATA_PARTIAL',
      message: 'Informe o datum, o fuso UTM e o hemisfério antes de continuar.',
    });
  }
  const points = rows.map(({ point }) => point);
  const boundaries = sidesOf(rows).map(([{ point, edge }, next]) => ({
    fromPointId: point.id,
    toPointId: next.point.id,
    ...edge,
  }));
  return {
    points,
    skipped,
    warnings: [...warnings, ...checkPointRanges(points).warnings],
    errors,
    info: { name: fileName.replace(/\.ods$/i, '') },
    detectedFormat: 'ods',
    coordSystem: coordinateSystem,
    boundaries: rows.length >= 2 ? boundaries : undefined,
    prefilledInfo,
    importedSigef: {
      ...importedSigef,
      metodoPosicionamento: onlyValue(points.map((point) => point.positioningMethod)),
      tipoLimite: onlyValue(rows.map(({ edge }) => edge.boundaryType)),
    },
    preserveVertexNames: true,
    needsCoordinateSystem,
    sourceSheet: read.name,
  };
}

/** The last vertex, where it stands on the first. */
function findClosingRepeat(rows: readonly OdsPointRow[]): SurveyPoint | undefined {
  const [first, last] = [rows[0]?.point, rows.at(-1)?.point];
  if (!first || !last || rows.length < 2) return undefined;
  const isRepeated =
    Math.abs(last.e - first.e) <= closingToleranceM && Math.abs(last.n - first.n) <= closingToleranceM;
  return isRepeated ? last : undefined;
}

/** The one value that all filled entries share. */
function onlyValue(values: (string | undefined)[]): string | undefined {
  const distinct = new Set(values.filter(Boolean));
  return distinct.size === 1 ? [...distinct][0] : undefined;
}
