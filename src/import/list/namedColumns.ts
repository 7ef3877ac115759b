import { namesSolution } from '../../core/survey/gnssSolution';
import { isEasting, isNorthing, largestSurveyDeg, leastEasting } from '../../core/systems/utmZones';
import { isPlausibleVertexName } from '../drawing/plausibleNames';
import {
  aboveAnyHeight,
  areMost,
  filledCells,
  hasPosition,
  isDecimal,
  isImpossiblePlace,
  largestEasting,
  mappedColumns,
  mapRowToRawPoint,
  middleOf,
  type PointColumns,
  parseLocaleNumber,
  ungroupThousands,
} from '../rawPoints';
import { findAngleNotation, isOnEarth, type ListColumns, readAngles, toDecimalText } from '../writtenAngles';
import { hasCoordinates, listNameColumns, mapHeaderColumns, normalizeHeader } from './columnHeadings';

/** The columns of a list by their headings, corrected by what stands below them. */
export function findNamedColumns(header: readonly string[], points: readonly string[][]): ListColumns {
  const { solution: _, ...others } = mapHeaderColumns(header).mapping;
  const mapping = fitToNumbers(
    { ...others, ...chooseNameColumn(header, points), ...findSolutionColumn(header, points) },
    points,
  );
  const angles = findColumnNotation(mapping, header, points);
  const readRow = (cells: readonly string[]) =>
    readAngles(ungroupThousands(mapRowToRawPoint(cells, mapping)), angles);
  const sample = takeSample(points);
  const isBeside = (cells: readonly string[]) =>
    isImpossiblePlace(readRow(cells)) || areMetresElsewhere(cells, mapping);
  const isWrong = hasCoordinates(mapping) && sample.length > 0 && sample.every(isBeside);
  if (isWrong) return { columnMapping: {}, angles };
  const placed = points.filter((cells) => hasPosition(readRow(cells)));
  return { columnMapping: addNames(mapping, placed), angles };
}

/** The rows by which a choice of columns is tried. */
const takeSample = (points: readonly string[][]) =>
  points.slice(0, 5).filter((cells) => filledCells(cells).length >= 2);

/** Where a list's blanks aren't those between its headings, its coordinates stand in columns that are called otherwise. */
function areMetresElsewhere(cells: readonly string[], { e, n }: PointColumns): boolean {
  if (e === undefined || isEasting(parseLocaleNumber(cells[e]))) return false;
  return cells.some((cell, column) => {
    const metres = parseLocaleNumber(cell);
    return column !== e && column !== n && isDecimal(cell) && metres >= leastEasting && isNorthing(metres);
  });
}

/** How the columns of latitudes and longitudes write them. */
function findColumnNotation(
  { lat, lon }: PointColumns,
  header: readonly string[],
  points: readonly string[][],
) {
  const headings = [lat, lon].flatMap((column) => (column === undefined ? [] : (header[column] ?? [])));
  return findAngleNotation(
    headings,
    points.map((cells) => mapRowToRawPoint(cells, { lat, lon })),
  );
}

// --- Names and solutions ---

const cellsOf = (column: number, points: readonly string[][]) =>
  points.map((cells) => cells[column]?.trim() ?? '').filter(Boolean);

/** How many of a list's names may come again, as the first one does at its end; codes do so all the time. */
const repeatedShare = 1 / 4;

/**
 * Several headings may stand over the names of the points. The first column that tells nearly all points apart has them,
 * a count only where no other does; else the first that tells any apart.
 */
function chooseNameColumn(
  header: readonly string[],
  points: readonly string[][],
): Pick<PointColumns, 'name'> {
  const columns = listNameColumns(header);
  const countNames = (column: number) => new Set(cellsOf(column, points)).size;
  const tellsApart = (column: number) => countNames(column) > 1;
  const namesPoints = (column: number) =>
    tellsApart(column) && countNames(column) >= cellsOf(column, points).length * (1 - repeatedShare);
  const isCount = (column: number) => cellsOf(column, points).every((text) => /^\d+$/.test(text));
  const name =
    columns.find((column) => namesPoints(column) && !isCount(column)) ??
    columns.find(namesPoints) ??
    columns.find(tellsApart) ??
    columns[0];
  return name === undefined ? {} : { name };
}

/**
 * "Tipo" and "Status" also stand over kinds of boundaries and of vertices, perhaps beside the solution. What is headed
 * "Solução" is one in whatever words: those that nobody here knows are no good ones.
 */
