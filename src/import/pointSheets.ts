/*
 * Reads flat tables of UTM coordinates and turns any sheet read as a `PointSheet` into an import
 * result. `readFlatPointSheet` finds the table by its headers and collects vertices, warnings and
 * skipped rows. `buildSheetResult` then drops a repeated closing row, derives the boundaries from
 * the remaining rows and adds the identification data. The order matters: points and boundaries
 * must come from the same shortened rows.
 */
import { sidesOf } from '../core/geometry/ring';
import { checkPointRanges } from './checkPointRanges';
import { findWrittenClosing, noticeClosingRepeat } from './closingPoint';
import type { readIdentificationSheet } from './odsIdentification';
import { type OdsSheet, odsCellNumber } from './odsSheets';
import { findPointTable, type OdsLayout, readPointTable, type SheetVertex, textOfCell } from './pointTable';
import type { SkippedRow } from './rawPoints';
import type { ImportIssue, ImportOptions, ImportResult, OdsSheetOption } from './results';

/** What was read of one sheet. */
export interface PointSheet {
  layout: OdsSheetOption['layout'];
  name: string;
  rows: SheetVertex[];
  warnings: ImportIssue[];
  errors: ImportIssue[];
  skipped: SkippedRow[];
  coordinateSystem?: string;
  /**
   * True while the user still has to give the system; `buildSheetResult` then adds a warning and
   * passes the flag on.
   */
  needsCoordinateSystem: boolean;
}

/**
 * The patterns know only capitals without accents, so headers must be in that form when they are
 * tested. Most are anchored to the whole header; "METODO POSICIONAMENTO" and "TIPO LIMITE" may
 * stand anywhere in it.
 */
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
      // A row with neither name nor coordinates is no vertex, such as a blank one. A row with just
      // one of them goes on, so that a gap in the data isn't passed over in silence here.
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

export function buildSheetResult(
  read: PointSheet,
  fileName: string,
  { prefilledInfo, importedSigef }: ReturnType<typeof readIdentificationSheet>,
): ImportResult {
  const { errors, skipped, coordinateSystem, needsCoordinateSystem } = read;
  const repeated = findWrittenClosing(read.rows.map(({ point }) => point));
  // The closing point repeats the start and is the last row, so cutting one row is enough; keeping
  // it would add a side of no length.
  const rows = repeated ? read.rows.slice(0, -1) : read.rows;
  const warnings = [...read.warnings, ...(repeated ? [noticeClosingRepeat(repeated.name)] : [])];
  if (needsCoordinateSystem) {
    warnings.push({
      code: 'ODS_METADATA_PARTIAL',
      message: 'Informe o datum, o fuso UTM e o hemisfério antes de continuar.',
    });
  }
  const points = rows.map(({ point }) => point);
  // `edge` belongs to the row where the side starts, so its values describe the way from that
  // point to the next.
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

/** The one value that all filled entries share. */
function onlyValue(values: (string | undefined)[]): string | undefined {
  // Blank entries don't count as a different value: "PG6", nothing, "PG6" gives "PG6", while two
  // different values or none at all give undefined.
  const distinct = new Set(values.filter(Boolean));
  return distinct.size === 1 ? [...distinct][0] : undefined;
}
