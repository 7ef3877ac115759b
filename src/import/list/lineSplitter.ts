import { largestSurveyM } from '../../core/systems/utmZones';
import { isDecimal, isNumber, middleOf, parseLocaleNumber } from '../rawPoints';
import { ImportParseError } from '../results';
import { toDecimalText } from '../writtenAngles';
import { isCommentLine, isDitto } from './csvLines';

/** From a line of a list to its cells. */

export function createLineSplitter(lines: readonly string[], separator: string): (line: string) => string[] {
  if (separator === ' ') return createBlankSplitter(lines);
  return (line) => splitDelimitedLine(line, separator);
}

export function splitDelimitedLine(line: string, separator: string): string[] {
  if (separator === ' ') return line.trim().split(/\s+/);
  const cells = line.includes('"')
    ? splitQuotedLine(line, separator)
    : line.split(separator).map((cell) => cell.trim());
  return line.includes("'") ? cells.map((cell) => cell.replace(protectedText, '')) : cells;
}

/** A spreadsheet's protection against formulas is no part of a name. */
const protectedText = /^'(?=[=+\-@])/;

function splitQuotedLine(line: string, separator: string): string[] {
  const cells: string[] = [];
  let cell = '';
  let isQuoted = false;
  for (let i = 0; i < line.length; i++) {
    const character = line.charAt(i);
    if (character === separator && !isQuoted) {
      cells.push(cell.trim());
      cell = '';
    } else if (character !== '"') cell += character;
    else if (isQuoted && line[i + 1] === '"') {
      cell += '"';
      i++;
    } else if (isQuoted && !isInsideCell(line, i, separator)) isQuoted = false;
    else if (!isQuoted && !cell.trim()) isQuoted = opensCell(line, i);
    // In the middle of a cell a quote stands for seconds or inches.
    else cell += '"';
  }
  cells.push(cell.trim());
  return cells;
}

/** Some programs forget to close a cell: the next ones aren't part of it. */
const opensCell = (line: string, quoteAt: number) =>
  !isDitto(line, quoteAt) && line.includes('"', quoteAt + 1);

/** Some programs don't double the quotes inside a quoted cell, as in `"23°00'11,4"S"`: its last one closes it. */
function isInsideCell(line: string, quoteAt: number, separator: string): boolean {
  const [rest = ''] = line.slice(quoteAt + 1).split(separator, 1);
  return rest.trimEnd().endsWith('"');
}

// --- Lists whose columns only blanks part ---

/** Lines that show what the points of a list are like. */
const learntLines = 1000;

type Split = (line: string) => string[];

/**
 * Lists whose columns only blanks part. Wide gaps part them; else single words, if all points have as many; else the places
 * that are blank on every line. A line that doesn't fit in with the others stays whole: it may lack a number, and nothing
 * tells which.
 */
export function createBlankSplitter(list: readonly string[]): Split {
  const lines = list.slice(0, learntLines).map(plainBlanks);
  const measured = lines.filter(holdsMeasures);
  const points = measured.length > 0 ? measured : lines.filter((line) => /\d/.test(line));
  const above = lines.slice(0, Math.max(0, lines.indexOf(points[0] ?? '')));
  const heading = above.findLast((line) => !/\d[.,]\d|\d{5}/.test(line));
  const byPlaces = learnColumns(createPlaceSplitter(points), points);
  const ways = [splitAtGaps, splitWords, splitBeforeRemark].map((split) => learnColumns(split, points));
  // Where each line lacks another number, all have as many, but they don't stand under each other.
  const hidesGaps = ({ measures }: Columns) => byPlaces.fitsAll && byPlaces.measures > measures;
  const columns = [...ways.filter((way) => !hidesGaps(way)), byPlaces].find(({ fitsAll }) => fitsAll);
  const countWords = (line: string) => splitWords(line).length;
  const usualCount = middleOf(points.map(countWords));
  const oddLine = columns ? undefined : points.find((line) => countWords(line) !== usualCount);

  return (written) => {
    const line = plainBlanks(written);
    const cells = columns?.split(line) ?? [];
    if (columns?.fits(cells)) return cells;
    if (line === heading) return partHeadings(line, columns) ?? [line.trim()];
    if (isPointLine(line) && !isCommentLine(written)) refuseLine(oddLine ?? line);
    return /\d/.test(line) ? [line.trim()] : splitAtGaps(line);
  };
}

