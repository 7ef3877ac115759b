import {
  type Cell,
  countNames,
  isBehindGap,
  isNumbered,
  joinNames,
  joinWords,
  listCells,
  type PointLine,
  readPointLine,
  splitWords,
} from './blankLine';
import { findMeasureColumns, type MeasureColumn, placeMeasures } from './blankMeasures';
import { createPlaceTest, createPointReader } from './blankPlaces';
import { mapHeaderColumns } from './columnHeadings';
import { remarkReach } from './csvLines';
import { isNumber, type PointField } from './rawPoints';
import { areMost, findCommonest } from './typicalValues';

/** Lines that show what the points of a list are like. */
const learntLines = 1000;

/**
 * Lists whose columns only blanks part. Blanks also stand inside names, angles and remarks, and in place of missing numbers: so
 * a point is read from its coordinates outwards, names before them, measures and a remark behind.
 */
export function createBlankSplitter(list: readonly string[]): (line: string) => string[] {
  const lines = list.slice(0, learntLines).map(blankCommas);
  const pointLines = lines.filter(isPointLine);
  const headingLine = findHeadingLine(lines);
  const headings = partHeadings(headingLine, pointLines.slice(0, remarkReach));
  const headed = countHeaded(headings);
  const readPoint = createPointReader(pointLines, headed && { names: headed.names, count: headings.length });
  const points = pointLines.flatMap((line) => readPoint(line) ?? []);
  const columns = findColumns(points, headed);
  const isPlaced = createPlaceTest(points);
  /** Such as "1001 250 380 12.5": nothing tells whole metres of a local grid from codes and heights. */
  const areUnreadable =
    !areMost(pointLines, (line) => readPointLine(line, headed?.names ?? 1) !== undefined) &&
    !points.some(({ before }) => isNumbered(before));
  /** Then no point lacks a number, even where heights are whole or far apart. */
  const isEachWordHeaded =
    points.every(({ before }) => before.length === headed?.names) &&
    pointLines.every((line) => splitWords(line).length === headings.length);

  return (written) => {
    const line = blankCommas(written);
    const whole = [line.trim()];
    if (headed && line === headingLine)
      return isEachWordHeaded || columns.areHeaded ? textsOf(headings) : whole;
    const words = splitWords(line);
    const point = readPoint(line);
    if (areUnreadable && (point || isPointLine(line))) return words;
    if (!point) return /\d/.test(line) ? whole : splitAtGaps(line);
    if (!isPlaced(point)) return whole;
    return isEachWordHeaded && words.length === headings.length ? words : splitPoint(point, columns);
  };
}

/**
 * "512345.678, 7456123.456,": these commas are no decimal ones. A blank in their place keeps columns under each other, and a
 * tab is a wide gap.
 */
const blankCommas = (line: string) => line.replace(/,(?=\s|$)/g, ' ').replaceAll('\t', '  ');

/** Headings above those of the units. */
const splitAtGaps = (line: string) => line.trim().split(/\s{2,}/);

/** Titles have numbers, too, but small whole ones: "Folha 3 12". */
const isPointLine = (line: string) =>
  /\d[.,]\d|\d{5}/.test(line) &&
  (splitWords(line).filter(isNumber).length >= 2 || readPointLine(line, 0) !== undefined);

const textsOf = (cells: readonly Cell[]) => cells.map(({ text }) => text);

// --- Headings ---

/** The line above the points, of which the first may have whole metres only: "1 1000 5000 100". */
function findHeadingLine(lines: readonly string[]): string {
  const above = lines.slice(0, Math.max(0, lines.findIndex(isPointLine)));
  return above.findLast((line) => !/^\s*\S+(?:\s+\d+){2}(?!\S)/.test(line)) ?? '';
}

/**
 * A list's headings, between which blanks may stand, too: "Coord. E (m)" is one. Each word is a heading where the points have as
 * many, or where no gap is wide. Else wide gaps part them, and a narrow one only between words that both stand over cells.
 */
