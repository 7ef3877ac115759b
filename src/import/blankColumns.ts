import { isNorthing, leastEasting } from '../core/utmRanges';
import { remarkReach } from './csvLines';
import { parseLocaleNumber } from './parseLocaleNumber';
import { aboveAnyHeight, isDecimal, isNumber } from './rawPoints';

/**
 * Lists whose columns only blanks part. A missing height or a name of two words must not shift the numbers behind it:
 * columns that stand under each other keep their place on the line, in other lists the cells are checked.
 */
export function createBlankSplitter(lines: readonly string[]): (line: string) => string[] {
  const pointLines = lines.filter(isPointLine);
  const columns = findAlignedColumns(pointLines);
  if (columns) return (line) => splitAtColumns(line, columns);
  const sample = lines.slice(0, remarkReach);
  const split = isParted(sample.map(splitAtGaps)) ? splitAtGaps : createWordSplitter(sample);
  const dropShifted = createShiftGuard(pointLines.map(split));
  return (line) => (isPointLine(line) ? dropShifted(split(line), line) : split(line));
}

export const splitWords = (line: string) => line.trim().split(/\s+/);

const splitAtGaps = (line: string) => line.trim().split(/\s{2,}|\t/);

const isPointLine = (line: string) =>
  /\d[.,]\d|\d{5}/.test(line) && splitWords(line).filter(isNumber).length >= 2;

// --- Columns under each other ---

/** Where a column or a word begins on the line, and where it ends. */
type Span = readonly [start: number, end: number];

const listSpans = (line: string, pattern: RegExp): Span[] =>
  Array.from(line.matchAll(pattern), ({ index, 0: text }) => [index, index + text.length]);

const listWords = (line: string) => listSpans(line, /\S+/g);
/** What wide gaps part: "Coord. E (m)" is one. */
const listPhrases = (line: string) => listSpans(line, /\S+(?: \S+)*/g);

const cutOut = (line: string, [start, end]: Span) => line.slice(start, end).trim();

const overlap = ([start, end]: Span, [otherStart, otherEnd]: Span) => start < otherEnd && otherStart < end;

/** The stretches between which every point has a blank; none where the points don't stand under each other. */
function findAlignedColumns(pointLines: readonly string[]): Span[] | undefined {
  const gaps = new Set<number>();
  let filled = '';
  for (const line of pointLines) {
    if (line.includes('\t')) return undefined;
    const words = listWords(line);
    for (const [i, [start]] of words.slice(1).entries()) gaps.add(start - words[i]![1]);
    if (words.some(([start, end]) => filled.length < end || filled.slice(start, end).includes(' '))) {
      filled = Array.from({ length: Math.max(filled.length, line.length) }, (_, at) =>
        (line[at] ?? ' ') === ' ' ? (filled[at] ?? ' ') : 'x',
      ).join('');
    }
  }
  // One same gap everywhere only parts the words: there a missing one leaves no hole.
  if (gaps.size < 2) return undefined;
  const columns = joinNumberedNames(listWords(filled), pointLines);
  const holdsTwoNumbers = (cell: string) => splitWords(cell).filter(isNumber).length > 1;
  const isTorn = pointLines.some((line) => columns.some((column) => holdsTwoNumbers(cutOut(line, column))));
  return isTorn ? undefined : columns;
}

/** In "Marco 1", "Marco 2" the blank is at the same place, too. */
function joinNumberedNames([name, number, ...others]: Span[], pointLines: readonly string[]): Span[] {
  if (!name || !number) return name ? [name] : [];
  const isNumberedName = pointLines.every(
    (line) => !isNumber(cutOut(line, name)) && /^\d{0,4}$/.test(cutOut(line, number)),
  );
  return isNumberedName && number[0] - name[1] === 1
    ? [[name[0], number[1]], ...others]
    : [name, number, ...others];
}

function splitAtColumns(line: string, columns: readonly Span[]): string[] {
  if (!isPointLine(line)) return splitHeading(line, columns);
  const cells = columns.map((column) => cutOut(line, column));
  return cells.slice(0, 1 + cells.findLastIndex(Boolean));
}

