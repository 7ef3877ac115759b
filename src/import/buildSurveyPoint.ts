import { autonomousSolution, readNmeaQuality, readSolutionWord, untoldSolution } from '../core/gnssSolution';
import type { SurveyPoint } from '../core/records';
import type { PlaneVertex } from '../core/ringGeometry';
import { vertexSourceOf } from '../core/vertexSources';
import { parseLocaleNumber } from './parseLocaleNumber';
import type { RawPoint, RawValue } from './rawPoints';

/** What a file says of all its points. */
export interface PointConventions {
  /** Precisions hold for 95 of 100 measurements; surveys have root mean square errors. */
  arePrecisionsAt95?: boolean;
  areHeightsAboveSea?: boolean;
  /** Solutions have the numbers of receivers' own messages. */
  areSolutionsNmea?: boolean;
}

/** How many times the root mean square error 95 of 100 measurements lie within: along a line, and around a place. */
const rmsAt95 = { alongLine: 1.96, aroundPlace: 1.7308 };
const asWritten = { alongLine: 1, aroundPlace: 1 };

export function buildSurveyPoint(
  row: RawPoint,
  { id, name, e, n, h }: PlaneVertex & { id: string; name: string; h: number },
  { arePrecisionsAt95, areHeightsAboveSea, areSolutionsNmea }: PointConventions,
): SurveyPoint {
  const { alongLine, aroundPlace } = arePrecisionsAt95 ? rmsAt95 : asWritten;
  const sigmaE = readFigure(row.sigmaE, alongLine);
  const sigmaN = readFigure(row.sigmaN, alongLine);
  const pdop = readFigure(row.pdop) ?? 0;
  const hrms = readFigure(row.hrms, aroundPlace) ?? pickWorseSigma(sigmaE, sigmaN);
  const vrms = readFigure(row.vrms, alongLine) ?? 0;
  const methodWord = textOrNone(row.positioningMethod)?.trim();
  const positioningMethod = methodWord && methodCode.exec(methodWord)?.[0].toUpperCase();
  // A receiver that gives a precision did solve the position, the file only doesn't say how.
  const isMeasured = pdop > 0 || hrms > 0 || vrms > 0 || Boolean(positioningMethod);
  const isUnnamed = isMeasured && !textOrNone(row.solution)?.trim();
  const solution = isUnnamed
    ? untoldSolution
    : normalizeSolution(row.solution, areSolutionsNmea ? readNmeaQuality : readSolutionWord);
  const { date, time } = readMoment(row);
  const point: SurveyPoint = { id, name, e, n, h: 0, solution, pdop, hrms, vrms, date, time };

  // Set one by one: most files have none of these, and copying each of 20,000 points would be slow.
  if (sigmaE !== undefined) point.sigmaE = sigmaE;
  if (sigmaN !== undefined) point.sigmaN = sigmaN;
  if (row.ellipsoidalH !== undefined) point.ellipsoidalH = readFigure(row.ellipsoidalH);
  if (positioningMethod) point.positioningMethod = positioningMethod;
  else if (methodWord) point.methodWord = methodWord;
  if (areHeightsAboveSea) point.isOrthometric = true;
  const base = nameBase(row);
  if (base) point.base = base;
  setHeight(point, h);
  return point;
}

/** Where a file tells the precision of each axis only, the worse one stands for the place. */
export const pickWorseSigma = (sigmaE = 0, sigmaN = 0) => Math.max(Math.abs(sigmaE), Math.abs(sigmaN));

export const textOrNone = (value: RawValue) => (value === undefined ? undefined : String(value));

function readFigure(value: RawValue, divisor = 1): number | undefined {
  if (value === undefined) return undefined;
  const figure = parseLocaleNumber(value);
  return Number.isFinite(figure) ? figure / divisor : undefined;
}

export function normalizeSolution(text: RawValue, readSolution = readSolutionWord): string {
  const written = text === undefined ? '' : String(text).trim();
  return written ? readSolution(written) : autonomousSolution;
}

/** One of SIGEF's own ("PG1"). Any other word may also mean that the vertex was copied from a map. */
const methodCode = /^P[GTABS]\d$/i;

/** Some collectors write both into one column: "2027-01-01 10:00:00.0 UTC-03:00". */
const dayAndClock = /^(\S*\d)[ T](\d{1,2}:\d{2}(?::\d{2})?)/;

function readMoment(row: RawPoint): Pick<SurveyPoint, 'date' | 'time'> {
  const date = textOrNone(row.date);
  const time = textOrNone(row.time);
  const both = date && time === undefined ? dayAndClock.exec(date) : null;
  return both ? { date: both[1], time: both[2] } : { date, time };
}

function nameBase({ base, baseE, baseN }: RawPoint): string | undefined {
  const name = textOrNone(base)?.trim();
  if (name) return name;
  return baseE && baseN ? `E ${baseE} N ${baseN}`.replaceAll('.', ',') : undefined;
}

/** Records have 0 for a missing height (NaN), so a vertex that was measured gets a mark that its height is missing. */
export function setHeight(point: SurveyPoint, h: number): void {
  if (Number.isFinite(h)) point.h = h;
  else if (vertexSourceOf(point) === 'measured') point.lacksHeight = true;
}