function refuseLine(line: string): never {
  const shown = oneBlank(line).slice(0, 60);
  throw new ImportParseError(
    'NO_POINTS_FOUND',
    `Só espaços separam as colunas deste arquivo, e a linha "${shown}" não tem as mesmas que as outras. Exporte a lista com ponto e vírgula entre as colunas e importe de novo.`,
  );
}

/**
 * "512345.678, 7456123.456,": these commas are no decimal ones. A blank in their place keeps columns under each other, and a
 * tab is a wide gap.
 */
const plainBlanks = (line: string) => line.replace(/,(?=\s|$)/g, ' ').replaceAll('\t', '  ');

/** With decimals, or as long as a coordinate. */
const isMeasure = (text: string) => /\d[.,]\d|\d{5}/.test(text) && isNumber(toDecimalText(text));

/** Two measures side by side, or a name with nothing but numbers behind it: "P3 512345.6", but not "Área 12.5". */
function isPointLine(line: string): boolean {
  const [name = '', ...others] = splitWords(line);
  const isSum = others.length === 1 && /^\p{L}{4,}$/u.test(name);
  return holdsMeasures(line) || (others.every(isNumber) && others.some(isMeasure) && !isSum);
}

/** Whether two measures stand side by side, as those of a point do. */
function holdsMeasures(line: string): boolean {
  const words = splitDelimitedLine(line, ' ');
  return words.some((word, i) => isMeasure(word) && isMeasure(words[i + 1] ?? ''));
}

// --- The ways to part a line ---

const splitAtGaps: Split = (line) => line.trim().split(/\s{2,}/);

/** "Marco 1" is one name, "-23 00 11.438" one angle. */
export const splitWords: Split = (line) =>
  line.trim().match(/^\p{L}+ \d{1,4}(?!\S)|-?\d{1,3} \d\d \d\d[.,]\d{2,}(?: [NSEWLO](?!\S))?|\S+/gu) ?? [];

/** Behind name and coordinates, the first word that is no number begins a remark of any length. */
const splitBeforeRemark: Split = (line) => {
  const words = splitWords(line);
  const remarkAt = words.findIndex((word, i) => i > 2 && !isNumber(word));
  return remarkAt < 0 ? [...words, ''] : [...words.slice(0, remarkAt), words.slice(remarkAt).join(' ')];
};

/** Where a column begins and ends on the line. */
interface Place {
  start: number;
  end: number;
}

/**
 * Parts lines at the places that are blank on all of these. Numbers under each other begin or end at one place, and where one
 * is missing the gap is wide: else the lines aren't set out, and the places only happen to be blank.
 */
function createPlaceSplitter(lines: readonly string[]): Split {
  const places = findPlaces(lines);
  const isUnder = ({ index, 0: word }: RegExpExecArray) =>
    places.some(({ start, end }) => start === index || end === index + word.length);
  return (line) => {
    const cells = places.map(({ start }, i) => line.slice(start, places[i + 1]?.start).trim());
    const cutsWord = oneBlank(cells.filter(Boolean).join(' ')) !== oneBlank(line);
    const hidesGap = cells.includes('') && !/\S\s{2,}\S/.test(line);
    const measures = [...line.matchAll(/\S+/g)].filter(({ 0: word }) => isMeasure(word));
    return cutsWord || hidesGap || !measures.every(isUnder) ? [] : cells;
  };
}

const oneBlank = (text: string) => text.trim().replace(/\s+/g, ' ');

