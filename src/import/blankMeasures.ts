import type { Cell, PointLine } from './blankLine';
import { parseLocaleNumber } from './parseLocaleNumber';
import { isDecimal, isNumber } from './rawPoints';
import { findCommonest } from './typicalValues';

/** The numbers right behind the coordinates of a list that only blanks part: heights, precisions, numbered codes. */

interface Column {
  isExact: boolean;
  least: number;
  most: number;
}

/** Metres from all other heights beyond which a number is none, where a point lacks some of its numbers. */
const reach = 100;
/** The same for whole numbers among exact ones, which also begin remarks. */
const wholeReach = 10;

/** The 4 belongs to the remark in "612.3 4 FIOS", and behind a wide gap. */
function listMeasures({ place: [, northing], after }: PointLine): Cell[] {
  const textAt = after.findIndex(({ text }) => !isNumber(text));
  const last = after[textAt - 1];
  if (!last) return textAt < 0 ? after : [];
  const isOfRemark =
    !isDecimal(last.text) &&
    after[textAt]!.start - last.end === 1 &&
    (textAt > 1 || last.start - northing.end > 1);
  return after.slice(0, isOfRemark ? textAt - 1 : textAt);
}

/** What the points have that lack none. */
function findColumns(points: readonly Cell[][]): Column[] {
  const shapes = points.map((cells) => cells.map(({ text }) => (isDecimal(text) ? 'x' : '1')).join(''));
  const counts = new Map<string, number>();
  for (const shape of shapes) counts.set(shape, (counts.get(shape) ?? 0) + 1);
  // Few heights are enough, while whole numbers also begin remarks.
  const exact = shapes.filter((shape) => shape.startsWith('x') && counts.get(shape)! >= shapes.length / 10);
  const common = exact.length > 0 ? exact : shapes.filter((shape) => counts.get(shape)! >= shapes.length / 2);
  const width = common.reduce((most, { length }) => Math.max(most, length), 0);
  const typical = findCommonest(common.filter(({ length }) => length === width)) ?? '';
  const whole = points.filter((_, i) => shapes[i] === typical);
  return Array.from(typical, (kind, column) => {
    const cells = whole.map((each) => each[column]!);
    const sizes = cells.map(({ text }) => parseLocaleNumber(text)).sort((a, b) => a - b);
    return {
      isExact: kind === 'x',
      least: sizes[0]!,
      most: sizes.at(-1)!,
    };
  });
}

type CellTest = (cell: Cell, column: Column) => boolean;

const isSameKind: CellTest = ({ text }, { isExact }) => isDecimal(text) === isExact;
const isNear: CellTest = (cell, column) => {
  const size = parseLocaleNumber(cell.text);
  const margin = isSameKind(cell, column) ? reach : wholeReach;
  return size >= column.least - margin && size <= column.most + margin;
};

/** Tells which columns the points have and, for the numbers of one, in which of them each stands. */
export function createMeasurePlacer(points: readonly PointLine[]) {
  const columns = findColumns(points.map(listMeasures));
  /** As many texts as there are columns, and how many of the numbers are among them: others belong to a remark. */
  const placeMeasures = (point: PointLine): { texts: string[]; count: number } => {
    const cells = listMeasures(point);
    for (let count = Math.min(cells.length, columns.length); count > 0; count--) {
      const measures = cells.slice(0, count);
      if (count === columns.length && measures.every((cell, i) => isSameKind(cell, columns[i]!)))
        return { texts: measures.map(({ text }) => text), count };
      for (const isMeant of [isSameKind, () => true]) {
        const texts = placeCells(
          measures,
          columns,
          (cell, column) => isMeant(cell, column) && isNear(cell, column),
        );
        if (texts) return { texts, count };
      }
    }
    return { texts: columns.map(() => ''), count: 0 };
  };
  return { columns, placeMeasures };
}

/** Leaves out cells that may belong to several columns; nothing where one fits none. */
function placeCells(
  cells: readonly Cell[],
  columns: readonly Column[],
  fits: CellTest,
): string[] | undefined {
  const earliest: number[] = [];
  for (const cell of cells) {
    const from = (earliest.at(-1) ?? -1) + 1;
    const column = columns.findIndex((each, i) => i >= from && fits(cell, each));
    if (column < 0) return undefined;
    earliest.push(column);
  }
  const latest: number[] = [];
  for (const cell of cells.toReversed()) {
    const to = latest[0] ?? columns.length;
    latest.unshift(columns.findLastIndex((each, i) => i < to && fits(cell, each)));
  }
  return columns.map((_, column) => {
    const i = earliest.indexOf(column);
    return i >= 0 && latest[i] === column ? cells[i]!.text : '';
  });
}
