import { formatDecimal } from '../../core/format/format';
import { missingMark } from '../../core/format/formatText';
import type { SurveyPoint, VertexSource } from '../../core/records';
import {
  fixedSolution,
  isBaseStation,
  isFloatSolution,
  isUnknownSolution,
  pointHasGnssData,
} from '../../core/survey/gnssSolution';
import { vertexSourceOf } from '../../core/survey/vertexSources';
import { Chip } from '../../ui/Notice';
import styles from './GnssBadge.module.css';
import { gnssChecks, listGnssAlertReasons } from './gnssAlerts';

/** The quality of one point: a pill, or with its figures and what is wrong with them. */
export function GnssBadge({ point, compact = false }: { point: SurveyPoint; compact?: boolean }) {
  const reasons = listGnssAlertReasons(point);
  const solution = describeSolution(point);
  const tone = pickSolutionTone(point);
  if (compact) {
    return (
      <Chip tone={tone} title={reasons.join(', ') || undefined}>
        {solution}
        {reasons.length > 0 && ' ⚠'}
      </Chip>
    );
  }
  // 0 stands for a figure that the source doesn't give.
  const metres = (value: number) => (value === 0 ? missingMark : `${formatDecimal(value, 3)} m`);
  return (
    <div className={styles.badge}>
      <Chip tone={tone}>{solution}</Chip>
      <Chip tone={gnssChecks.hrms.fails(point) ? 'error' : 'neutral'}>HRMS {metres(point.hrms)}</Chip>
      <Chip tone={gnssChecks.vrms.fails(point) ? 'error' : 'neutral'}>VRMS {metres(point.vrms)}</Chip>
      <span className={gnssChecks.pdop.fails(point) ? styles.highPdop : styles.pdop}>
        PDOP {point.pdop === 0 ? missingMark : formatDecimal(point.pdop, 2)}
      </span>
      {reasons.length > 0 && <p className={styles.reasons}>⚠ {reasons.join(' · ')}</p>}
    </div>
  );
}

/** The tone of the pill that shows a point's solution; neutral where nobody told one. */
export function pickSolutionTone(point: SurveyPoint) {
  const isTold = pointHasGnssData(point) && !isUnknownSolution(point);
  return isTold ? solutionBadgeClass(point.solution) : 'neutral';
}

/** The tone of a solution that is told. */
export function solutionBadgeClass(solution: string): 'success' | 'warn' | 'error' {
  if (solution === fixedSolution || isBaseStation({ solution })) return 'success';
  return isFloatSolution({ solution }) ? 'warn' : 'error';
}

/** Stands where a measured point names its solution. */
const sourceLabels: Record<VertexSource, string> = {
  measured: 'Medido',
  file: 'Sem dados GNSS',
  typed: 'Digitado',
  walked: 'GPS do celular',
  traced: 'Traçado no mapa',
  registry: 'Base pública',
  divided: 'Calculado',
  computed: 'Calculado',
  sketched: 'Desenhado',
};

export function describeSolution(point: SurveyPoint): string {
  return pointHasGnssData(point) ? point.solution : sourceLabels[vertexSourceOf(point)];
}
