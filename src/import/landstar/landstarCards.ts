import type { SurveyInfo, SurveyPoint } from '../../core/records';
import {
  addPoint,
  oldLayoutFonts,
  orZero,
  type PointRead,
  parseLandstarNumber,
  readSolution,
  textOf,
} from './landstarHtml';

/** The oldest layout, which has a table for each point. */

type LabelledValue = [label: string, value: string];

const isPointTable = (values: Map<string, string>) =>
  values.has('Base') && !values.has('Formato de Coordenada');

export function readLandstar7Info(document: Document): SurveyInfo {
  // The "Nome" of a point is none of the coordinate system.
  const pairs = [...document.querySelectorAll<HTMLTableElement>('table.gridtable')]
    .filter((table) => !isPointTable(readKeyValueTable(table)))
    .flatMap(({ rows }) => Array.from(rows, readHeadedRow))
    .filter((pair) => pair !== undefined);
  const firstOf = (...labels: string[]) => pairs.find(([label]) => labels.includes(label))?.[1] ?? '';
  return {
    name: firstOf('Nome do Projeto'),
    coordinateSystem: firstOf('Nome do Sistema de Coordenadas:', 'Nome'),
    distanceUnit: 'm',
    version: 'LandStar 7',
  };
}

/** Label and value of each row: a header cell with a data cell, else the first two cells. */
function readKeyValueTable({ rows }: HTMLTableElement): Map<string, string> {
  const pairs = Array.from(rows, (row): LabelledValue | undefined => {
    const [label, value] = row.cells;
    return readHeadedRow(row) ?? (value && [textOf(label), textOf(value)]);
  });
  return new Map(pairs.filter((pair) => pair !== undefined));
}

/** A row's header cell with its data cell. */
function readHeadedRow({ cells }: HTMLTableRowElement): LabelledValue | undefined {
  const header = [...cells].find((cell) => cell.localName === 'th');
  const data = [...cells].find((cell) => cell.localName === 'td');
  return header && data && [textOf(header), textOf(data)];
}

export function readLandstar7Points(document: Document): PointRead {
  const read = readPointTables(listTablesAfterHeading(document));
  return read.points.length > 0 ? read : readPointTables(listTablesOfSurvey(document));
}

function readPointTables(tables: readonly Element[]): PointRead {
  const read: PointRead = { points: [], skipped: [], heightless: [] };
  for (const table of tables) {
    const values = readKeyValueTable(table as HTMLTableElement);
    if (!isPointTable(values)) continue;
    const point = landstar7Point(values, read.points.length);
    if (Number.isFinite(point.e) && Number.isFinite(point.n)) {
      addPoint(read, point, parseLandstarNumber(values.get('h')));
    } else {
      read.skipped.push({ name: point.name, e: values.get('y'), n: values.get('x'), h: values.get('h') });
    }
  }
  return read;
}

function landstar7Point(values: Map<string, string>, position: number): SurveyPoint {
  const name = values.get('Nome') || values.get('PontoID') || String(position + 1);
  const number = (...labels: string[]) =>
    labels.map((label) => parseLandstarNumber(values.get(label))).find(Number.isFinite) ?? Number.NaN;
  const [date = '', time] = (values.get('Horário Inicial') ?? '').split(/\s+/);
  return {
    id: `pt_${name}_${position}`,
    name,
    // These reports follow the surveyor's axes: x points north, y east.
    n: number('x'),
    e: number('y'),
    h: 0,
    solution: readSolution(values.get('Solução')),
    pdop: orZero(number('PDOP')),
    hrms: orZero(number('Erro Horizontal', 'Precisão X')),
    vrms: orZero(number('Erro Vertical', 'Precisão Y')),
    base: values.get('Base'),
    date,
    time,
  };
}

/** The point tables that follow the first heading. */
function listTablesAfterHeading(document: Document): Element[] {
  const tables: Element[] = [];
  let sibling = document.querySelector(oldLayoutFonts)?.nextElementSibling;
  for (; sibling; sibling = sibling.nextElementSibling) {
    if (sibling.matches('table.gridtable')) tables.push(sibling);
  }
  return tables;
}

/** Some reports wrap each section, so that the point tables are no siblings of the first heading. */
function listTablesOfSurvey(document: Document): Element[] {
  const elements = [...document.querySelectorAll(`${oldLayoutFonts}, table.gridtable`)];
  const heading = elements.findIndex(
    (element) => element.localName === 'font' && textOf(element) === 'Levantar',
  );
  return heading < 0 ? [] : elements.slice(heading).filter(({ localName }) => localName !== 'font');
}