function findSolutionColumn(
  header: readonly string[],
  points: readonly string[][],
): Pick<PointColumns, 'solution'> {
  const { solution } = mapHeaderColumns(header).mapping;
  if (solution === undefined) return {};
  const isCalledSolution = /solu/.test(normalizeHeader(header[solution] ?? ''));
  const words = cellsOf(solution, points);
  if (isCalledSolution ? words.length > 0 : areMost(words, namesSolution)) return { solution };
  const others = header.with(solution, '');
  return findSolutionColumn(others, points);
}

/**
 * Where no heading stands over names, the first column whose texts could be names has them. Columns of a known meaning
 * are left out, except the code, which may be the name.
 */
function addNames(mapping: PointColumns, points: readonly string[][]): PointColumns {
  const [first] = points;
  if (mapping.name !== undefined || !first) return mapping;

  const { code: _, ...others } = mapping;
  const taken = new Set(mappedColumns(others).map(([, column]) => column));
  const name = first.findIndex(
    (_cell, column) => !taken.has(column) && areNames(points.map((cells) => cells[column]?.trim() ?? '')),
  );
  return name < 0 ? mapping : { ...mapping, name };
}

/** Whether the texts tell the points apart, most as plausible names ("BASE" may be among them) or by counting them. */
function areNames(texts: readonly string[]): boolean {
  const isCount = (text: string) => /^\d+$/.test(text);
  const isMiscounted = (text: string, i: number) =>
    isCount(text) && !(Number(text) > Number(texts[i - 1] ?? -1));
  return (
    new Set(texts).size === texts.length &&
    !texts.some(isMiscounted) &&
    areMost(texts, (text) => isCount(text) || isPlausibleVertexName(text))
  );
}

// --- Which coordinate is which ---

type AxisPair = readonly ['lat', 'lon'] | readonly ['lon', 'lat'] | readonly ['n', 'e'] | readonly ['e', 'n'];

/** Degrees from the equator within which Brazil lies, and from Greenwich beyond which it does. */
const southernmostLatitude = 34;
const easternmostLongitude = 28;

/** Some lists leave out the signs. */
const areDegrees = (lat: number, lon: number) => Math.abs(lon) > easternmostLongitude && isOnEarth(lat, lon);

/**
 * Many call longitude and latitude "X" and "Y" too, surveyors often count X northwards, and "E/Long" and "N/Lat" stand over
 * metres as well: the numbers tell.
 */
export function fitToNumbers(mapping: PointColumns, points: readonly string[][]): PointColumns {
  const { e, n, lat, lon, ...others } = mapping;
  if (e !== undefined && lat !== undefined) return mapping;
  const areNamedDegrees = e === undefined && n === undefined;
  const [first, second] = areNamedDegrees ? [lon, lat] : [e, n];
  if (first === undefined || second === undefined) return mapping;
  const positions = points
    // Written angles under "Latitude" say by their letters what they are.
    .map((cells) => (areNamedDegrees ? cells : cells.map(toDecimalText)))
    .map((cells) => ungroupThousands(mapRowToRawPoint(cells, { e: first, n: second })))
    .map((row) => ({ x: parseLocaleNumber(row.e), y: parseLocaleNumber(row.n) }))
    .filter(({ x, y }) => Number.isFinite(x) && Number.isFinite(y));
  const axes = findAxes(
    positions.map(({ x }) => x),
    positions.map(({ y }) => y),
  );
  return axes ? { ...others, [axes[0]]: first, [axes[1]]: second } : mapping;
}

/** What a point's two numbers are by their size, judged by the middle of the survey: no wrong number moves it. */
function findAxes(firsts: readonly number[], seconds: readonly number[]): AxisPair | undefined {
  const [first, second] = [middleOf(firsts), middleOf(seconds)];
  const reach = middleOf(firsts.map((each, i) => Math.hypot(each - first, seconds[i]! - second)));
  // No survey is a degree wide, and none in metres is as narrow.
  if (reach < largestSurveyDeg) {
    if (Math.abs(first) <= southernmostLatitude && areDegrees(first, second)) return ['lat', 'lon'];
    if (areDegrees(second, first)) return ['lon', 'lat'];
  }
  if (first > largestEasting && second > aboveAnyHeight && second < largestEasting) return ['n', 'e'];
  return isEasting(first) && second > aboveAnyHeight ? ['e', 'n'] : undefined;
}