function partHeadings(line: string, pointLines: readonly string[]): Cell[] {
  // "(m)" belongs to the word before it.
  const words = listCells(line, /\S+(?: \([^\s)]*\))?/g);
  const isEachHeaded = pointLines.every((point) => splitWords(point).length === words.length);
  if (isEachHeaded || joinWords(words, isBehindGap).length === 1) return words;
  return joinWords(
    words,
    (word, left) =>
      isBehindGap(word, left) || (standsOver(left, pointLines) && standsOver(word, pointLines, left.end)),
  );
}

/** Whether cells of most points begin or end where the heading does, and not below the one beside it. */
const standsOver = (heading: Cell, pointLines: readonly string[], left = 0) =>
  areMost(pointLines, (line) =>
    listCells(line).some(
      ({ start, end }) => start >= left && (start === heading.start || end === heading.end),
    ),
  );

/** How many headings stand over the cells of a point. */
interface Headed {
  /** Before the coordinates. */
  names: number;
  /** Right behind them. */
  measures: number;
  /** All behind them, those of the measures included. */
  behind: number;
}

const measureFields: readonly PointField[] = [
  'h',
  'ellipsoidalH',
  'pdop',
  'hrms',
  'vrms',
  'sigmaE',
  'sigmaN',
];

/** Nothing where the line names no coordinates: then it is a title, or a point that nobody can read. */
function countHeaded(headings: readonly Cell[]): Headed | undefined {
  const { mapping, hasCoordinates } = mapHeaderColumns(textsOf(headings));
  if (!hasCoordinates) return undefined;
  const { e, n, lat, lon } = mapping;
  const names = Math.min(...[e, n, lat, lon].filter((column) => column !== undefined));
  const measured = measureFields.map((field) => mapping[field]);
  const behind = headings.slice(names + 2);
  const other = behind.findIndex((_, i) => !measured.includes(names + 2 + i));
  return { names, measures: other < 0 ? behind.length : other, behind: behind.length };
}

// --- Columns ---

/** How many cells a point has before and behind its coordinates. */
interface BlankColumns {
  names: number;
  measures: readonly MeasureColumn[];
  /** Columns of measures that stay empty in all points. */
  emptyMeasures: number;
  remarks: number;
  /** Whether it is clear which heading stands over which column. */
  areHeaded: boolean;
}

function findColumns(points: readonly PointLine[], headed: Headed | undefined): BlankColumns {
  const measures = findMeasureColumns(points);
  const remarks = points.map((point) => point.after.slice(placeMeasures(point, measures).count));
  if (!headed) {
    return {
      names: findCommonest(points.map(({ before }) => countNames(before))) ?? 1,
      measures,
      emptyMeasures: 0,
      remarks: findCommonest(remarks.map((words) => joinWords(words, isBehindGap).length)) ?? 1,
      areHeaded: false,
    };
  }
  const emptyMeasures = measures.length === 0 ? headed.measures : 0;
  return {
    names: headed.names,
    measures,
    emptyMeasures,
    remarks: headed.behind - measures.length - emptyMeasures,
    areHeaded: areClearlyHeaded(measures, remarks, headed),
  };
}

/** Else the points lack a column, and only the user can tell which. */
function areClearlyHeaded(
  measures: readonly MeasureColumn[],
  remarks: readonly Cell[][],
  headed: Headed,
): boolean {
  // All headed measures are empty.
  if (measures.length === 0) return true;
  const mostWords = Math.max(...remarks.map(({ length }) => length));
  const isEachFilled = measures.length >= headed.measures && measures.length + mostWords >= headed.behind;
  // Under "Cota Código" a lonely "612.3" is the height, while "102" could be either.
  const isEachExact = measures.length === headed.measures && measures.every(({ isExact }) => isExact);
  return isEachFilled || isEachExact;
}

function splitPoint(point: PointLine, { names, measures, emptyMeasures, remarks }: BlankColumns): string[] {
  const { texts, count } = placeMeasures(point, measures);
  const cells = [
    ...joinNames(point.before, names),
    ...textsOf(point.place),
    ...texts,
    ...Array.from({ length: emptyMeasures }, () => ''),
    ...joinNames(point.after.slice(count), remarks),
  ];
  return cells.slice(0, 1 + cells.findLastIndex(Boolean));
}
