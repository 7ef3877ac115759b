import { isEasting, isNorthing } from '../core/utmRanges';
import { isNumbered, listCells, type PointLine, readPointLine, splitWords } from './blankLine';
import { parseLocaleNumber } from './parseLocaleNumber';
import { isNumber } from './rawPoints';
import { largestSurveyDeg, largestSurveyM } from './surveyExtent';
import { areMost, middleOf } from './typicalValues';
import { largestAngles, toDecimalText } from './writtenAngles';

/**
 * Where the coordinates stand on the lines of a list that only blanks part. Programs that drop trailing zeros write "1012" among
 * "1000.25" and "1045.01": on a local grid such a number looks like a part of the name or like a height, and its column tells
 * what it is.
 */

type PointReader = (line: string) => PointLine | undefined;

interface Headings {
  /** How many stand before those of the coordinates. */
  names: number;
  /** All of them. */
  count: number;
}

export function createPointReader(lines: readonly string[], headings: Headings | undefined): PointReader {
  const readMeasures: PointReader = (line) => readPointLine(line, headings?.names ?? 1);
  const points = lines.flatMap((line) => readMeasures(line) ?? []);
  if (!areMost(points, hasNumbers)) return readMeasures;
  const wordCount = findEvenCount(lines);
  // "Marco 1" may have as many words as the headings of names and of a remark that no point has.
  const areNumbered = lines.every((line) => isNumbered(listCells(line)));
  const column =
    headings && headings.count === wordCount && !areNumbered
      ? headings.names
      : Math.min(...points.filter(hasNumbers).map(({ before }) => before.length));
  const choosePlace = createPlaceChoice(points.filter((point) => isAt(point, column)));

  return (line) => {
    const point = readMeasures(line);
    if (point && (isAt(point, column) || isUnlikeLocal(point))) return point;
    const inColumn = readPointAt(line, column);
    if (!inColumn) return point;
    const isEven = splitWords(line).length === wordCount;
    // "Marco 1012" may be a name, "2 1012" is none.
    const isNamed = /\d/.test(inColumn.before.at(-1)?.text ?? '0');
    return choosePlace(point, inColumn, Number(isEven) + Number(isNamed));
  };
}

const isAt = (point: PointLine, column: number) => point.before.length === column && hasNumbers(point);

/** How many words each line has, if all have as many. */
function findEvenCount(lines: readonly string[]): number | undefined {
  const [count, ...others] = lines.map((line) => splitWords(line).length);
  return others.every((each) => each === count) ? count : undefined;
}

function readPointAt(line: string, column: number): PointLine | undefined {
  const words = listCells(line);
  const [first, second] = words.slice(column);
  if (!first || !second) return undefined;
  const point: PointLine = {
    before: words.slice(0, column),
    place: [first, second],
    after: words.slice(column + 2),
  };
  return hasNumbers(point) ? point : undefined;
}

const hasNumbers = ({ place }: PointLine) => place.every(({ text }) => isNumber(text));

/** In UTM or in degrees: neither heights nor a local grid's metres look like these. */
function isUnlikeLocal(point: PointLine): boolean {
  const [e, n] = numbersOf(point);
  return (isEasting(e!) && isNorthing(n!)) || (hasNumbers(point) && looksLikeDegrees(point));
}

/** "23°34'16"S" or "-23.57123": a local grid's metres are as small, but have fewer decimals. */
const looksLikeDegrees = ({ place }: PointLine) =>
  place.every(({ text }) => !isNumber(text) || /[.,]\d{5}/.test(text));

const numbersOf = ({ place }: PointLine) => place.map(({ text }) => parseLocaleNumber(toDecimalText(text)));

const middlesOf = (points: readonly PointLine[]) =>
  [0, 1].map((axis) => middleOf(points.map((point) => numbersOf(point)[axis]!).filter(Number.isFinite)));

/** A point far from all others lacks a coordinate: another measure stands in its place. */
export function createPlaceTest(points: readonly PointLine[]): (point: PointLine) => boolean {
  const middles = middlesOf(points);
  const areDegrees =
    middles.every((middle) => Math.abs(middle) <= largestAngles.lon) && areMost(points, looksLikeDegrees);
  const reach = areDegrees ? largestSurveyDeg : largestSurveyM;
  return (point) => !numbersOf(point).some((number, axis) => Math.abs(number - middles[axis]!) > reach);
}

/** How many times as far as the others a point lies that is none of them. */
const farTimes = 10;
/** Metres; the others may be few and near each other. */
const leastExtent = 100;

/**
 * Tells by the points whose place is sure which of two readings is the place of another. Where both could be, a missing point is
 * better than a wrong one.
 */
function createPlaceChoice(sure: readonly PointLine[]) {
  const middles = middlesOf(sure);
  const distanceOf = (point: PointLine) =>
    Math.max(...numbersOf(point).map((number, axis) => Math.abs(number - middles[axis]!)));
  const extent = Math.max(0, ...sure.map(distanceOf));

  /** Of two signs for the reading by columns, both are as good as a proof. */
  return (point: PointLine | undefined, inColumn: PointLine, signs: number): PointLine | undefined => {
    const isProved = signs === 2;
    if (sure.length === 0) return isProved ? inColumn : point;
    const distance = distanceOf(inColumn);
    if (!point) return isProved || (signs === 1 && distance <= 3 * extent) ? inColumn : undefined;
    const other = distanceOf(point);
    if (distance > farTimes * Math.max(extent, other, leastExtent)) return point;
    if (isProved || other > farTimes * Math.max(extent, distance)) return inColumn;
    return signs === 0 && other < distance ? point : undefined;
  };
}
