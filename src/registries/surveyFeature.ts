import { readCoordinateSystem, surveyToLatLon } from '../core/coordinateSystem';
import { closeRing } from '../core/geometry/ring';
import type { OutlinedSurvey, PublicFeature } from '../core/publicFeature';
import type { SurveyPoint } from '../core/records';
import type { LonLat } from '../core/webMercator';
import { newFeatureId } from './newFeatureId';

/** The boundary of a survey, for checking over the imagery; none when it has no place in the world. */
export function buildSurveyFeature(
  survey: OutlinedSurvey,
  coordinateSystem: string,
  label: string,
): PublicFeature | undefined {
  const { points } = survey;
  if (points.length < 3) return undefined;
  const system = readCoordinateSystem(coordinateSystem);
  const isInDegrees = ({ e, n }: SurveyPoint) => Math.abs(e) <= 180 && Math.abs(n) <= 90;
  const outline = points.map((point): LonLat => {
    const { e, n } = point;
    if (isInDegrees(point)) return [e, n];
    const { lat, lon } = surveyToLatLon({ e, n }, system);
    return [lon, lat];
  });
  const ring = closeRing(outline);
  if (!ring.every(([lon, lat]) => Math.abs(lon) <= 180 && Math.abs(lat) <= 90)) return undefined;
  const properties = { arquivo: label, vertices: points.map(({ name }) => name) };
  return {
    id: newFeatureId('survey'),
    sourceId: 'imported-survey',
    sourceLabel: label.replace(/\.[^.]+$/, '') || 'Levantamento importado',
    confidenceLevel: 'user',
    geometry: { type: 'Polygon', coordinates: [ring] },
    properties,
    sanitizedProperties: properties,
    isUsableAsProject: true,
    zone: points.some(isInDegrees) ? undefined : system.zone,
    survey,
    warning:
      'Geometria importada para conferência visual sobre o satélite. Confira antes de usar em documentos técnicos.',
  };
}
