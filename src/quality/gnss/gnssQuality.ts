import { formatCentimetres, formatDecimal, type MinAvgMax } from '../../core/format/format';
import type { GnssAlertPoint, GnssQualitySummary } from '../../core/memorial/documentContext';
import type { SurveyPoint } from '../../core/records';
import {
  hasWeakSolution,
  isBaseStation,
  isFixedSolution,
  isFloatSolution,
  isUnknownSolution,
  pointHasGnssData,
} from '../../core/survey/gnssSolution';
import { isHeightKnown } from '../../core/survey/vertexHeights';
import { vertexSourceOf } from '../../core/survey/vertexSources';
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
    ...countSolutions(measured),
    pdop,
    hrms,
    vrms,
    noAltitudeCount: points.filter((point) => !isHeightKnown(point)).length,
    alertPoints: measured.flatMap(describeAlert),
    score,
    status: gradeGnssScore(score, { pdop, hrms, vrms }),
  };
}

export type SolutionCounts = Pick<
  GnssQualitySummary,
  'fixedCount' | 'floatCount' | 'autonomousCount' | 'unknownCount'
>;

/** Of points that a receiver measured: others bear the same words without ever having had a solution. */
export function countSolutions(measured: readonly Pick<SurveyPoint, 'solution'>[]): SolutionCounts {
  const fixedCount = measured.filter(isFixedSolution).length;
  const floatCount = measured.filter(isFloatSolution).length;
  const unknownCount = measured.filter(isUnknownSolution).length;
  const autonomousCount = measured.length - fixedCount - floatCount - unknownCount;
  return { fixedCount, floatCount, autonomousCount, unknownCount };
}

/**
 * The share of points with a fixed solution. A file that states no solutions is not worse for it. Typed and traced
 * points count against the survey; those of a total station count neither way.
 */
function computeFixedRatio(points: readonly SurveyPoint[]): number {
  const measured = points.filter(pointHasGnssData);
  const unmeasured = points.filter((point) => vertexSourceOf(point) !== 'measured');
  const { fixedCount, unknownCount } = countSolutions(measured);
  return (fixedCount + unknownCount) / (measured.length + unmeasured.length);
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

/**
 * How many points of a survey with GNSS data have each kind of solution; what the file doesn't tell is named only where
 * there is such a point.
 */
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
    hasWeakSolution(point) && (isFloatSolution(point) ? 'Solução Float' : 'Solução Autônoma'),
    pdop > gnssLimits.pdop && `PDOP ${formatDecimal(pdop, 1)}`,
    hrms > gnssLimits.hrmsM && `HRMS ${formatCentimetres(hrms)}`,
    vrms > gnssLimits.vrmsM && `VRMS ${formatCentimetres(vrms)}`,
  ].filter((reason) => reason !== false);
}
