import type { SurveyInfo, SurveyPoint } from '../../core/records';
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

export function readLandstarPointTable(document: Document, heading: string): PointRead {
  const read: PointRead = { points: [], skipped: [], heightless: [] };
  const table = findTableAfter(findFontByText(document, heading));
  const [headerRow, ...rows] = table?.tBodies[0]?.rows ?? table?.rows ?? [];
  const columns = findCoordinateColumns(headerRow);
  for (const { cells, solutionRow, qualityRow } of listPointRows(rows)) {
    const [name = ''] = cells;
    // Without one of its cells nobody knows which column a number stands in.
    if (cells.length < pointRowCells) {
      read.skipped.push({ name });
      continue;
    }
    const [e, n, h] = [cells[columns.e], cells[columns.n], cells[columns.h]];
    const place = { e: parseLandstarNumber(e), n: parseLandstarNumber(n) };
    if (!solutionRow || !qualityRow || !Number.isFinite(place.e) || !Number.isFinite(place.n)) {
      read.skipped.push({ name, e, n, h });
      continue;
    }
    const point: SurveyPoint = {
      id: `pt_${name}_${read.points.length}`,
      name,
      ...place,
      h: 0,
      ...readMoment(cells),
      ...readSolutionRow(solutionRow),
      ...readQualityRow(qualityRow),
    };
    addPoint(read, point, parseLandstarNumber(h));
  }
  return read;
}

const heightHeaders = ['H LOCAL', 'ELEVAÇÃO', 'ELEVACAO', 'H'];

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

interface PointRows {
  /** Of the row with the coordinates. */
  cells: string[];
  /** Both are missing where the report breaks off. */
  solutionRow?: HTMLTableRowElement;
  qualityRow?: HTMLTableRowElement;
}

/** The cells that a point's first row has at least. */
const pointRowCells = 8;

/** Three rows make a point. Where the first has lost cells, the two below it tell that it was one. */
function* listPointRows(rows: readonly HTMLTableRowElement[]): Generator<PointRows> {
  for (let next = 0; next < rows.length; next++) {
    const cells = dataCells(rows[next]!);
    const [solutionRow, qualityRow] = rows.slice(next + 1, next + 3);
    const areDetails = isPointDetail(solutionRow) && isPointDetail(qualityRow);
    if (cells.length < pointRowCells && !areDetails) continue;
    yield { cells, solutionRow, qualityRow };
    next += 2;
  }
}

/** Whether a row holds the solution or the quality of the point above it. */
const isPointDetail = (row: HTMLTableRowElement | undefined) =>
  [...(row?.cells ?? [])].some((cell) => /^(solução|solucao|solution|[phv]dop|[hv]rms)$/i.test(textOf(cell)));

// --- What stands behind the coordinates ---

/** Behind the name and the coordinates a point's row has its date and time. */
const firstTimeCell = 4;

function readMoment(cells: string[]): Pick<SurveyPoint, 'date' | 'time'> {
  const find = findValues(cells.slice(firstTimeCell));
  return { date: find(/^data$/i) ?? '', time: find(/^tempo$/i) ?? '' };
}

function readSolutionRow(row: HTMLTableRowElement): Pick<SurveyPoint, 'solution' | 'base'> {
  const find = findValues(dataCells(row));
  return {
    solution: readSolution(find(/^(?:solução|solucao|solution)$/i)),
    base: find(/^(?:base nome|nome base|base)$/i) ?? '',
  };
}

function readQualityRow(row: HTMLTableRowElement): Pick<SurveyPoint, 'pdop' | 'hrms' | 'vrms'> {
  const find = findValues(dataCells(row));
  const read = (label: RegExp) => orZero(parseLandstarNumber(find(label)));
  return { pdop: read(/^pdop$/i), hrms: read(/^hrms$/i), vrms: read(/^vrms$/i) };
}

/** Looks up cells that stand two by two as label and value; the last one counts. */
function findValues(cells: string[]): (label: RegExp) => string | undefined {
  const values = labelledCells(cells);
  return (label) => values.findLast(([text]) => label.test(text))?.[1];
}
