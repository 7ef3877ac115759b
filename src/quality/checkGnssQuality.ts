import { countOf, formatCentimetres, formatDecimal } from '../core/format';
import {
  autonomousSolution,
  isBaseStation,
  isFixedSolution,
  isFloatSolution,
  pointHasGnssData,
} from '../core/gnssSolution';
import type { SurveyPoint } from '../core/records';
import { maySpeakOfSurvey } from '../core/vertexSources';
import { approved, type DiagnosisInput, type Finding } from './diagnosisCheck';
import { summarizeGnssQuality } from './gnssQuality';
import { gnssLimits } from './gnssScore';

/** How well the vertices with a quality record were measured. */
interface MeasuredQuality {
  count: number;
  /** Vertices with a float or an autonomous solution. */
  weakCount: number;
  /** Vertices whose solution the source doesn't tell, as SIGEF spreadsheets, which state only the precision. */
  untoldCount: number;
  /** Means; none when no vertex has the value. */
  pdop: number | undefined;
  hrmsM: number | undefined;
  vrmsM: number | undefined;
}

/** Judges by rules of its own: a vertical precision alone is no quality record here, and unknown solutions pass. */
export function checkGnssQuality({ vertices }: DiagnosisInput): Finding | undefined {
  const judged = vertices.filter((vertex) => !isBaseStation(vertex));
  const measured = judged.filter(hasQualityRecord);
  if (measured.length === 0) {
    if (!maySpeakOfSurvey(vertices)) return undefined;
    return approved(
      'gnss-unknown',
      'Dados GNSS não disponíveis',
      'O levantamento não traz dados de qualidade GNSS.',
    );
  }
  const quality = summarizeQuality(measured);
  const problems = listProblems(quality);
  return problems.length > 0 ? reportProblems(problems, quality) : approveQuality(quality, judged.length);
}

function hasQualityRecord(vertex: SurveyPoint): boolean {
  const hasRecord = vertex.pdop > 0 || vertex.hrms > 0 || isFixedSolution(vertex) || isFloatSolution(vertex);
  return hasRecord && pointHasGnssData(vertex);
}

function summarizeQuality(measured: readonly SurveyPoint[]): MeasuredQuality {
  const isWeak = (vertex: SurveyPoint) => isFloatSolution(vertex) || vertex.solution === autonomousSolution;
  const weakCount = measured.filter(isWeak).length;
  const { pdop, hrms, vrms } = summarizeGnssQuality(measured);
  return {
    count: measured.length,
    weakCount,
    untoldCount: measured.filter((vertex) => !isFixedSolution(vertex)).length - weakCount,
    pdop: pdop?.avg,
    hrmsM: hrms?.avg,
    vrmsM: vrms?.avg,
  };
}

function listProblems({ weakCount, pdop = 0, hrmsM = 0, vrmsM = 0 }: MeasuredQuality): string[] {
  return [
    weakCount > 0 && `${countOf(weakCount, 'ponto')} sem solução Fixo`,
    pdop > gnssLimits.pdop && `PDOP médio elevado: ${formatDecimal(pdop, 1)}`,
    hrmsM > gnssLimits.hrmsM && `HRMS médio: ${formatCentimetres(hrmsM)}`,
    vrmsM > gnssLimits.vrmsM && `VRMS médio: ${formatCentimetres(vrmsM)}`,
  ].filter((problem) => problem !== false);
}

function reportProblems(problems: readonly string[], { weakCount }: MeasuredQuality): Finding {
  // Says how many are weak, because the GNSS analysis calls such a survey good or excellent as a whole.
  const where = problems.length === 1 && weakCount > 0 ? ` em ${countOf(weakCount, 'ponto')}` : '';
  return {
    id: 'gnss-quality',
    severity: 'warning',
    penalty: 5,
    title: `Qualidade GNSS reduzida${where}`,
    detail: problems.join(' · '),
  };
}

function approveQuality({ count, untoldCount, pdop, hrmsM }: MeasuredQuality, judgedCount: number): Finding {
  const measured = count === judgedCount ? 'Todos os pontos' : `${count} de ${judgedCount} pontos`;
  const facts = [
    untoldCount > 0
      ? `Solução não informada em ${countOf(untoldCount, 'ponto')}`
      : `${measured} com solução Fixo`,
    ...(pdop === undefined ? [] : [`PDOP: ${formatDecimal(pdop, 1)}`]),
    hrmsM === undefined ? 'HRMS não informado' : `HRMS: ${formatCentimetres(hrmsM)}`,
  ];
  return approved(
    'gnss-fixed',
    hrmsM === undefined ? 'Precisão GNSS não informada' : 'Qualidade GNSS boa',
    facts.join(' | '),
  );
}
