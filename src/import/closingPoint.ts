import { computeSideDistance } from '../core/geometry/ringGeometry';
import type { SurveyPoint } from '../core/records';
import { parseLocaleNumber, type RawPoint } from './rawPoints';
import type { ImportIssue, ImportResult } from './results';

/**
 * What ends a survey without being a vertex of its own: the first point again, which would make a side without length, or a
 * table's sums. Who measured a point twice is asked; where a table only repeats its first row it is dropped.
 */

/** Metres. Who ends a survey on its first corner measures it again this near to the first time. */
const measuredAgainM = 0.2;

export function findClosingRepeat(points: readonly SurveyPoint[]): SurveyPoint | undefined {
  const [first, last] = [points[0], points.at(-1)];
  const isRepeated = points.length > 3 && first && last && computeSideDistance(first, last) <= measuredAgainM;
  return isRepeated ? last : undefined;
}

/** The result without its last point; a side that ended there ends at the first point. */
export function dropLastPoint(result: ImportResult): ImportResult {
  const [first, last] = [result.points[0], result.points.at(-1)];
  if (!first || !last) return result;
  return {
    ...result,
    points: result.points.slice(0, -1),
    boundaries: result.boundaries
      ?.filter(({ fromPointId }) => fromPointId !== last.id)
      .map((side) => (side.toPointId === last.id ? { ...side, toPointId: first.id } : side)),
  };
}

/** Metres, along each axis. */
const writtenAgainM = 1e-4;

export function findWrittenClosing(points: readonly SurveyPoint[]): SurveyPoint | undefined {
  const [first, last] = [points[0], points.at(-1)];
  if (!first || !last || points.length < 2) return undefined;
  const isRepeated =
    Math.abs(last.e - first.e) <= writtenAgainM && Math.abs(last.n - first.n) <= writtenAgainM;
  return isRepeated ? last : undefined;
}

export const noticeClosingRepeat = (name: string): ImportIssue => ({
  code: 'DUPLICATE_CLOSING_VERTEX',
  message: `O vértice final duplicado (${name}) foi removido do fechamento do perímetro.`,
  pointName: name,
});

// --- What tables add below the points ---

const positionFields = ['e', 'n', 'lat', 'lon'] as const;

const positionOf = (row: RawPoint) => positionFields.map((field) => parseLocaleNumber(row[field]));

const nameOf = ({ name }: RawPoint) => String(name ?? '').trim();

const summaryName = /^(?:(?:sub-?)?total|soma|somat[óo]rio|m[ée]dia):?$/i;

/** Spreadsheets round what they sum up. */
const isAbout = (value: number, expected: number) =>
  Number.isNaN(value) || Math.abs(value - expected) <= Math.abs(expected) * 1e-6;

/** Area and length below the vertices of a perimeter: no points that got lost. */
const summaryLine = /^"?(?:Sistema de Coordenadas|Área Total|Perímetro)/;

export const isSummaryLine = (line: string) => summaryLine.test(line);

/** How many rows of a list are its own, without what tables add below the points, and what the user has to know of it. */
export function trimListEnd(rows: readonly RawPoint[]): { rowCount: number; notices: ImportIssue[] } {
  const notices: ImportIssue[] = [];
  const points = rows.slice(0, 1 + rows.findLastIndex((row) => !summaryName.test(nameOf(row))));
  let rowCount = rows.length;
  for (let last = rows.at(-1); last && isSummary(last, points); last = rows[rowCount - 1]) {
    rowCount--;
    const name = nameOf(last);
    notices.unshift({
      code: 'INCOMPLETE_FILE',
      message: `A linha "${name}" resume a tabela e não é um ponto: ficou de fora.`,
      pointName: name,
    });
  }
  const [first, last] = [rows[0], rows[rowCount - 1]];
  if (first && last && rowCount >= 4 && isSamePoint(first, last)) {
    notices.push(noticeClosingRepeat(nameOf(last) || `P${rowCount}`));
    rowCount--;
  }
  return { rowCount, notices };
}

/** Sum or mean of the points above: read as a point, it would lie among them or far outside the country. */
function isSummary(row: RawPoint, points: readonly RawPoint[]): boolean {
  if (points.length < 2 || !summaryName.test(nameOf(row))) return false;
  if (!positionOf(row).some(Number.isFinite)) return false;
  const columns = positionFields.map((field) => ({
    value: parseLocaleNumber(row[field]),
    // Remarks between the points have no place.
    above: points.map((point) => parseLocaleNumber(point[field])).filter(Number.isFinite),
  }));
  const sumOf = (values: readonly number[]) => values.reduce((sum, value) => sum + value, 0);
  const meanOf = (values: readonly number[]) => sumOf(values) / values.length;
  return [sumOf, meanOf].some((figureOf) =>
    columns.every(({ value, above }) => isAbout(value, figureOf(above))),
  );
}

/** Whether a row has the place of another one and, in a list with names, its name. */
function isSamePoint(row: RawPoint, other: RawPoint): boolean {
  if (nameOf(row) !== nameOf(other)) return false;
  const position = positionOf(row);
  return (
    position.some(Number.isFinite) && positionOf(other).every((value, i) => Object.is(value, position[i]))
  );
}
