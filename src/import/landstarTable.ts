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
  const info: SurveyInfo = { name: '', coordinateSystem: '', distanceUnit: 'm', version: '', operator: '' };
  const projectTable = findTableAfter(findFontByText(document, 'Projeto'));
  for (const row of projectTable?.rows ?? []) {
    for (const [label, value] of labelledCells(dataCells(row))) {
      if (!value) continue;
      if (label === 'Nome do Projeto' || label === 'Nome projeto') info.name = value;
      else if (label.startsWith('Versão LandStar') || label === 'LandStar version') info.version = value;
      else if (label === 'Topógrafo' || label === 'Operador') info.operator = value;
      else if (label === 'Unidade de distância') info.distanceUnit = value;
    }
  }
  const systemTable = findTableAfter(
    findFontByText(document, 'Sistema de Coordenadas', 'Sistema de coordenadas'),
  );
  for (const row of systemTable?.rows ?? []) {
    const [label, name] = dataCells(row);
    if (label !== 'Nome' || name === undefined) continue;
    info.coordinateSystem = name;
    break;
  }
  return info;
}

const heightHeaders = ['H LOCAL', 'ELEVAÇÃO', 'ELEVACAO', 'H'];

/** Whether a row holds the solution or the quality of the point above it. */
function isPointDetail(row: HTMLTableRowElement | undefined): boolean {
  return (
    row !== undefined &&
    [...row.cells].some((cell) => /^(solução|solucao|solution|[phv]dop|[hv]rms)$/i.test(textOf(cell)))
  );
}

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
    const [solutionRow, qualityRow] = rows.slice(next + 1, next + rowsPerPoint);
    const cells = dataCells(row);
    const isPoint = cells.length >= pointRowCells;
    const isDamagedPoint = !isPoint && isPointDetail(solutionRow) && isPointDetail(qualityRow);
    if (isPoint) addPointOfRows(read, columns, cells, solutionRow, qualityRow);
    else if (isDamagedPoint) read.skipped.push({ name: cells[0] });
    next += isPoint || isDamagedPoint ? rowsPerPoint : 1;
  }
  return read;
}

function addPointOfRows(
  read: PointRead,
  columns: CoordinateColumns,
  cells: string[],
  solutionRow: HTMLTableRowElement | undefined,
  qualityRow: HTMLTableRowElement | undefined,
): void {
  const [name = ''] = cells;
  const [e, n, h] = [cells[columns.e], cells[columns.n], cells[columns.h]];
  const point: SurveyPoint = {
    id: `pt_${name}_${read.points.length}`,
    name,
    e: parseLandstarNumber(e),
    n: parseLandstarNumber(n),
    h: 0,
    date: '',
    time: '',
    solution: 'Desconhecido',
    pdop: 0,
    hrms: 0,
    vrms: 0,
    base: '',
  };
  if (!solutionRow || !qualityRow || !Number.isFinite(point.e) || !Number.isFinite(point.n)) {
    read.skipped.push({ name, e, n, h });
    return;
  }
  for (const [label, value] of labelledCells(cells, 4)) {
    if (label.toLowerCase() === 'data') point.date = value;
    else if (label.toLowerCase() === 'tempo') point.time = value;
  }
  for (const [label, value] of labelledCells(dataCells(solutionRow))) {
    if (/^(solução|solucao|solution)$/i.test(label)) point.solution = readSolution(value);
    else if (/^(base nome|nome base|base)$/i.test(label)) point.base = value;
  }
  for (const [label, value] of labelledCells(dataCells(qualityRow))) {
    const field = label.toLowerCase();
    if (field === 'pdop' || field === 'hrms' || field === 'vrms')
      point[field] = orZero(parseLandstarNumber(value));
  }
  addPoint(read, point, parseLandstarNumber(h));
}