/** The headings over the columns; a line that has none for some of them is a title and stays whole. */
function splitHeading(line: string, columns: readonly Span[]): string[] {
  for (const spans of [listPhrases(line), listWords(line)]) {
    if (spans.length === columns.length) return spans.map((span) => cutOut(line, span));
    const above = columns.map((column) => spans.filter((span) => overlap(span, column)));
    const isOverAll =
      above.every(({ length }) => length === 1) && new Set(above.flat()).size === columns.length;
    if (isOverAll) return above.flat().map((span) => cutOut(line, span));
  }
  return [line.trim()];
}

// --- Columns that are counted ---

/** Whether wide gaps part the columns of all lines that have any. */
function isParted(lines: readonly string[][]): boolean {
  const gapped = lines.filter((cells) => cells.length > 1);
  const [first = []] = gapped;
  const isTableRow = (cells: readonly string[]) =>
    cells.length === first.length && !cells.some(holdsTwoColumns);
  return gapped.length > 1 && first.length > 2 && gapped.every(isTableRow);
}

/** Whether a cell holds two numbers, or a number and a code, because the gap between these columns is narrow. */
const holdsTwoColumns = (cell: string) =>
  /^-?\d+[.,]\d+\s+(?!m\b)/.test(cell) || (/\d\s+-?\d+[.,]?\d*$/.test(cell) && !/[a-z]/i.test(cell));

/** The item that most of them are; of equally many the earlier one. */
function findCommonest<Item>(items: readonly Item[]): Item | undefined {
  const counts = new Map<Item, number>();
  for (const item of items) counts.set(item, (counts.get(item) ?? 0) + 1);
  return [...counts].reduce<[Item?, number?]>(
    (best, each) => (each[1] > (best[1] ?? 0) ? each : best),
    [],
  )[0];
}

/**
 * A line with more words than most have columns is split at its wide gaps. A header that still doesn't fit the columns
 * is taken for a title.
 */
function createWordSplitter(sample: readonly string[]): (line: string) => string[] {
  const countWords = (line: string) => splitWords(line).length;
  const columnCount = findCommonest(sample.map(countWords)) ?? 0;
  /** Of a point with all its remarks. */
  const mostWords = Math.max(...sample.filter((line) => /\d[.,]\d|\d{5}/.test(line)).map(countWords));
  return (line) => {
    const words = splitWords(line);
    if (words.length > columnCount) {
      const columns = splitAtGaps(line);
      if (columns.length === columnCount) return columns;
    }
    const isTitle = words.length > mostWords && !words.some((word) => /^-?\d/.test(word));
    return isTitle ? [line.trim()] : words;
  };
}

/** What only a coordinate looks like: metres of UTM, or degrees with all their decimals. */
function looksLike(cell: string | undefined): 'metres' | 'degrees' | undefined {
  if (/^-\d{1,2}[.,]\d{5,}$/.test(cell ?? '')) return 'degrees';
  const metres = parseLocaleNumber(cell);
  return metres >= (isDecimal(cell) ? aboveAnyHeight : leastEasting) && isNorthing(metres)
    ? 'metres'
    : undefined;
}

/**
 * Compares points with what most of them are like. One whose coordinates aren't in their columns stays whole, so that it
 * is left out and named; one that lacks a number behind them keeps only what is sure.
 */
function createShiftGuard(points: readonly string[][]): (cells: string[], line: string) => string[] {
  const columnCount = findCommonest(points.map(({ length }) => length)) ?? 0;
  const typical = points.filter(({ length }) => length === columnCount);
  const columns = Array.from({ length: columnCount }, (_, column) => typical.map((cells) => cells[column]));
  const looks = columns.map((cells) => findCommonest(cells.map(looksLike)));
  const numberCount = 1 + columns.findLastIndex((cells) => findCommonest(cells.map(isNumber)));
  const coordinateCount = 1 + looks.findLastIndex(Boolean);
  return (cells, line) => {
    if (looks.some((look, column) => look && looksLike(cells[column]) !== look)) return [line.trim()];
    const isWhole = cells.length >= numberCount && !isDecimal(cells[numberCount]);
    if (isWhole) return cells;
    return coordinateCount > 0 ? cells.slice(0, coordinateCount) : [line.trim()];
  };
}
