import { sidesOf } from '../core/geometry/ring';
import type { ImportedBoundary, SurveyPoint } from '../core/records';
import { checkPointRanges, noticeMissingHeight, setHeight } from './normalize';
import type { readIdentificationSheet } from './odsIdentification';
import {
  normalizeOdsLabel,
  type OdsCell,
  type OdsRow,
  type OdsSheet,
  odsCellNumber,
  odsCellText,
} from './odsSheets';
import type { ImportIssue, ImportOptions, ImportResult, OdsSheetOption, SkippedRow } from './results';
import { noticeClosingRepeat } from './trimListEnd';

/** Sheets of points, whose rows also say what lies along the side from each vertex to the next. */

export type OdsField =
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
export type OdsLayout = Record<OdsField, RegExp>;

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

export type OdsColumns = { [field in OdsField]?: number };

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

export function findPointTable(sheet: OdsSheet, layout: OdsLayout): PointTable | undefined {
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

export const cellOf = (row: OdsRow, columns: OdsColumns, field: OdsField): OdsCell | undefined =>
  columns[field] === undefined ? undefined : row.cells[columns[field]];

export const cellTextOf = (row: OdsRow, columns: OdsColumns, field: OdsField) =>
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
export function addRow(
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
