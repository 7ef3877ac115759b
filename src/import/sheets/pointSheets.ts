/*
 * Builds the import result of one table of vertices, whatever its layout. A last row that repeats
 * an earlier vertex to close the perimeter is taken off first; points, boundaries, range checks
 * and shared values all come from the rows that remain, so they agree with each other.
 */
import { sidesOf } from '../../core/geometry/ring';
import type { ImportedBoundary, SurveyPoint } from '../../core/records';
import { findWrittenClosing } from '../closingPoint';
import type { FileReading, ImportIssue } from '../results';
import { checkPointRanges, noticeClosingRepeat } from '../surveyNotices';
import type { SheetIdentification } from './odsIdentification';
import type { PointSheet, SheetVertex } from './sheetVertices';

const systemRequired: ImportIssue = {
  code: 'ODS_METADATA_PARTIAL',
  message: 'Informe o datum, o fuso UTM e o hemisfério antes de continuar.',
};

export function buildSheetResult(
  read: PointSheet,
  title: string,
  { prefilledInfo, importedSigef }: SheetIdentification,
): Omit<FileReading, 'detectedFormat'> {
  const { layout, needsCoordinateSystem } = read;
  const repeated = findWrittenClosing(read.rows.map(({ point }) => point));
  // The closing row goes together with its edge. Kept, it would add a side between two copies of
  // the same vertex.
  const rows = repeated ? read.rows.slice(0, -1) : read.rows;
  const points = rows.map(
    ({ point }): SurveyPoint =>
      // SIGEF takes no other heights.
      layout === 'sigef' ? { ...point, isEllipsoidal: true } : point,
  );
  return {
    points,
    skipped: read.skipped,
    warnings: [
      ...read.warnings,
      ...(repeated ? [noticeClosingRepeat(repeated.name)] : []),
      ...(needsCoordinateSystem ? [systemRequired] : []),
      ...checkPointRanges(points).warnings,
    ],
    errors: read.errors,
    info: { name: title },
    coordSystem: read.coordinateSystem,
    boundaries: rows.length >= 2 ? listBoundaries(rows) : undefined,
    prefilledInfo,
    importedSigef: {
      ...importedSigef,
      metodoPosicionamento: onlyValue(points.map((point) => point.positioningMethod)),
      tipoLimite: onlyValue(rows.map(({ edge }) => edge.boundaryType)),
    },
    preserveVertexNames: true,
    needsCoordinateSystem,
  };
}

/**
 * Each side takes the edge data of the vertex it starts from, so the side from A to B has the
 * confrontante written in A's row.
 */
const listBoundaries = (rows: readonly SheetVertex[]): ImportedBoundary[] =>
  sidesOf(rows).map(([{ point, edge }, next]) => ({
    fromPointId: point.id,
    toPointId: next.point.id,
    ...edge,
  }));

/** The one value that all filled entries share. */
function onlyValue(values: (string | undefined)[]): string | undefined {
  // Blanks don't count as a difference: "LA1", blank, "LA1" gives "LA1". Two different values, or
  // none at all, give undefined.
  const distinct = new Set(values.filter(Boolean));
  return distinct.size === 1 ? [...distinct][0] : undefined;
}
