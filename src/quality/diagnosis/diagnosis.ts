/*
 * Runs the checks from its list over one project input and condenses their findings into a report.
 * Checks with nothing to judge drop out, the remaining penalties are taken from 100, and the score
 * decides the status. The findings are then split by severity, and a closing sentence tells how
 * far the precision could be judged.
 */
import { countOf } from '../../core/format/format';
import { isBaseStation } from '../../core/survey/gnssSolution';
import { checkGnssQuality, checkPrecisionLimit } from './checkGnssQuality';
import type { DiagnosisInput, DiagnosisItem, DiagnosisSeverity } from './diagnosisCheck';
import { perimeterChecks } from './perimeterChecks';
import { propertyChecks } from './propertyChecks';

export type DiagnosisStatus = 'ready' | 'attention' | 'fix';

export interface DiagnosisReport {
  /** 0 to 100. */
  score: number;
  status: DiagnosisStatus;
  errors: DiagnosisItem[];
  warnings: DiagnosisItem[];
  approved: DiagnosisItem[];
  /** What it means when nothing is wrong. */
  clearance: string;
}

/** In the order in which the findings are shown. */
const checks = [...perimeterChecks, ...propertyChecks, checkGnssQuality, checkPrecisionLimit];

/** The automatic review before the export. It advises and blocks nothing. */
export function diagnoseProject(input: DiagnosisInput): DiagnosisReport {
  const findings = checks.map((check) => check(input)).filter((finding) => finding !== undefined);
  const penalties = findings.reduce((sum, { penalty }) => sum + penalty, 0);
  // Penalties can add up to more than 100, so the score stops at 0. Penalties of 25 and 8 leave
  // 67, which is "attention".
  const score = Math.max(0, Math.round(100 - penalties));
  const withSeverity = (wanted: DiagnosisSeverity): DiagnosisItem[] =>
    findings.filter(({ severity }) => severity === wanted).map(({ penalty, ...item }) => item);
  return {
    score,
    status: rateScore(score),
    errors: withSeverity('error'),
    warnings: withSeverity('warning'),
    approved: withSeverity('ok'),
    clearance: describeClearance(input),
  };
}

/**
 * Base stations don't count. If 3 of 9 judged vertices have an hrms of 0, the text names 3; if all
 * 9 do, it names no number.
 */
function describeClearance({ vertices }: DiagnosisInput): string {
  const judged = vertices.filter((vertex) => !isBaseStation(vertex));
  const untold = judged.filter(({ hrms }) => hrms <= 0).length;
  if (untold === 0) return 'Tudo verificado e aprovado.';
  const where = untold < judged.length ? ` em ${countOf(untold, 'vértice')}` : '';
  return `Nada a corrigir. A precisão da medição não foi verificada${where}: o levantamento não a informa.`;
}

function rateScore(score: number): DiagnosisStatus {
  if (score >= 80) return 'ready';
  return score >= 50 ? 'attention' : 'fix';
}
