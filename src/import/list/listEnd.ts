import { parseLocaleNumber, type RawPoint } from '../rawPoints';
import type { ImportIssue } from '../results';
import { noticeClosingRepeat } from '../surveyNotices';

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

const nameOf = ({ name }: RawPoint) => String(name ?? '').trim();

const summaryName = /^(?:(?:sub-?)?total|soma|somat[óo]rio|m[ée]dia):?$/i;

/** Spreadsheets round what they sum up. */
const isAbout = (value: number, expected: number) =>
  Number.isNaN(value) || Math.abs(value - expected) <= Math.abs(expected) * 1e-6;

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

const positionFields = ['e', 'n', 'lat', 'lon'] as const;

const positionOf = (row: RawPoint) => positionFields.map((field) => parseLocaleNumber(row[field]));

/** Whether a row has the place of another one and, in a list with names, its name. */
function isSamePoint(row: RawPoint, other: RawPoint): boolean {
  if (nameOf(row) !== nameOf(other)) return false;
  const position = positionOf(row);
  return (
    position.some(Number.isFinite) && positionOf(other).every((value, i) => Object.is(value, position[i]))
  );
}

/** Area and length below the vertices of a perimeter: no points that got lost. */
const summaryLine = /^"?(?:Sistema de Coordenadas|Área Total|Perímetro)/;

export const isSummaryLine = (line: string) => summaryLine.test(line);
