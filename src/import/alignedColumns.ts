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
  const columns = joinNumberedNames(listWords(filled), pointLines, listHeadings(heading));
  const holdsTwoNumbers = (cell: string) => splitWords(cell).filter(isNumber).length > 1;
  const isTorn = pointLines.some((line) => columns.some((column) => holdsTwoNumbers(cutOut(line, column))));
  return isTorn ? undefined : addEmptyColumns(columns, heading);
}

/** Where all names have their blank at the same place, it looks like one between columns. */
function joinNumberedNames(
  columns: readonly Span[],
  pointLines: readonly string[],
  headings: readonly Span[],
): readonly Span[] {
  const isName = (word: Span, number: Span | undefined) => {
    if (!number || number[0] - word[1] !== 1) return false;
    const areHeadedApart = headings.some(
      (heading, i) => overlap(heading, word) && headings.slice(i + 1).some((next) => overlap(next, number)),
    );
    return (
      !areHeadedApart && pointLines.every((line) => isNumberedName(cutOut(line, word), cutOut(line, number)))
    );
  };
  const at = columns.slice(0, 2).findIndex((column, i) => isName(column, columns[i + 1]));
  return at < 0 ? columns : columns.toSpliced(at, 2, [columns[at]![0], columns[at + 1]![1]]);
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
