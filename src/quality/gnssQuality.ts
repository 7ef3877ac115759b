import type { GnssAlertPoint, GnssQualitySummary } from '../core/documentContext';
import { formatDecimal, type MinAvgMax } from '../core/format';
import {
  isAutonomousSolution,
  isBaseStation,
  isFixedSolution,
  isFloatSolution,
  isUnknownSolution,
  pointHasGnssData,
} from '../core/gnssSolution';
import type { SurveyPoint } from '../core/records';
import { isHeightKnown, vertexSourceOf } from '../core/vertexSources';

export type GnssStatus = GnssQualitySummary['status'];

export const gnssStatusLabels: Record<GnssStatus, string> = {
  excellent: 'Excelente',
  good: 'Boa',
  attention: 'Atenção',
  critical: 'Crítica',
};

/**
 * Above these the analysis, the diagnosis and the GNSS report name a measurement as one to look at. The points list warns
 * by stricter limits of its own.
 */
export const gnssLimits = { pdop: 5, hrmsM: 0.05 };

/** A mean up to `good` costs the score nothing, one above `bad` the most. */
export const meanLimits = {
  pdop: { good: 2.5, bad: gnssLimits.pdop },
  hrms: { good: 0.02, bad: gnssLimits.hrmsM },
  vrms: { good: 0.03, bad: 0.08 },
};

/** What the score loses: the first row that the value reaches counts. */
const fixedRatioDeductions = [
  { from: 1, points: 0 },
  { from: 0.9, points: 5 },
  { from: 0.7, points: 15 },
  { from: 0.5, points: 25 },
  { from: 0, points: 40 },
];
const pdopDeductions = [
  { upTo: meanLimits.pdop.good, points: 0 },
  { upTo: 3.5, points: 5 },
  { upTo: meanLimits.pdop.bad, points: 15 },
  { upTo: Number.POSITIVE_INFINITY, points: 25 },
];
const hrmsDeductions = [
  { upTo: meanLimits.hrms.good, points: 0 },
  { upTo: meanLimits.hrms.bad, points: 10 },
  { upTo: Number.POSITIVE_INFINITY, points: 20 },
];
const vrmsDeductions = [
  { upTo: meanLimits.vrms.good, points: 0 },
  { upTo: meanLimits.vrms.bad, points: 5 },
  { upTo: Number.POSITIVE_INFINITY, points: 15 },
];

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
  const fixedCount = points.filter(isFixedSolution).length;
  const hasGnssData = measured.length > 0;
  const pdop = statsOf('pdop');
  const hrms = statsOf('hrms');
  const vrms = statsOf('vrms');
  const unknownCount = measured.filter(isUnknownSolution).length;
  // A file that states no solutions is not worse for it, and a total station has none. Typed and traced points count
  // against the survey.
  const ratedCount = points.filter(
    (point) => pointHasGnssData(point) || vertexSourceOf(point) !== 'measured',
  ).length;
  const fixedRatio = (fixedCount + unknownCount) / ratedCount;
  const score = hasGnssData ? computeGnssScore(fixedRatio, pdop, hrms, vrms) : 100;
  const isImprecise = (pdop?.avg ?? 0) > gnssLimits.pdop || (hrms?.avg ?? 0) > gnssLimits.hrmsM;
  return {
    hasGnssData,
    totalPoints: points.length,
    fixedCount,
    floatCount: points.filter(isFloatSolution).length,
    // Typed or computed points carry the same word without ever having had a solution.
    autonomousCount: measured.filter((point) => isAutonomousSolution(point) && !isUnknownSolution(point))
      .length,
    unknownCount,
    pdop,
    hrms,
    vrms,
    noAltitudeCount: points.filter((point) => !isHeightKnown(point)).length,
    alertPoints: measured.flatMap(describeAlert),
    score,
    // The diagnosis calls the same means a reduced quality.
    status: rateScore(isImprecise ? Math.min(score, leastGoodScore - 1) : score),
  };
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
  rating: 'good' | 'fair' | 'none';
}

/** How many points have each kind of solution; what the file doesn't tell is named only where there is such a point. */
export function listSolutionCounts(summary: GnssQualitySummary): SolutionCount[] {
  const untold: SolutionCount[] = [
    { label: 'Não informada', count: summary.unknownCount, rating: 'none' },
    { label: 'Sem dados GNSS', count: countUnmeasured(summary), rating: 'none' },
  ];
  return [
    { label: 'Fixa', count: summary.fixedCount, rating: 'good' },
    { label: 'Float', count: summary.floatCount, rating: 'fair' },
    { label: 'Autônoma', count: summary.autonomousCount, rating: 'none' },
    ...untold.filter(({ count }) => count > 0),
  ];
}

function describeAlert(point: SurveyPoint): GnssAlertPoint[] {
  const { name, solution, pdop, hrms } = point;
  const reasons = listMeasurementFaults(point);
  return reasons.length > 0 ? [{ name, solution, pdop, hrms, reason: reasons.join(' · ') }] : [];
}

/** Why somebody should look at what a receiver measured; nothing for a good measurement. */
export function listMeasurementFaults(point: Pick<SurveyPoint, 'solution' | 'pdop' | 'hrms'>): string[] {
  const { pdop, hrms } = point;
  return [
    isFloatSolution(point) && 'Solução Float',
    isAutonomousSolution(point) && !isUnknownSolution(point) && 'Solução Autônoma',
    pdop > gnssLimits.pdop && `PDOP ${formatDecimal(pdop, 1)}`,
    hrms > gnssLimits.hrmsM && `HRMS ${formatDecimal(hrms * 100, 1)} cm`,
  ].filter((reason) => reason !== false);
}

export function computeGnssScore(
  fixedRatio: number,
  pdop?: MinAvgMax | null,
  hrms?: MinAvgMax | null,
  vrms?: MinAvgMax | null,
): number {
  const deduct = (stats: MinAvgMax | null | undefined, rows: readonly { upTo: number; points: number }[]) =>
    (stats && rows.find(({ upTo }) => stats.avg <= upTo)?.points) ?? 0;
  const score =
    100 -
    (fixedRatioDeductions.find(({ from }) => fixedRatio >= from)?.points ?? 0) -
    deduct(pdop, pdopDeductions) -
    deduct(hrms, hrmsDeductions) -
    deduct(vrms, vrmsDeductions);
  return Math.min(100, Math.max(0, Math.round(score)));
}

const leastGoodScore = 70;

function rateScore(score: number): GnssStatus {
  if (score >= 90) return 'excellent';
  if (score >= leastGoodScore) return 'good';
  return score >= 45 ? 'attention' : 'critical';
}
