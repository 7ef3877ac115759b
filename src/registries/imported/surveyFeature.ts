import type { OutlinedSurvey, PublicFeature } from '../../core/earth/publicFeature';
import { closeRing } from '../../core/geometry/ring';
import type { LonLat } from '../../core/records';
import { readCoordinateSystem } from '../../core/systems/coordinateSystem';
import { locateSurvey } from '../../core/systems/locateSurvey';

/**
 * One survey is shown at a time, the open project's. After a reload it takes the place of itself among the areas that
 * come back.
 */
export const shownSurveyId = 'shown-survey';

/** The boundary of a survey, for checking over the imagery; none when it has no place in the world. */
export function buildSurveyFeature(
  survey: OutlinedSurvey,
  coordinateSystem: string,
  label: string,
): PublicFeature | undefined {
  const { points } = survey;
  const located = locateSurvey(points, readCoordinateSystem(coordinateSystem));
  if (!located || points.length < 3) return undefined;
  const outline = located.places.map(({ lat, lon }): LonLat => [lon, lat]);
  const properties = { arquivo: label, vertices: points.map(({ name }) => name) };
  return {
    id: newFeatureId('survey'),
    sourceId: 'imported-survey',
    sourceLabel: label.replace(/\.[^.]+$/, '') || 'Levantamento importado',
    confidenceLevel: 'user',
    geometry: { type: 'Polygon', coordinates: [closeRing(outline)] },
    properties,
    sanitizedProperties: properties,
    isUsableAsProject: true,
    zone: located.zone,
    survey,
    warning:
      'Geometria importada para conferência visual sobre o satélite. Confira antes de usar em documentos técnicos.',
  };
}

export function newFeatureId(prefix: string): string {
  return `${prefix}_${Date.now()}_${Math.random().toString(36).slice(2, 7)}`;
}
