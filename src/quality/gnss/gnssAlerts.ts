import { formatDecimal } from '../../core/format/format';
import type { SurveyPoint } from '../../core/records';
import { hasWeakSolution, isBaseStation, pointHasGnssData } from '../../core/survey/gnssSolution';

/** A point is flagged above these values. The analysis and the reports judge by `gnssLimits`. */
const limits = { hrmsM: 0.03, vrmsM: 0.05, pdop: 3 };

interface GnssCheck {
  fails: (point: SurveyPoint) => boolean;
  reason: (point: SurveyPoint) => string;
}

/** The base's own position was given to it: neither analysis nor reports judge it. */
const exceeds =
  (key: 'hrms' | 'vrms' | 'pdop', limit: number): GnssCheck['fails'] =>
  (point) =>
    !isBaseStation(point) && point[key] > limit;

export const gnssChecks = {
  solution: {
    fails: hasWeakSolution,
    reason: ({ solution }) => `Solução: ${solution}`,
  },
  hrms: {
    fails: exceeds('hrms', limits.hrmsM),
    reason: ({ hrms }) => `HRMS: ${formatDecimal(hrms, 3)} m`,
  },
  vrms: {
    fails: exceeds('vrms', limits.vrmsM),
    reason: ({ vrms }) => `VRMS: ${formatDecimal(vrms, 3)} m`,
  },
  pdop: {
    fails: exceeds('pdop', limits.pdop),
    reason: ({ pdop }) => `PDOP: ${formatDecimal(pdop, 2)}`,
  },
} satisfies Record<string, GnssCheck>;

const allChecks: readonly GnssCheck[] = Object.values(gnssChecks);

/** None for a point that was typed, drawn or imported without a word on its quality: nothing is known to be wrong. */
export function listGnssAlertReasons(point: SurveyPoint): string[] {
  if (!pointHasGnssData(point)) return [];
  return allChecks.filter(({ fails }) => fails(point)).map(({ reason }) => reason(point));
}

export function hasGnssAlert(point: SurveyPoint): boolean {
  return pointHasGnssData(point) && allChecks.some(({ fails }) => fails(point));
}
