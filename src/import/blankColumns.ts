import { findAlignedColumns, splitAtColumns } from './alignedColumns';
import { cutOut, isNumberedName, isPointLine, listHeadings, listWords, splitWords } from './blankWords';
import { isDecimal } from './rawPoints';
import { createShiftGuard } from './shiftGuard';
import { findCommonest } from './typicalValues';

/**
 * Lists whose columns only blanks part. A missing height or a name of two words must not shift the numbers behind it:
 * columns that stand under each other keep their place on the line, in other lists the cells are counted and checked.
 */
export function createBlankSplitter(lines: readonly string[]): (line: string) => string[] {
  const pointLines = lines.filter(isPointLine);
  const heading = lines[lines.findIndex(isPointLine) - 1] ?? '';
  const columns = findAlignedColumns(pointLines, heading);
  if (columns) return (line) => splitAtColumns(line, columns);
  const wordCount = findCommonest(pointLines.map((line) => splitWords(line).length)) ?? 0;
  const headingCount = splitHeadings(heading, wordCount).length;
  const splitPoint = createPointSplitter(pointLines, headingCount);
  const points = pointLines.map(splitPoint);
  const dropShifted = createShiftGuard(points, headingCount);
  const mostCells = points.reduce((most, { length }) => Math.max(most, length), 0) || Infinity;
  return (line) => {
    if (isPointLine(line)) return dropShifted(splitPoint(line), line);
    const headings = splitHeadings(line, wordCount);
    // A line with more words than any point has is a title, unless it has numbers, as angles are.
    const isTitle = headings.length > mostCells && !headings.some((text) => /^-?\d/.test(text));
    return isTitle ? [line.trim()] : headings;
  };
}

/** As many headings as the points have words, if it can be parted so. */
function splitHeadings(line: string, wordCount: number): string[] {
  const words = listWords(line);
  const headings = words.length === wordCount ? words : listHeadings(line);
  return headings.map((heading) => cutOut(line, heading));
}

function createPointSplitter(
  pointLines: readonly string[],
  headingCount: number,
): (line: string) => string[] {
  /** "Marco 1", "Marco 2" and so on: such names have blanks whatever the headings are. */
  const areNumbered =
    pointLines.length > 1 && new Set(pointLines.map((line) => splitWords(line)[0])).size === 1;
  return (line) => {
    const words = splitWords(line);
    return words.length === headingCount && !areNumbered ? words : joinName(words);
  };
}

/** Joins a name of two words before the coordinates, perhaps behind a count. */
function joinName(words: string[]): string[] {
  const at = [0, 1].find(
    (i) => isNumberedName(words[i] ?? '', words[i + 1] ?? '') && isDecimal(words[i + 2]),
  );
  return at === undefined ? words : words.toSpliced(at, 2, `${words[at]} ${words[at + 1]}`);
}
