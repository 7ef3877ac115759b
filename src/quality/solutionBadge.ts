import {
  fixedSolution,
  isBaseStation,
  isFloatSolution,
  isUnknownSolution,
  pointHasGnssData,
} from '../core/gnssSolution';
import type { SurveyPoint } from '../core/records';
import { type VertexSource, vertexSourceOf } from '../core/vertexSources';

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
