import {
  type Cell,
  countNames,
  isBehindGap,
  joinNames,
  joinWords,
  listCells,
  type PointLine,
  readPointLine,
  splitWords,
} from './blankLine';
import { createMeasurePlacer } from './blankMeasures';
import { mapHeaderColumns } from './columnHeadings';
import { remarkReach } from './csvLines';
import { parseLocaleNumber } from './parseLocaleNumber';
import { isNumber, type PointField } from './rawPoints';
import { largestSurveyDeg, largestSurveyM } from './surveyExtent';
import { areMost, findCommonest, middleOf } from './typicalValues';
import { largestAngles, toDecimalText } from './writtenAngles';

/** Lines that show what the points of a list are like. */
const learntLines = 1000;

/**
 * Lists whose columns only blanks part. The coordinates of a point tell where its name ends; of the numbers behind them a
 * point may lack some.
 */
export function createBlankSplitter(lines: readonly string[]): (line: string) => string[] {
  const pointLines = lines.slice(0, learntLines).filter(isPointLine);
  const heading = lines[lines.findIndex(isPointLine) - 1] ?? '';
  const sample = pointLines.slice(0, remarkReach);
  const headings = listHeadings(heading, sample);
  const { nameHeadings, measureCount } = readHeadings(headings);
  const readPoint = (line: string) => readPointLine(line, nameHeadings?.length ?? 1);
  const points = pointLines.flatMap((line) => readPoint(line) ?? []);
  const areUnknown = points.length <= pointLines.length / 2;
  const isEachWordHeaded =
    points.every(({ before }) => before.length === nameHeadings?.length) &&
    pointLines.every((line) => splitWords(line).length === headings.length);
  const isPlaced = createPlaceTest(points);
  const nameCount =
    nameHeadings?.length ?? findCommonest(points.map(({ before }) => countNames(before))) ?? 1;
  const { columns, placeMeasures } = createMeasurePlacer(points);
  const remarks = points.map((point) => point.after.slice(placeMeasures(point).count));
  const mostWords = remarks.reduce((most, { length }) => Math.max(most, length), 0);

  const endCount = nameHeadings ? headings.length - nameHeadings.length - 2 : 0;
  const emptyMeasures = columns.length === 0 ? measureCount : 0;
  /** Else the points lack a column, and only the user can tell which. */
  const areHeaded =
    columns.length === 0 ||
    (columns.length >= measureCount && columns.length + mostWords >= endCount) ||
    (columns.length === measureCount && columns.every(({ isExact }) => isExact));
  const remarkCount = nameHeadings
    ? endCount - columns.length - emptyMeasures
    : (findCommonest(remarks.map((remark) => joinWords(remark, isBehindGap).length)) ?? 1);

  return (line) => {
    if (line === heading && nameHeadings) return areHeaded ? textsOf(headings) : [line.trim()];
    const words = splitWords(line);
    if (areUnknown && isPointLine(line)) return words;
    const point = readPoint(line);
    if (!point && !/\d/.test(line)) return splitAtGaps(line);
    if (!point || !isPlaced(point)) return [line.trim()];
    if (isEachWordHeaded && words.length === headings.length) return words;
    const { texts, count } = placeMeasures(point);
    const cells = [
      ...joinNames(point.before, nameCount),
      ...textsOf(point.place),
      ...texts,
      ...Array.from({ length: emptyMeasures }, () => ''),
      ...joinNames(point.after.slice(count), Math.max(1, remarkCount)),
    ];
    return cells.slice(0, 1 + cells.findLastIndex(Boolean));
  };
}

/** Headings above those of the units. */
const splitAtGaps = (line: string) => line.trim().split(/\s{2,}|\t/);

const isPointLine = (line: string) =>
  /\d[.,]\d|\d{5}/.test(line) &&
  (splitWords(line).filter(isNumber).length >= 2 || readPointLine(line, 0) !== undefined);

const textsOf = (cells: readonly Cell[]) => cells.map(({ text }) => text);

// --- Headings ---

/** "(m)" belongs to the word before it. */
const listHeadingWords = (line: string) => listCells(line, /\S+(?: \([^\s)]*\))?/g);

/** Whether cells of most points begin or end where the heading does, and not below the one beside it. */
const standsOver = (heading: Cell, pointLines: readonly string[], left = 0) =>
  areMost(pointLines, (line) =>
    listCells(line).some(
      ({ start, end }) => start >= left && (start === heading.start || end === heading.end),
    ),
  );

/** Where some gaps are wide, a narrow one parts headings only if they stand over cells: "Coord. E (m)" is one. */
function listHeadings(line: string, pointLines: readonly string[]): Cell[] {
  const words = listHeadingWords(line);
  const isEachHeaded = pointLines.every((point) => splitWords(point).length === words.length);
  if (isEachHeaded || joinWords(words, isBehindGap).length === 1) return words;
  return joinWords(
    words,
    (word, left) =>
      isBehindGap(word, left) || (standsOver(left, pointLines) && standsOver(word, pointLines, left.end)),
  );
}

/** Headings of numbers. */
const measures: readonly PointField[] = ['h', 'ellipsoidalH', 'pdop', 'hrms', 'vrms', 'sigmaE', 'sigmaN'];

/** The headings before the coordinates, if any stand over these, and how many measures are headed right behind them. */
function readHeadings(headings: readonly Cell[]) {
  const { mapping, hasCoordinates } = mapHeaderColumns(textsOf(headings));
  if (!hasCoordinates) return { measureCount: 0 };
  const { e, n, lat, lon } = mapping;
  const first = Math.min(...[e, n, lat, lon].filter((column) => column !== undefined));
  const measured = measures.map((field) => mapping[field]);
  const behind = headings.slice(first + 2).findIndex((_, i) => !measured.includes(first + 2 + i));
  return {
    nameHeadings: headings.slice(0, first),
    measureCount: behind < 0 ? headings.length - first - 2 : behind,
  };
}

// --- Points ---

/** A point far from all others lacks a coordinate: another measure stands in its place. */
function createPlaceTest(points: readonly PointLine[]): (point: PointLine) => boolean {
  const numbersOf = ({ place }: PointLine) => place.map(({ text }) => parseLocaleNumber(toDecimalText(text)));
  const middles = [0, 1].map((axis) =>
    middleOf(points.map((point) => numbersOf(point)[axis]!).filter(Number.isFinite)),
  );
  const looksLikeDegrees = ({ text }: Cell) => !isNumber(text) || /[.,]\d{5}/.test(text);
  const areDegrees =
    middles.every((middle) => Math.abs(middle) <= largestAngles.lon) &&
    areMost(points, ({ place }) => place.every(looksLikeDegrees));
  const reach = areDegrees ? largestSurveyDeg : largestSurveyM;
  return (point) => !numbersOf(point).some((number, axis) => Math.abs(number - middles[axis]!) > reach);
}
