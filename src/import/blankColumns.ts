import { isNorthing, leastEasting } from '../core/utmRanges';
import { findAlignedColumns, splitAtColumns } from './alignedColumns';
import { cutOut, isNumberedName, isPointLine, listHeadings, listWords, splitWords } from './blankWords';
import { remarkReach } from './csvLines';
import { parseLocaleNumber } from './parseLocaleNumber';
import { aboveAnyHeight, isDecimal, isNumber } from './rawPoints';
import { largestSurveyDeg, largestSurveyM, middleOf } from './surveyExtent';

/**
 * Lists whose columns only blanks part. A missing height or a name of two words must not shift the numbers behind it:
 * columns that stand under each other keep their place on the line, in other lists the cells are counted and checked.
 */
export function createBlankSplitter(lines: readonly string[]): (line: string) => string[] {
  const pointLines = lines.filter(isPointLine);
  const heading = lines[lines.findIndex(isPointLine) - 1] ?? '';
  const columns = findAlignedColumns(pointLines, heading);
  if (columns) return (line) => splitAtColumns(line, columns);
  const sample = lines.slice(0, remarkReach);
  const headingCount = listHeadings(heading).length;
  const split = isParted(sample.map(splitAtGaps)) ? splitAtGaps : createWordSplitter(sample, headingCount);
  const dropShifted = createShiftGuard(pointLines.map(split), headingCount);
  return (line) => (isPointLine(line) ? dropShifted(split(line), line) : split(line));
}

const splitAtGaps = (line: string) => line.trim().split(/\s{2,}|\t/);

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
function createWordSplitter(sample: readonly string[], headingCount: number): (line: string) => string[] {
  const points = sample.filter(isPointLine).map(splitWords);
  /** "Marco 1", "Marco 2" and so on: such names have blanks whatever the headings are. */
  const areNumbered = points.length > 1 && new Set(points.map(([first]) => first)).size === 1;
  const splitCells = (line: string) => {
    if (!isPointLine(line)) return listWords(line).map((word) => cutOut(line, word));
    const words = splitWords(line);
    return words.length === headingCount && !areNumbered ? words : joinName(words);
  };
  const countWords = (line: string) => splitCells(line).length;
  const columnCount = findCommonest(sample.map(countWords)) ?? 0;
  /** Of a point with all its remarks. */
  const mostWords = Math.max(...sample.filter((line) => /\d[.,]\d|\d{5}/.test(line)).map(countWords));
  return (line) => {
    const words = splitCells(line);
    if (words.length > columnCount) {
      const columns = splitAtGaps(line);
      if (columns.length === columnCount) return columns;
    }
    const isTitle = words.length > mostWords && !words.some((word) => /^-?\d/.test(word));
    return isTitle ? [line.trim()] : words;
  };
}

/** Joins a name of two words before the coordinates, perhaps behind a count. */
function joinName(words: string[]): string[] {
  const at = [0, 1].find(
    (i) => isNumberedName(words[i] ?? '', words[i + 1] ?? '') && isDecimal(words[i + 2]),
  );
  return at === undefined ? words : words.toSpliced(at, 2, `${words[at]} ${words[at + 1]}`);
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
function createShiftGuard(
  points: readonly string[][],
  headingCount: number,
): (cells: string[], line: string) => string[] {
  const lengths = points.map(({ length }) => length);
  const columnCount = lengths.includes(headingCount) ? headingCount : (findCommonest(lengths) ?? 0);
  const typical = points.filter(({ length }) => length === columnCount);
  const columns = Array.from({ length: columnCount }, (_, column) => typical.map((cells) => cells[column]));
  const looks = columns.map((cells) => findCommonest(cells.map(looksLike)));
  const areNumbers = columns.map((cells) => findCommonest(cells.map(isNumber)) ?? false);
  const numberCount = 1 + areNumbers.lastIndexOf(true);
  const coordinates = looks.flatMap((look, column) => {
    const middle = middleOf(columns[column]!.map(parseLocaleNumber).filter(Number.isFinite));
    return look ? { column, middle, reach: look === 'degrees' ? largestSurveyDeg : largestSurveyM } : [];
  });
  const isPlaced = (cells: readonly string[]) =>
    coordinates.every(
      ({ column, middle, reach }) => Math.abs(parseLocaleNumber(cells[column]) - middle) <= reach,
    );
  const coordinateCount = 1 + (coordinates.at(-1)?.column ?? -1);
  return (cells, line) => {
    if (!isPlaced(cells)) return [line.trim()];
    const isWhole =
      cells.length >= numberCount &&
      !isDecimal(cells[numberCount]) &&
      !cells.slice(0, numberCount).some((cell, column) => areNumbers[column] && /\p{L}{2}/u.test(cell));
    if (isWhole) return cells;
    return coordinateCount > 0 ? cells.slice(0, coordinateCount) : [line.trim()];
  };
}
