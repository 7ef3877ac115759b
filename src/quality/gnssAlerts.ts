import { fixedSolution } from '../core/gnssSolution';
import type { SurveyPoint } from '../core/records';

/** A point is flagged above these values. The quality analysis and the reports judge by limits of their own. */
const limits = { hrmsM: 0.03, vrmsM: 0.05, pdop: 3 };

interface GnssCheck {
  fails: (point: SurveyPoint) => boolean;
  reason: (point: SurveyPoint) => string;
}

export const gnssChecks = {
  solution: {
    fails: ({ solution }) => solution !== fixedSolution,
    reason: ({ solution }) => `Solução: ${solution}`,
  },
  hrms: {
    fails: ({ hrms }) => hrms > limits.hrmsM,
    reason: ({ hrms }) => `HRMS: ${hrms.toFixed(3)} m`,
  },
  vrms: {
    fails: ({ vrms }) => vrms > limits.vrmsM,
    reason: ({ vrms }) => `VRMS: ${vrms.toFixed(3)} m`,
  },
  pdop: {
    fails: ({ pdop }) => pdop > limits.pdop,
    reason: ({ pdop }) => `PDOP: ${pdop.toFixed(2)}`,
  },
} satisfies Record<string, GnssCheck>;

const allChecks: readonly GnssCheck[] = Object.values(gnssChecks);

export function hasGnssAlert(point: SurveyPoint): boolean {
  return allChecks.some(({ fails }) => fails(point));
}

export function listGnssAlertReasons(point: SurveyPoint): string[] {
  return allChecks.filter(({ fails }) => fails(point)).map(({ reason }) => reason(point));
}

/** The tone of the pill that shows the solution. */
export function solutionBadgeClass(solution: string): 'success' | 'warn' | 'error' {
  if (solution === fixedSolution) return 'success';
  return solution === 'Float' ? 'warn' : 'error';
}
