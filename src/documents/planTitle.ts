import type { SurveyPoint } from '../core/records';
import { isEasting } from '../core/utmRanges';
import { maySpeakOfSurvey, type Sourced } from '../core/vertexSources';

/** Over a plan: ground that nobody measured for it is not a topographic survey's. */
export function titlePlan(points: readonly (Sourced & Pick<SurveyPoint, 'e'>)[]): string {
  if (!maySpeakOfSurvey(points)) return 'PLANTA DO IMÓVEL';
  const isPlaced = points.some(({ e }) => isEasting(e));
  return isPlaced ? 'PLANTA TOPOGRÁFICA GEORREFERENCIADA' : 'PLANTA TOPOGRÁFICA';
}
