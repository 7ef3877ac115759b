/*
 * Judges the GNSS quality of a perimeter as one finding and, separately, reports vertices whose
 * precision fails the perimeter validation. checkGnssQuality drops base stations, summarizes the
 * points with GNSS data, and looks for reduced quality before it approves. checkPrecisionLimit
 * does not use that summary and can add its error beside a GNSS warning.
 */
import { countOf, formatCentimetres, formatDecimal } from '../../core/format/format';
import type { GnssQualitySummary } from '../../core/memorial/documentContext';
import { isBaseStation, pointHasGnssData } from '../../core/survey/gnssSolution';
import { maySpeakOfSurvey } from '../../core/survey/vertexSources';
import { summarizeGnssQuality } from '../gnss/gnssQuality';
import { gnssLimits } from '../gnss/gnssScore';
import { checkPrecision } from '../perimeterValidation';
import { approved, type DiagnosisInput, type Finding } from './diagnosisCheck';

/** Judges only the vertices that a receiver measured. */
export function checkGnssQuality({ vertices }: DiagnosisInput): Finding | undefined {
  const judged = vertices.filter((vertex) => !isBaseStation(vertex));
  const measured = summarizeGnssQuality(judged.filter(pointHasGnssData));
  // Without GNSS data, a survey gets a neutral approval and other ground gets no entry.
  if (!measured.hasGnssData) {
    if (!maySpeakOfSurvey(vertices)) return undefined;
    return approved(
      'gnss-unknown',
      'Dados GNSS não disponíveis',
      'O levantamento não traz dados de qualidade GNSS.',
    );
  }
  // The order matters: approveQuality writes its texts on the assumption that no weak solution was
  // found.
  return findReducedQuality(measured) ?? approveQuality(measured, judged.length);
}

/** A vertex that INCRA accepts on no boundary makes its papers useless there, however good the others are. */
export function checkPrecisionLimit({ vertices }: DiagnosisInput): Finding | undefined {
  const precision = checkPrecision(vertices);
  // Other results, including none at all, lead to no finding here; only an outright error does.
  if (precision?.status !== 'error') return undefined;
  return {
    id: 'precision-limit',
    severity: 'error',
    penalty: 25,
    title: 'Precisão fora do limite do INCRA',
    detail: precision.detail,
  };
}

function findReducedQuality(measured: GnssQualitySummary): Finding | undefined {
  const weakCount = measured.floatCount + measured.autonomousCount;
  // A quantity that was not recorded becomes 0 and so stays under its limit.
  const pdop = measured.pdop?.avg ?? 0;
  const hrmsM = measured.hrms?.avg ?? 0;
  const vrmsM = measured.vrms?.avg ?? 0;
  // The limits are exclusive, and the means are compared in metres although the texts show
  // centimetres.
  const problems = [
    weakCount > 0 && `${countOf(weakCount, 'ponto')} sem solução Fixo`,
    pdop > gnssLimits.pdop && `PDOP médio elevado: ${formatDecimal(pdop, 1)}`,
    hrmsM > gnssLimits.hrmsM && `HRMS médio: ${formatCentimetres(hrmsM)}`,
    vrmsM > gnssLimits.vrmsM && `VRMS médio: ${formatCentimetres(vrmsM)}`,
  ].filter((problem) => problem !== false);
  if (problems.length === 0) return undefined;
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

function approveQuality(measured: GnssQualitySummary, judgedCount: number): Finding {
  const { totalPoints, unknownCount, pdop, hrms } = measured;
  const fixed = totalPoints === judgedCount ? 'Todos os pontos' : `${totalPoints} de ${judgedCount} pontos`;
  // A missing PDOP is left out without a word, while a missing HRMS is stated, because the title
  // then changes as well.
  const facts = [
    // SIGEF's spreadsheets state only the precision.
    unknownCount > 0
      ? `Solução não informada em ${countOf(unknownCount, 'ponto')}`
      : `${fixed} com solução Fixo`,
    ...(pdop ? [`PDOP: ${formatDecimal(pdop.avg, 1)}`] : []),
    hrms ? `HRMS: ${formatCentimetres(hrms.avg)}` : 'HRMS não informado',
  ];
  return approved(
    'gnss-fixed',
    hrms ? 'Qualidade GNSS boa' : 'Precisão GNSS não informada',
    facts.join(' | '),
  );
}