function findPlaces(lines: readonly string[]): Place[] {
  const width = Math.max(0, ...lines.map(({ length }) => length));
  const blanks = Array.from({ length: width }, (_, at) => lines.every((line) => (line[at] ?? ' ') === ' '));
  const stretches = [
    ...blanks
      .map((isBlank) => (isBlank ? ' ' : 'x'))
      .join('')
      .matchAll(/x+/g),
  ];
  const textsAt = ({ start, end }: Place) => lines.map((line) => line.slice(start, end).trim());
  const places: Place[] = [];
  for (const { index: start, 0: stretch } of stretches) {
    const place = { start, end: start + stretch.length };
    const left = places.at(-1);
    const texts = textsAt(place);
    const lefts = left ? textsAt(left) : [];
    // "Marco 1" stands above "Marco 2", and a remark has any number of words. "M1" is a whole name.
    const isNamed = places.length === 1 && lefts.some((name, i) => /\d/.test(name) && texts[i]);
    const isPhrase = left?.end === start - 1 && !isNamed && ![...lefts, ...texts].some(isMeasure);
    if (left && isPhrase) left.end = place.end;
    else places.push(place);
  }
  return places;
}

// --- What the columns hold ---

interface Columns {
  split: Split;
  count: number;
  /** How many columns have measures. */
  measures: number;
  fits: (cells: readonly string[]) => boolean;
  /** Whether every point from which they were learnt fits. */
  fitsAll: boolean;
}

function learnColumns(split: Split, points: readonly string[]): Columns {
  const rows = points.map(split);
  const count = rows[0]?.length ?? 0;
  const columns = Array.from({ length: count }, (_, at) =>
    at > 0 ? learnMeasures(rows.map((cells) => cells[at] ?? '')) : undefined,
  );
  const lastMeasure = columns.findLastIndex(Boolean);
  const fits = (cells: readonly string[]) =>
    cells.length === count &&
    // Behind a missing one stands another cell, or nothing tells that it is this one.
    cells.findLastIndex(Boolean) >= lastMeasure &&
    !cells.some(isTorn) &&
    columns.every((column, at) => !column || isOfColumn(cells, at, column));
  const measures = columns.filter(Boolean).length;
  return { split, count, measures, fits, fitsAll: count > 2 && rows.every(fits) };
}

/** "612.3 CERCA" and "1 512345.6" are two cells. */
const isTorn = (cell: string) =>
  /\s/.test(cell) && !angle.test(cell) && /^[+-]?\d+[.,]\d+\s|\s[+-]?(?:\d+[.,]\d+|\d{5,})$/.test(cell);

/** "23 34 16.4442 S" */
const angle = /^[+-]?\d{1,3} \d{1,2} \d{1,2}(?:[.,]\d+)?(?: ?[NSEWLO])?$/i;

const sizeOf = (text: string) => parseLocaleNumber(toDecimalText(text));

/** What the numbers of a column are like. */
interface Measures {
  middle: number;
  /** Of those with decimals, if any has them. */
  least: number;
  most: number;
}

/** Nothing where the column has words, or whole numbers that may be codes. */
function learnMeasures(texts: readonly string[]): Measures | undefined {
  if (!texts.some(isMeasure)) return undefined;
  const exact = texts.filter(isDecimal).map(sizeOf);
  const middle = middleOf(texts.map(sizeOf).filter(Number.isFinite));
  return { middle, least: Math.min(...exact), most: Math.max(...exact) };
}

/**
 * Whether the cell is one of the column's measures. Words aren't, nor a northing among eastings. A whole number among decimals
 * lost its zeros only if it is about as large, nothing is missing on the line and no word follows: "4 FIOS" is a remark.
 */
function isOfColumn(cells: readonly string[], at: number, { middle, least, most }: Measures): boolean {
  const [cell = '', next = '0'] = cells.slice(at);
  if (/^[-—]?$/.test(cell)) return true;
  const size = sizeOf(cell);
  if (!(Math.abs(size - middle) <= largestSurveyM)) return false;
  if (!/^[1-9]\d*$/.test(cell) || least > most) return true;
  const reach = most - least;
  return size >= least - reach && size <= most + reach && !cells.includes('') && isNumber(next);
}

// --- Headings ---

/** A list's headings where there are as many as columns: blanks may stand inside them, too. */
function partHeadings(line: string, columns: Columns | undefined): string[] | undefined {
  // "(m)" belongs to the word before it.
  const words = line.match(/\S+(?: \([^\s)]*\))?/g) ?? [];
  const isPhrase = words.some((word) => /^(?:coord\w*|utm)\.?$/i.test(word));
  const ways = [splitAtGaps(line), isPhrase ? [] : words];
  return ways.find(({ length }) => length === columns?.count);
}
