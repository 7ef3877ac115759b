import { hasExtension } from '../core/fileNames';
import type { SurveyInfo, SurveyPoint } from '../core/records';
import { importFormatRows } from './formats';
import { findUnreadDatum } from './namedSystem';
import { normalizeSolution, noticeMissingHeight, setHeight } from './normalize';
import { type ImportIssue, ImportParseError, type SkippedRow, type TextImporter } from './results';

/** Report layouts of LandStar 7 (one table a point, or one table for all) and LandStar 8. */
export type LandstarVariant = 'LS7_OLD' | 'LS7_TABLE' | 'LS8';

interface LandstarReport {
  info: SurveyInfo;
  points: SurveyPoint[];
  format: 'LS7' | 'LS8';
  /** Points of the report whose coordinates or rows are incomplete. */
  skipped: SkippedRow[];
  /** Names of the points without a height that can be read. */
  heightless: string[];
}

type PointRead = Pick<LandstarReport, 'points' | 'skipped' | 'heightless'>;

/** The point has to have its solution and quality: they tell whether a missing height should have been measured. */
function addPoint({ points, heightless }: PointRead, point: SurveyPoint, h: number): void {
  setHeight(point, h);
  if (Number.isNaN(h)) heightless.push(point.name);
  points.push(point);
}

const oldLayoutFonts = 'font[class~="source_1" i]';

/** Rows of one point in the table layouts: coordinates, solution and base, quality. */
const rowsPerPoint = 3;

/** Cells that make a row the first of a point. */
const pointRowCells = 8;

/** One separator between thousands, the other one before the decimals. */
const groupedNumber = /^([+-]?\d{1,3}([.,])\d{3}(?:\2\d{3})*)(?:(?!\2)[.,](\d+))?$/;

/**
 * A report's number: a value followed by a unit reads as the value, one separator is the decimal mark, and
 * several separators group thousands ("7.456.123,456").
 */
export function parseLandstarNumber(text: string | undefined): number {
  const written = /^\s*([+-]?(?:\d[\d.,]*|[.,]\d+)(?:e[+-]?\d+)?)/i
    .exec(text ?? '')?.[1]
    ?.replace(/[.,]+$/, '');
  if (!written) return Number.NaN;
  const separators = written.match(/[.,]/g) ?? [];
  if (separators.length < 2) return Number(written.replace(',', '.'));
  const [, whole, , decimals = '0'] = groupedNumber.exec(written) ?? [];
  return whole ? Number(`${whole.replace(/[.,]/g, '')}.${decimals}`) : Number.NaN;
}

const orZero = (value: number) => (Number.isFinite(value) ? value : 0);

const textOf = (element: Element | undefined | null) => element?.textContent?.trim() ?? '';

function findFontByText(document: Document, ...texts: string[]): Element | undefined {
  const fonts = [...document.querySelectorAll('font')];
  for (const text of texts) {
    const font = fonts.find((candidate) => textOf(candidate) === text);
    if (font) return font;
  }
  return undefined;
}

function findTableAfter(element: Element | null | undefined): HTMLTableElement | undefined {
  for (let next = element?.nextElementSibling; next; next = next.nextElementSibling) {
    const table = next.matches('table') ? next : next.querySelector('table');
    if (table) return table as HTMLTableElement;
  }
  // A heading in a paragraph of its own has no table beside it.
  return element?.parentElement ? findTableAfter(element.parentElement) : undefined;
}

const tableRows = (table: HTMLTableElement) => [...(table.tBodies[0]?.rows ?? table.rows)];

const dataCells = (row: HTMLTableRowElement) =>
  [...row.cells].filter((cell) => cell.localName === 'td').map(textOf);

/** Cells read two by two as label and value, from the given cell on. */
function* labelledCells(cells: string[], start = 0): Generator<[label: string, value: string]> {
  for (let i = start; i + 1 < cells.length; i += 2) yield [cells[i]!, cells[i + 1]!];
}

export function detectLandstarVariant(document: Document): LandstarVariant {
  if (document.querySelector(oldLayoutFonts)) return 'LS7_OLD';
  if (findFontByText(document, 'Levantar')) return 'LS7_TABLE';
  if (findFontByText(document, 'Levantamento')) return 'LS8';
  return 'LS7_OLD';
}

