import { findAlignedColumns, splitAtColumns } from './alignedColumns';
import { cutOut, isNumberedName, isPointLine, listHeadings, splitWords } from './blankWords';
import { isDecimal } from './rawPoints';
import { createShiftGuard } from './shiftGuard';

/**
 * Lists whose columns only blanks part. A missing height or a name of two words must not shift the numbers behind it:
 * columns that stand under each other keep their place on the line, in other lists the cells are counted and checked.
 */
export function createBlankSplitter(lines: readonly string[]): (line: string) => string[] {
  const pointLines = lines.filter(isPointLine);
  const heading = lines[lines.findIndex(isPointLine) - 1] ?? '';
  const columns = findAlignedColumns(pointLines, heading);
  if (columns) return (line) => splitAtColumns(line, columns);
  const headingCount = listHeadings(heading).length;
  const splitPoint = createPointSplitter(pointLines, headingCount);
  const points = pointLines.map(splitPoint);
  const dropShifted = createShiftGuard(points, headingCount);
  const mostCells = points.reduce((most, { length }) => Math.max(most, length), 0);
  return (line) =>
    isPointLine(line) ? dropShifted(splitPoint(line), line) : splitHeader(line, mostCells || Infinity);
}

/** A line with more words than any point has is a title and stays whole, unless it has numbers, as angles are. */
function splitHeader(line: string, mostCells: number): string[] {
  const headings = listHeadings(line).map((heading) => cutOut(line, heading));
  const isTitle = headings.length > mostCells && !headings.some((text) => /^-?\d/.test(text));
  return isTitle ? [line.trim()] : headings;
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
