import type { SurveyInfo, SurveyPoint } from '../../core/records';
import { untoldSolution } from '../../core/survey/gnssSolution';
import { normalizeSolution, setHeight } from '../normalize';
import type { SkippedRow } from '../rawPoints';

export interface LandstarReport {
  info: SurveyInfo;
  points: SurveyPoint[];
  format: 'LS7' | 'LS8';
  /** Points of the report whose coordinates or rows are incomplete. */
  skipped: SkippedRow[];
  /** Names of the points without a height that can be read. */
  heightless: string[];
}

export type PointRead = Pick<LandstarReport, 'points' | 'skipped' | 'heightless'>;

/** The point has to have its solution and quality: they tell whether a missing height should have been measured. */
export function addPoint({ points, heightless }: PointRead, point: SurveyPoint, h: number): void {
  setHeight(point, h);
  if (Number.isNaN(h)) heightless.push(point.name);
  points.push(point);
}

export const oldLayoutFonts = 'font[class~="source_1" i]';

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

export const orZero = (value: number) => (Number.isFinite(value) ? value : 0);

export const textOf = (element: Element | undefined | null) => element?.textContent?.trim() ?? '';

export function findFontByText(document: Document, ...texts: string[]): Element | undefined {
  const fonts = [...document.querySelectorAll('font')];
  for (const text of texts) {
    const font = fonts.find((candidate) => textOf(candidate) === text);
    if (font) return font;
  }
  return undefined;
}

export function findTableAfter(element: Element | null | undefined): HTMLTableElement | undefined {
  for (let next = element?.nextElementSibling; next; next = next.nextElementSibling) {
    const table = next.matches('table') ? next : next.querySelector('table');
    if (table) return table as HTMLTableElement;
  }
  // A heading in a paragraph of its own has no table beside it.
  return element?.parentElement ? findTableAfter(element.parentElement) : undefined;
}

export const dataCells = (row: HTMLTableRowElement) =>
  [...row.cells].filter((cell) => cell.localName === 'td').map(textOf);

/** Cells read two by two as label and value. */
export const labelledCells = (cells: readonly string[]): [label: string, value: string][] =>
  cells.flatMap((label, i) => {
    const value = cells[i + 1];
    return i % 2 === 0 && value !== undefined ? [[label, value]] : [];
  });

/** In the words of all surveys: these reports call a float solution "Flutuante". */
export const readSolution = (text = '') => (text ? normalizeSolution(text) : untoldSolution);
