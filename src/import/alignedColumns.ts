import {
  cutOut,
  isNumberedName,
  isPointLine,
  listHeadings,
  listPhrases,
  listWords,
  type Span,
  splitWords,
} from './blankWords';
import { isNumber } from './rawPoints';

/** Columns that stand under each other, whose cells keep their place on the line. */

const overlap = ([start, end]: Span, [otherStart, otherEnd]: Span) => start < otherEnd && otherStart < end;

/** The stretches between which every point has a blank; none where the points don't stand under each other. */
export function findAlignedColumns(pointLines: readonly string[], heading: string): Span[] | undefined {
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
  const columns = joinWords(listWords(filled), pointLines, listHeadings(heading));
  const holdsTwoNumbers = (cell: string) => splitWords(cell).filter(isNumber).length > 1;
  const isTorn = pointLines.some((line) => columns.some((column) => holdsTwoNumbers(cutOut(line, column))));
  return isTorn ? undefined : addEmptyColumns(columns, heading);
}

/** Where "Marco 1" or "Cerca de arame" have their blanks at the same place in all lines, these look like gaps. */
function joinWords(
  words: readonly Span[],
  pointLines: readonly string[],
  headings: readonly Span[],
): readonly Span[] {
  const areHeadedApart = (left: Span, right: Span) =>
    headings.some(
      (heading, i) => overlap(heading, left) && headings.slice(i + 1).some((next) => overlap(next, right)),
    );
  const columns: Span[] = [];
  for (const word of words) {
    const left = columns.at(-1);
    const isOfName = columns.length <= 2;
    const isJoined =
      left !== undefined &&
      word[0] - left[1] === 1 &&
      !areHeadedApart(left, word) &&
      pointLines.every((line) => {
        const [before, text] = [cutOut(line, left), cutOut(line, word)];
        const areTexts = headings.length > 0 && !isNumber(before) && !isNumber(text);
        return areTexts || (isOfName && isNumberedName(before, text));
      });
    if (isJoined) columns.splice(-1, 1, [left[0], word[1]]);
    else columns.push(word);
  }
  return columns;
}

/** A heading may stand over a column that no point has filled. */
function addEmptyColumns(columns: readonly Span[], heading: string): Span[] {
  const spans = listHeadings(heading);
  const empty = spans.filter((span) => !columns.some((column) => overlap(column, span)));
  const isHeader = spans.length > columns.length && spans.length === columns.length + empty.length;
  return isHeader ? [...columns, ...empty].sort(([start], [other]) => start - other) : [...columns];
}

export function splitAtColumns(line: string, columns: readonly Span[]): string[] {
  if (isPointLine(line)) {
    const cells = columns.map((column) => cutOut(line, column));
    return cells.slice(0, 1 + cells.findLastIndex(Boolean));
  }
  // What doesn't head each column is a title.
  const spans = [listPhrases(line), listWords(line)].find(({ length }) => length === columns.length);
  return spans ? spans.map((span) => cutOut(line, span)) : [line.trim()];
}
