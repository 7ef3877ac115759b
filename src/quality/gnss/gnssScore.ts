import type { MinAvgMax } from '../../core/format/format';
import type { GnssQualitySummary } from '../../core/memorial/documentContext';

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
export const gnssLimits = { pdop: 5, hrmsM: 0.05, vrmsM: 0.08 };

/** A mean up to `good` costs the score nothing, one above `bad` the most. */
export const meanLimits = {
  pdop: { good: 2.5, bad: gnssLimits.pdop },
  hrmsM: { good: 0.02, bad: gnssLimits.hrmsM },
  vrmsM: { good: 0.03, bad: gnssLimits.vrmsM },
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
  { upTo: meanLimits.hrmsM.good, points: 0 },
  { upTo: meanLimits.hrmsM.bad, points: 10 },
  { upTo: Number.POSITIVE_INFINITY, points: 20 },
];
const vrmsDeductions = [
  { upTo: meanLimits.vrmsM.good, points: 0 },
  { upTo: meanLimits.vrmsM.bad, points: 5 },
  { upTo: Number.POSITIVE_INFINITY, points: 15 },
];

export function computeGnssScore(
  fixedRatio: number,
  pdop: MinAvgMax | undefined,
  hrms: MinAvgMax | undefined,
  vrms: MinAvgMax | undefined,
): number {
  const deduct = (stats: MinAvgMax | undefined, rows: readonly { upTo: number; points: number }[]) =>
    (stats && rows.find(({ upTo }) => stats.avg <= upTo)?.points) ?? 0;
  const score =
    100 -
    (fixedRatioDeductions.find(({ from }) => fixedRatio >= from)?.points ?? 0) -
    deduct(pdop, pdopDeductions) -
    deduct(hrms, hrmsDeductions) -
    deduct(vrms, vrmsDeductions);
  return Math.min(100, Math.max(0, Math.round(score)));
}

/** The least score of each, the best first. */
const grades: { status: GnssStatus; from: number }[] = [
  { status: 'excellent', from: 90 },
  { status: 'good', from: 70 },
  { status: 'attention', from: 45 },
];

/** What a score means. No score makes measurements good whose means are above the limits. */
export function gradeGnssScore(
  score: number,
  { pdop, hrms, vrms }: Pick<GnssQualitySummary, 'pdop' | 'hrms' | 'vrms'>,
): GnssStatus {
  const isImprecise =
    (pdop?.avg ?? 0) > gnssLimits.pdop ||
    (hrms?.avg ?? 0) > gnssLimits.hrmsM ||
    (vrms?.avg ?? 0) > gnssLimits.vrmsM;
  const status = grades.find(({ from }) => score >= from)?.status ?? 'critical';
  return isImprecise && status !== 'critical' ? 'attention' : status;
}
