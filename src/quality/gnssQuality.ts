import type { GnssAlertPoint, GnssQualitySummary } from '../core/documentContext';
import { formatCentimetres, formatDecimal, type MinAvgMax } from '../core/format';
import {
  isAutonomousSolution,
  isBaseStation,
  isFixedSolution,
  isFloatSolution,
  isUnknownSolution,
  pointHasGnssData,
} from '../core/gnssSolution';
import type { SurveyPoint } from '../core/records';
import { isHeightKnown } from '../core/vertexHeights';
import { vertexSourceOf } from '../core/vertexSources';
import { computeGnssScore, gnssLimits, gradeGnssScore } from './gnssScore';

export function computeValueStats(values: readonly number[]): MinAvgMax | undefined {
  if (values.length === 0) return undefined;
  let min = Number.POSITIVE_INFINITY;
  let max = Number.NEGATIVE_INFINITY;
  let sum = 0;
  for (const value of values) {
    min = Math.min(min, value);
    max = Math.max(max, value);
    sum += value;
  }
  // Adding decimals leaves a trace in the last binary digits: the mean of three times 0.05 would exceed 0.05.
  return { min, avg: Number((sum / values.length).toFixed(12)), max };
}

/** How well the points were measured, as the collector recorded it. The base station isn't one of them. */
export function summarizeGnssQuality(survey: readonly SurveyPoint[]): GnssQualitySummary {
  const points = survey.filter((point) => !isBaseStation(point));
  const measured = points.filter(pointHasGnssData);
  const statsOf = (key: 'pdop' | 'hrms' | 'vrms') =>
    computeValueStats(measured.map((point) => point[key]).filter((value) => value > 0));
  const [pdop, hrms, vrms] = [statsOf('pdop'), statsOf('hrms'), statsOf('vrms')];
  const hasGnssData = measured.length > 0;
  const score = hasGnssData ? computeGnssScore(computeFixedRatio(points), pdop, hrms, vrms) : 100;
  return {
    hasGnssData,
    totalPoints: points.length,
    fixedCount: points.filter(isFixedSolution).length,
    floatCount: points.filter(isFloatSolution).length,
    // Typed or computed points carry the same word without ever having had a solution.
    autonomousCount: measured.filter(isSolvedAlone).length,
    unknownCount: measured.filter(isUnknownSolution).length,
    pdop,
    hrms,
    vrms,
    noAltitudeCount: points.filter((point) => !isHeightKnown(point)).length,
    alertPoints: measured.flatMap(describeAlert),
    score,
    status: gradeGnssScore(score, { pdop, hrms, vrms }),
  };
}

/** The receiver found the position by itself. What the file doesn't tell is no such solution. */
const isSolvedAlone = (point: Pick<SurveyPoint, 'solution'>) =>
  isAutonomousSolution(point) && !isUnknownSolution(point);

/**
 * The share of points with a fixed solution. A file that states no solutions is not worse for it, and a total station
 * has none. Typed and traced points count against the survey.
 */
function computeFixedRatio(points: readonly SurveyPoint[]): number {
  const isFixedOrUntold = (point: SurveyPoint) =>
    isFixedSolution(point) || (pointHasGnssData(point) && isUnknownSolution(point));
  const isRated = (point: SurveyPoint) => pointHasGnssData(point) || vertexSourceOf(point) !== 'measured';
  return points.filter(isFixedOrUntold).length / points.filter(isRated).length;
}

/** Points that no receiver measured: typed, traced, computed, or a total station's. */
export function countUnmeasured({
  totalPoints,
  fixedCount,
  floatCount,
  autonomousCount,
  unknownCount,
}: GnssQualitySummary): number {
  return totalPoints - fixedCount - floatCount - autonomousCount - unknownCount;
}

export interface SolutionCount {
  label: string;
  count: number;
  /** Of all points. */
  percent: number;
  rating: 'good' | 'fair' | 'none';
}

/** How many points have each kind of solution; what the file doesn't tell is named only where there is such a point. */
export function listSolutionCounts(summary: GnssQualitySummary): SolutionCount[] {
  const { totalPoints, fixedCount, floatCount, autonomousCount, unknownCount } = summary;
  const describe = (label: string, count: number, rating: SolutionCount['rating']): SolutionCount => ({
    label,
    count,
    percent: Math.round((100 * count) / totalPoints),
    rating,
  });
  const untold = [
    describe('Não informada', unknownCount, 'none'),
    describe('Sem dados GNSS', countUnmeasured(summary), 'none'),
  ];
  return [
    describe('Fixa', fixedCount, 'good'),
    describe('Float', floatCount, 'fair'),
    describe('Autônoma', autonomousCount, 'none'),
    ...untold.filter(({ count }) => count > 0),
  ];
}

function describeAlert(point: SurveyPoint): GnssAlertPoint[] {
  const { name, solution, pdop, hrms } = point;
  const reasons = listMeasurementFaults(point);
  return reasons.length > 0 ? [{ name, solution, pdop, hrms, reason: reasons.join(' · ') }] : [];
}

/** Why somebody should look at what a receiver measured; nothing for a good measurement. */
export function listMeasurementFaults(
  point: Pick<SurveyPoint, 'solution' | 'pdop' | 'hrms' | 'vrms'>,
): string[] {
  const { pdop, hrms, vrms } = point;
  return [
    isFloatSolution(point) && 'Solução Float',
    isSolvedAlone(point) && 'Solução Autônoma',
    pdop > gnssLimits.pdop && `PDOP ${formatDecimal(pdop, 1)}`,
    hrms > gnssLimits.hrmsM && `HRMS ${formatCentimetres(hrms)}`,
    vrms > gnssLimits.vrmsM && `VRMS ${formatCentimetres(vrms)}`,
  ].filter((reason) => reason !== false);
}