function readLandstarInfo(document: Document): SurveyInfo {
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

function readLandstarPointTable(document: Document, heading: string): PointRead {
  const read: PointRead = { points: [], skipped: [], heightless: [] };
  const { points, skipped } = read;
  const table = findTableAfter(findFontByText(document, heading));
  const rows = table ? tableRows(table) : [];
  const columns = { e: 1, n: 2, h: 3 };
  for (const [column, cell] of [...(rows[0]?.cells ?? [])].entries()) {
    // "N (m)" names the column as "N" does.
    const header = textOf(cell)
      .replace(/\s*\(m\)$/i, '')
      .toUpperCase();
    if (header === 'E') columns.e = column;
    else if (header === 'N') columns.n = column;
    else if (heightHeaders.includes(header)) columns.h = column;
  }

  let next = 1;
  for (let row = rows[next]; row; row = rows[next]) {
    const [solutionRow, qualityRow] = rows.slice(next + 1, next + rowsPerPoint);
    const main = dataCells(row);
    const [name] = main;
    if (name === undefined || main.length < pointRowCells) {
      const isPoint = isPointDetail(solutionRow) && isPointDetail(qualityRow);
      if (isPoint) skipped.push({ name });
      next += isPoint ? rowsPerPoint : 1;
      continue;
    }
    next += rowsPerPoint;
    const [e, n, h] = [main[columns.e], main[columns.n], main[columns.h]];
    const point: SurveyPoint = {
      id: `pt_${name}_${points.length}`,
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
      skipped.push({ name, e, n, h });
      continue;
    }
    for (const [label, value] of labelledCells(main, 4)) {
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
  return read;
}

/** Label and value of each row: a header cell with a data cell, else the first two cells. */
function readKeyValueTable(table: HTMLTableElement): Map<string, string> {
  const values = new Map<string, string>();
  for (const row of table.rows) {
    const cells = [...row.cells];
    const header = cells.find((cell) => cell.localName === 'th');
    const data = cells.find((cell) => cell.localName === 'td');
    if (header && data) values.set(textOf(header), textOf(data));
    else if (cells.length >= 2 && textOf(cells[0])) values.set(textOf(cells[0]), textOf(cells[1]));
  }
  return values;
}

const isPointTable = (values: Map<string, string>) =>
  values.has('Base') && !values.has('Formato de Coordenada');

function readLandstar7Info(document: Document): SurveyInfo {
  const pairs: [string, string][] = [];
  const tables = [...document.querySelectorAll<HTMLTableElement>('table.gridtable')];
  // The "Nome" of a point is none of the coordinate system.
  const rows = tables
    .filter((table) => !isPointTable(readKeyValueTable(table)))
    .flatMap(({ rows }) => [...rows]);
  for (const row of rows) {
    const header = [...row.cells].find((cell) => cell.localName === 'th');
    const data = [...row.cells].find((cell) => cell.localName === 'td');
    if (header && data) pairs.push([textOf(header), textOf(data)]);
  }
  const firstOf = (...labels: string[]) => pairs.find(([label]) => labels.includes(label))?.[1] ?? '';
  return {
    name: firstOf('Nome do Projeto'),
    coordinateSystem: firstOf('Nome do Sistema de Coordenadas:', 'Nome'),
    distanceUnit: 'm',
    version: 'LandStar 7',
  };
}

function readLandstar7Points(document: Document): PointRead {
  const read: PointRead = { points: [], skipped: [], heightless: [] };
  const { points, skipped } = read;
  const readTable = (element: Element) => {
    const values = readKeyValueTable(element as HTMLTableElement);
    if (!isPointTable(values)) return;
    const point = landstar7Point(values, points.length);
    if (Number.isFinite(point.e) && Number.isFinite(point.n)) {
      addPoint(read, point, parseLandstarNumber(values.get('h')));
    } else skipped.push({ name: point.name, e: values.get('y'), n: values.get('x'), h: values.get('h') });
  };

  let sibling = document.querySelector(oldLayoutFonts)?.nextElementSibling;
  for (; sibling; sibling = sibling.nextElementSibling) {
    if (sibling.matches('table.gridtable')) readTable(sibling);
  }
  if (points.length > 0) return read;

  // Some reports wrap each section, so that the point tables are no siblings of the first heading.
  skipped.length = 0;
  let inSurvey = false;
  for (const element of document.querySelectorAll(`${oldLayoutFonts}, table.gridtable`)) {
    if (element.localName === 'font') inSurvey ||= textOf(element) === 'Levantar';
    else if (inSurvey) readTable(element);
  }
  return read;
}

/** In the words of all surveys: these reports call a float solution "Flutuante". */
const readSolution = (text = '') => (text ? normalizeSolution(text) : 'Desconhecido');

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

export function parseLandstarHtml(text: string): LandstarReport {
  const document = new DOMParser().parseFromString(text, 'text/html');
  const variant = detectLandstarVariant(document);
  if (variant === 'LS7_OLD') {
    return { info: readLandstar7Info(document), ...readLandstar7Points(document), format: 'LS7' };
  }
  const heading = variant === 'LS8' ? 'Levantamento' : 'Levantar';
  return {
    info: readLandstarInfo(document),
    ...readLandstarPointTable(document, heading),
    format: variant === 'LS8' ? 'LS8' : 'LS7',
  };
}

/** No easting reaches a million metres: where all do, the collector was set to the other order of axes. */
function turnExchangedAxes(points: SurveyPoint[]): SurveyPoint[] {
  const areSwapped = points.every(({ e, n }) => e > 1_000_000 && n >= 100_000 && n < 1_000_000);
  return areSwapped ? points.map((point) => ({ ...point, e: point.n, n: point.e })) : points;
}

/** HTML is read as far as it goes, so only the tags tell that the rest of a report is missing. */
function findReportBreak(text: string): ImportIssue[] {
  const count = (tag: RegExp) => text.match(tag)?.length ?? 0;
  const isCut =
    count(/<table\b/gi) > count(/<\/table/gi) || (/<html\b/i.test(text) && !/<\/(html|body)/i.test(text));
  if (!isCut) return [];
  return [
    {
      code: 'INCOMPLETE_FILE',
      message:
        'O relatório termina antes do fim: podem faltar pontos. Exporte-o novamente na coletora ou confira a quantidade de pontos.',
    },
  ];
}

/**
 * Warns when the report has more points than were read. Each has one PDOP and one solution, but one damaged letter in
 * a tag makes two points one, and browsers report no error.
 */
function findLostPoints(text: string, readCount: number): ImportIssue[] {
  const labels = [/>\s*PDOP\s*</gi, />\s*(?:Solução|Solucao|Solution)\s*</gi];
  const pointCount = Math.min(...labels.map((label) => text.match(label)?.length ?? 0));
  if (pointCount <= readCount) return [];
  return [
    {
      code: 'INCOMPLETE_FILE',
      message: `O relatório tem dados de ${pointCount} pontos, mas só ${readCount} podem ser lidos: o arquivo está danificado. Exporte-o novamente na coletora.`,
    },
  ];
}

export const landstarImporter: TextImporter = {
  id: 'landstar-html',
  label: 'LandStar 7 / 8 (HTML)',
  extensions: importFormatRows['landstar-html'].extensions,

  canParse(text, fileName) {
    if (/<font\b[^>]*\bclass\s*=\s*["']?source_1/i.test(text)) return 0.97;
    if (/>(Levantar|Levantamento)</.test(text)) return 0.95;
    if (!hasExtension(fileName, landstarImporter.extensions)) return 0;
    return /<html/i.test(text) ? 0.6 : 0.4;
  },

  parse(text) {
    const { info, points, skipped, heightless } = parseLandstarHtml(text);
    if (points.length === 0) {
      throw new ImportParseError('NO_POINTS_FOUND', 'Nenhum ponto foi encontrado no relatório LandStar.');
    }
    return {
      points: turnExchangedAxes(points),
      skipped,
      warnings: [
        ...heightless.map((name) => noticeMissingHeight(name)),
        ...findReportBreak(text),
        ...findLostPoints(text, points.length + skipped.length),
      ],
      errors: [],
      info,
      detectedFormat: 'landstar-html',
      coordSystem: info.coordinateSystem,
      needsCoordinateSystem: findUnreadDatum(info.coordinateSystem) ? true : undefined,
    };
  },
};
