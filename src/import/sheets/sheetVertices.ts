import type { ImportedBoundary, SurveyPoint } from '../../core/records';
import { untoldSolution } from '../../core/survey/gnssSolution';
import { findToldMethod } from '../../core/survey/positioningMethods';
import { trimOrNone } from '../../core/texts';
import { noticeMissingHeight, pickWorseSigma, setHeight } from '../normalize';
import type { SkippedRow } from '../rawPoints';
import type { ImportIssue, ImportOptions, OdsSheetOption } from '../results';
import { normalizeOdsLabel, type OdsCell, type OdsSheet, odsCellNumber, odsCellText } from './odsSheets';

/** Tables of points in spreadsheets, whose rows also say what lies along the side from each vertex to the next. */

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
export type OdsLayout = Record<OdsField, RegExp>;

/** The cells of a row by what their columns are about. */
export type PointCells = { [field in OdsField]?: OdsCell };

export interface PointTableRow {
  /** As the spreadsheet counts: from 1. */
  number: number;
  cells: PointCells;
}

export const textOfCell = (cell: OdsCell | undefined) => odsCellText(cell).trim();

const textOrNone = (cell: OdsCell | undefined) => trimOrNone(odsCellText(cell));

/** The rows below the first one that names the columns of names and coordinates; none where no row does. */
export function findPointTable(sheet: OdsSheet, layout: OdsLayout): PointTableRow[] | undefined {
  for (const [i, { cells }] of sheet.rows.entries()) {
    const labels = Array.from(cells, (cell) => normalizeOdsLabel(odsCellText(cell)));
    const columns = (Object.entries(layout) as [OdsField, RegExp][])
      .map(([field, label]) => ({ field, column: labels.findIndex((text) => label.test(text)) }))
      .filter(({ column }) => column >= 0);
    const isHeader = ['name', 'e', 'n'].every((wanted) => columns.some(({ field }) => field === wanted));
    if (!isHeader) continue;
    return sheet.rows.slice(i + 1).map((row) => ({
      number: row.index + 1,
      cells: Object.fromEntries(columns.map(({ field, column }) => [field, row.cells[column]])),
    }));
  }
  return undefined;
}

/** A vertex and the side that leaves it. */
export interface SheetVertex {
  point: SurveyPoint;
  edge: Omit<ImportedBoundary, 'fromPointId' | 'toPointId'>;
}

export interface SheetVertices {
  rows: SheetVertex[];
  warnings: ImportIssue[];
  errors: ImportIssue[];
  skipped: SkippedRow[];
}

interface TableReading {
  sheetName: string;
  coordinateKind: 'UTM' | 'geográficas';
  /** Where a row lies, in metres (NaN where it can't be read), and its texts as they stand; nothing for a blank row. */
  locate: (cells: PointCells) => { e: number; n: number; raw: SkippedRow } | undefined;
}

/** The vertices of a table, and why others can't be used. */
export function readPointTable(
  table: readonly PointTableRow[],
  { sheetName, coordinateKind, locate }: TableReading,
): SheetVertices {
  const read: SheetVertices = { rows: [], warnings: [], errors: [], skipped: [] };
  const idStart = `ods_${sheetName.replace(/[^\p{L}\p{N}]+/gu, '_')}`;
  for (const { number, cells } of table) {
    const place = locate(cells);
    if (!place) continue;
    const { e, n, raw } = place;
    const name = textOfCell(cells.name);
    if (!name || !Number.isFinite(e) || !Number.isFinite(n)) {
      read.skipped.push(raw);
      read.errors.push({
        code: name ? 'INVALID_NUMBER' : 'MISSING_NAME',
        message: `Linha ${number}: vértice ou coordenadas ${coordinateKind} inválidos.`,
        pointName: name || undefined,
        row: number,
      });
      continue;
    }
    if (!Number.isFinite(odsCellNumber(cells.h))) read.warnings.push(noticeMissingHeight(name, number));
    const id = `${idStart}_${read.rows.length}`;
    read.rows.push({ point: buildPoint({ id, name, e, n }, cells), edge: readSide(cells) });
  }
  return read;
}

function buildPoint(
  place: Pick<SurveyPoint, 'id' | 'name' | 'e' | 'n'>,
  { h, positioningMethod, ...cells }: PointCells,
): SurveyPoint {
  const [sigmaE, sigmaN, sigmaH] = [cells.sigmaE, cells.sigmaN, cells.sigmaH].map((cell) => {
    const sigma = odsCellNumber(cell);
    return Number.isFinite(sigma) ? sigma : undefined;
  });
  const point: SurveyPoint = {
    ...place,
    h: 0,
    solution: untoldSolution,
    pdop: 0,
    hrms: pickWorseSigma(sigmaE, sigmaN),
    vrms: Math.abs(sigmaH ?? 0),
    sigmaE,
    sigmaN,
    sigmaH,
  };
  const method = textOrNone(positioningMethod);
  // "RTK" is no code, but tells which ones fit. A mistyped code stays, to be named to the user.
  if (method && findToldMethod({ ...point, methodWord: method })) point.methodWord = method;
  else point.positioningMethod = method;
  setHeight(point, odsCellNumber(h));
  return point;
}

const readSide = (cells: PointCells): SheetVertex['edge'] => ({
  confrontante: textOrNone(cells.confrontante),
  boundaryType: textOrNone(cells.boundaryType),
  neighborCns: textOrNone(cells.neighborCns),
  neighborMatricula: textOrNone(cells.neighborMatricula),
});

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

/** A table of UTM coordinates that names no system. */
export function readFlatPointSheet(sheet: OdsSheet, options: ImportOptions): PointSheet | undefined {
  const table = findPointTable(sheet, flatLayout);
  if (!table) return undefined;
  const vertices = readPointTable(table, {
    sheetName: sheet.name,
    coordinateKind: 'UTM',
    locate(cells) {
      const [e, n] = [odsCellNumber(cells.e), odsCellNumber(cells.n)];
      if (!textOfCell(cells.name) && !Number.isFinite(e) && !Number.isFinite(n)) return undefined;
      const fields = ['name', 'e', 'n', 'h', 'sigmaE', 'sigmaN', 'sigmaH', 'positioningMethod'] as const;
      return { e, n, raw: Object.fromEntries(fields.map((field) => [field, textOfCell(cells[field])])) };
    },
  });
  return {
    layout: 'topocad-flat',
    name: sheet.name,
    ...vertices,
    coordinateSystem: options.coordSystem,
    needsCoordinateSystem: options.coordSystem === undefined,
  };
}

/** What was read of one sheet. */
export interface PointSheet extends SheetVertices {
  layout: OdsSheetOption['layout'];
  name: string;
  coordinateSystem?: string;
  needsCoordinateSystem: boolean;
}
