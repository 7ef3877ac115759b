import type { SurveyInfo, SurveyPoint } from '../core/records';
import {
  addPoint,
  dataCells,
  findFontByText,
  findTableAfter,
  labelledCells,
  orZero,
  type PointRead,
  parseLandstarNumber,
  readSolution,
  textOf,
} from './landstarHtml';

/** The layouts with one table for all points: later reports of LandStar 7, and LandStar 8. */

/** Rows of one point in the table layouts: coordinates, solution and base, quality. */
const rowsPerPoint = 3;

/** Cells that make a row the first of a point. */
const pointRowCells = 8;

export function readLandstarInfo(document: Document): SurveyInfo {
  const values = rowsAfter(findFontByText(document, 'Projeto'))
    .flatMap((row) => labelledCells(dataCells(row)))
    .filter(([, value]) => value);
  const find = (label: RegExp) => values.findLast(([text]) => label.test(text))?.[1];
  const system = rowsAfter(findFontByText(document, 'Sistema de Coordenadas', 'Sistema de coordenadas'))
    .map(dataCells)
    .find(([label, name]) => label === 'Nome' && name !== undefined);
  return {
    name: find(/^Nome (?:do Projeto|projeto)$/) ?? '',
    coordinateSystem: system?.[1] ?? '',
    distanceUnit: find(/^Unidade de distância$/) ?? 'm',
    version: find(/^Versão LandStar|^LandStar version$/) ?? '',
    operator: find(/^(?:Topógrafo|Operador)$/) ?? '',
  };
}

const rowsAfter = (heading: Element | undefined) => [...(findTableAfter(heading)?.rows ?? [])];

const heightHeaders = ['H LOCAL', 'ELEVAÇÃO', 'ELEVACAO', 'H'];

/** Whether a row holds the solution or the quality of the point above it. */
const isPointDetail = (row: HTMLTableRowElement) =>
  [...row.cells].some((cell) => /^(solução|solucao|solution|[phv]dop|[hv]rms)$/i.test(textOf(cell)));

const rowsOfTable = (table: HTMLTableElement) => [...(table.tBodies[0]?.rows ?? table.rows)];

interface CoordinateColumns {
  e: number;
  n: number;
  h: number;
}

function findCoordinateColumns(headerRow: HTMLTableRowElement | undefined): CoordinateColumns {
  const columns = { e: 1, n: 2, h: 3 };
  for (const [column, cell] of [...(headerRow?.cells ?? [])].entries()) {
    // "N (m)" names the column as "N" does.
    const header = textOf(cell)
      .replace(/\s*\(m\)$/i, '')
      .toUpperCase();
    if (header === 'E') columns.e = column;
    else if (header === 'N') columns.n = column;
    else if (heightHeaders.includes(header)) columns.h = column;
  }
  return columns;
}

export function readLandstarPointTable(document: Document, heading: string): PointRead {
  const read: PointRead = { points: [], skipped: [], heightless: [] };
  const table = findTableAfter(findFontByText(document, heading));
  const rows = table ? rowsOfTable(table) : [];
  const columns = findCoordinateColumns(rows[0]);
  let next = 1;
  for (let row = rows[next]; row; row = rows[next]) {
    const details = rows.slice(next + 1, next + rowsPerPoint);
    const cells = dataCells(row);
    const isPoint = cells.length >= pointRowCells;
    const isDamagedPoint = !isPoint && details.length === 2 && details.every(isPointDetail);
    if (isPoint) readPoint(read, cells, { columns, details });
    else if (isDamagedPoint) read.skipped.push({ name: cells[0] });
    next += isPoint || isDamagedPoint ? rowsPerPoint : 1;
  }
  return read;
}

interface PointSurroundings {
  columns: CoordinateColumns;
  /** The rows below the point's own: its solution, then its quality. */
  details: readonly HTMLTableRowElement[];
}

function readPoint(read: PointRead, cells: string[], { columns, details }: PointSurroundings): void {
  const [name = ''] = cells;
  const [e, n, h] = [cells[columns.e], cells[columns.n], cells[columns.h]];
  const place = { e: parseLandstarNumber(e), n: parseLandstarNumber(n) };
  const [solutionRow, qualityRow] = details;
  if (!solutionRow || !qualityRow || !Number.isFinite(place.e) || !Number.isFinite(place.n)) {
    read.skipped.push({ name, e, n, h });
    return;
  }
  const times = findValues(cells.slice(firstTimeCell));
  const solution = findValues(dataCells(solutionRow));
  const quality = findValues(dataCells(qualityRow));
  const written = solution(/^(?:solução|solucao|solution)$/i);
  const point: SurveyPoint = {
    id: `pt_${name}_${read.points.length}`,
    name,
    ...place,
    h: 0,
    date: times(/^data$/i) ?? '',
    time: times(/^tempo$/i) ?? '',
    solution: readSolution(written),
    pdop: orZero(parseLandstarNumber(quality(/^pdop$/i))),
    hrms: orZero(parseLandstarNumber(quality(/^hrms$/i))),
    vrms: orZero(parseLandstarNumber(quality(/^vrms$/i))),
    base: solution(/^(?:base nome|nome base|base)$/i) ?? '',
  };
  addPoint(read, point, parseLandstarNumber(h));
}

/** Behind the name and the coordinates a point's row has its date and time. */
const firstTimeCell = 4;

/** Looks up cells that stand two by two as label and value; the last one counts. */
function findValues(cells: string[]): (label: RegExp) => string | undefined {
  const values = labelledCells(cells);
  return (label) => values.findLast(([text]) => label.test(text))?.[1];
}
