import { type Cell, isBehindGap, type PointLine } from './blankLine';
import { parseLocaleNumber } from './parseLocaleNumber';
import { isDecimal, isNumber, largestPrecision, leastClearHeight } from './rawPoints';
import { findCommonest, middleOf } from './typicalValues';

/**
 * The numbers right behind the coordinates of a list that only blanks part: heights, precisions, numbered codes. Where a point
 * lacks some, nothing but their kinds and sizes tells in which columns the others stand.
 */

/** What the numbers of a column are like in points that lack none. */
export interface MeasureColumn {
  /** With decimals. */
  isExact: boolean;
  least: number;
  most: number;
  /** Whether its numbers are too small for heights: precisions, a PDOP, a rod's height. */
  isSmall: boolean;
}

// --- Which numbers of a point are measures ---

/** "612.3 0.012" in "P1 512345.6 7456123.4 612.3 0.012 CERCA". */
function listMeasures({ place: [, coordinate], after }: PointLine): Cell[] {
  const wordAt = after.findIndex(({ text }) => !isNumber(text));
  if (wordAt < 0) return after;
  const numbers = after.slice(0, wordAt);
  return beginsRemark(numbers.at(-1), after[wordAt]!, coordinate) ? numbers.slice(0, -1) : numbers;
}

/**
 * Whether the last number belongs to the word behind it, as the 4 does in "612.3 4 FIOS". Only right behind the coordinate it is
 * a height: "7456123.4 613 CERCA".
 */
const beginsRemark = (last: Cell | undefined, word: Cell, coordinate: Cell) =>
  last !== undefined && !isDecimal(last.text) && !isBehindGap(word, last) && isBehindGap(last, coordinate);

// --- Which columns there are ---

/** How large a part of the points has to have the same numbers, lest a remark's pass for a column. */
const leastShare = {
  /** Few heights are enough: hardly a remark begins with decimals. */
  exact: 1 / 10,
  whole: 1 / 2,
};

export function findMeasureColumns(points: readonly PointLine[]): MeasureColumn[] {
  const measures = points.map(listMeasures);
  const shapes = measures.map(shapeOf);
  const fullShape = findFullShape(shapes);
  const full = measures.filter((_, i) => shapes[i] === fullShape);
  return Array.from(fullShape, (kind, column) => {
    const sizes = full.map((cells) => parseLocaleNumber(cells[column]!.text));
    const isExact = kind === 'x';
    // Heights near the sea are as small as a PDOP, but stand before it.
    const leastHeight = column === 0 ? largestPrecision : leastClearHeight;
    return {
      isExact,
      least: Math.min(...sizes),
      most: Math.max(...sizes),
      isSmall: isExact && middleOf(sizes) < leastHeight,
    };
  });
}

/** "xx1" for "612.3 0.012 102". */
const shapeOf = (measures: readonly Cell[]) =>
  measures.map(({ text }) => (isDecimal(text) ? 'x' : '1')).join('');

/** The shape of points that lack no number: the longest that enough of them have. */
function findFullShape(shapes: readonly string[]): string {
  const counts = new Map<string, number>();
  for (const shape of shapes) counts.set(shape, (counts.get(shape) ?? 0) + 1);
  const shareOf = (shape: string) => counts.get(shape)! / shapes.length;
  const exact = shapes.filter((shape) => shape.startsWith('x') && shareOf(shape) >= leastShare.exact);
  const common = exact.length > 0 ? exact : shapes.filter((shape) => shareOf(shape) >= leastShare.whole);
  const longest = Math.max(...common.map(({ length }) => length));
  return findCommonest(common.filter(({ length }) => length === longest)) ?? '';
}

// --- In which of them a point's numbers stand ---

/** Metres by which a height may differ from all others, in a point that lacks some of its numbers. */
const largestStep = {
  sameKind: 100,
  /** "613" among "612.3" and "614.8" is a height; a code or a remark's number is seldom so close. */
  otherKind: 10,
};

type CellTest = (cell: Cell, column: MeasureColumn) => boolean;

const isSameKind: CellTest = ({ text }, { isExact }) => isDecimal(text) === isExact;

const isNear: CellTest = (cell, column) => {
  const size = parseLocaleNumber(cell.text);
  const step = isSameKind(cell, column) ? largestStep.sameKind : largestStep.otherKind;
  return size >= column.least - step && size <= column.most + step;
};

/** "731.5" among "612.3" and "618.4" is a height up the hill, where it is near no other column. */
const isComparable: CellTest = (cell, column) => {
  const size = parseLocaleNumber(cell.text);
  return column.isExact && isSameKind(cell, column) && size >= column.least / 2 && size <= column.most * 2;
};

/** No column of precisions holds a height. */
const isOfSize: CellTest = ({ text }, { isSmall }) => !isSmall || parseLocaleNumber(text) < leastClearHeight;

const both =
  (first: CellTest, second: CellTest): CellTest =>
  (cell, column) =>
    first(cell, column) && second(cell, column);

/** The surest first. */
const cellTests: readonly CellTest[] = [both(isSameKind, isNear), isComparable, isNear].flatMap((fits) => [
  both(fits, isOfSize),
  fits,
]);

interface PlacedMeasures {
  /** One for each column, empty where the point has no number for it. */
  texts: string[];
  /** How many of the words behind the coordinates these are; a remark begins with the next. */
  count: number;
}

export function placeMeasures(point: PointLine, columns: readonly MeasureColumn[]): PlacedMeasures {
  const measures = listMeasures(point);
  // A point that lacks none may lie far above those from which the columns are known.
  const isFull = columns.every((column, i) => measures[i] && isSameKind(measures[i], column));
  if (isFull) return { texts: columns.map((_, i) => measures[i]!.text), count: columns.length };
  for (let count = Math.min(measures.length, columns.length); count > 0; count--) {
    const cells = measures.slice(0, count);
    for (const fits of cellTests) {
      const texts = placeCells(cells, columns, fits);
      if (texts) return { texts, count };
    }
  }
  return { texts: columns.map(() => ''), count: 0 };
}

/** Leaves out cells that may belong to several columns; nothing where one fits none. */
function placeCells(
  cells: readonly Cell[],
  columns: readonly MeasureColumn[],
  fits: CellTest,
): string[] | undefined {
  const leftmost = findLeftmost(cells, columns, fits);
  if (!leftmost) return undefined;
  const mirrored = findLeftmost(cells.toReversed(), columns.toReversed(), fits)!;
  const rightmost = mirrored.map((column) => columns.length - 1 - column).reverse();
  const texts = columns.map(() => '');
  for (const [i, column] of leftmost.entries()) {
    if (rightmost[i] === column) texts[column] = cells[i]!.text;
  }
  return texts;
}

/** The first column that fits each cell, behind that of the cell before it. */
function findLeftmost(
  cells: readonly Cell[],
  columns: readonly MeasureColumn[],
  fits: CellTest,
): number[] | undefined {
  const found: number[] = [];
  for (const cell of cells) {
    const left = found.at(-1) ?? -1;
    const column = columns.findIndex((each, i) => i > left && fits(cell, each));
    if (column < 0) return undefined;
    found.push(column);
  }
  return found;
}
