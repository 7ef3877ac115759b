import { isOnGlobe } from '../../core/coordinateSystem';
import type { MemorialModel } from '../../core/records';
import { maySpeakOfSurvey } from '../../core/vertexSources';

/** Over a plan: ground that nobody measured for it is not a topographic survey's. */
export function titlePlan(
  { vertices, centroid }: Pick<MemorialModel, 'vertices' | 'centroid'>,
  coordinateSystem: string,
): string {
  if (!maySpeakOfSurvey(vertices)) return 'PLANTA DO IMÓVEL';
  return isOnGlobe({ centroid }, coordinateSystem)
    ? 'PLANTA TOPOGRÁFICA GEORREFERENCIADA'
    : 'PLANTA TOPOGRÁFICA';
}
