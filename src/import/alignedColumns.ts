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

/** Where any of the lines has a letter or a digit. */
function markFilled(lines: readonly string[]): string {
  let filled = '';
  for (const line of lines) {
    const isNew = listWords(line).some(
      ([start, end]) => filled.length < end || filled.slice(start, end).includes(' '),
    );
    if (!isNew) continue;
    const places = { length: Math.max(filled.length, line.length) };
    filled = Array.from(places, (_, at) => ((line[at] ?? ' ') === ' ' ? (filled[at] ?? ' ') : 'x')).join('');
  }
  return filled;
}

/** How wide the gaps between numbers are. */
function listGaps(line: string): number[] {
  const words = listWords(line).map((span) => ({ span, isNumber: isNumber(cutOut(line, span)) }));
  return words.slice(1).flatMap((word, i) => {
    const before = words[i]!;
    return word.isNumber && before.isNumber ? word.span[0] - before.span[1] : [];
  });
}

/** The stretches between which every point has a blank; none where the points don't stand under each other. */
export function findAlignedColumns(pointLines: readonly string[], heading: string): Span[] | undefined {
  // The same gap everywhere only parts the numbers: there a missing one leaves no hole. One point has only its headings.
  const isUnderHeadings = pointLines.length === 1 && listPhrases(heading).length > 2;
  const isSetOut = isUnderHeadings || new Set(pointLines.flatMap(listGaps)).size > 1;
  if (!isSetOut || pointLines.some((line) => line.includes('\t'))) return undefined;
  const columns = joinWords(listWords(markFilled(pointLines)), pointLines, listHeadings(heading));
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
