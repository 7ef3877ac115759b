import { readCoordinateSystem, surveyToLatLon } from '../core/coordinateSystem';
import { closeRing } from '../core/geometry/ring';
import type { OutlinedSurvey, PublicFeature } from '../core/publicFeature';
import { isEasting, isUtmLatitude } from '../core/utmRanges';
import type { LonLat } from '../core/webMercator';
import { newFeatureId } from './newFeatureId';

const isPlace = ([lon, lat]: LonLat) => Math.abs(lon) <= 180 && Math.abs(lat) <= 90;

/** The boundary of a survey, for checking over the imagery; none when it has no place in the world. */
export function buildSurveyFeature(
  survey: OutlinedSurvey,
  coordinateSystem: string,
  label: string,
): PublicFeature | undefined {
  const { points } = survey;
  if (points.length < 3) return undefined;
  const system = readCoordinateSystem(coordinateSystem);
  const isInDegrees = system.projection !== 'UTM' && points.every(({ e, n }) => isPlace([e, n]));
  const outline = points.map((point): LonLat => {
    if (isInDegrees) return [point.e, point.n];
    const { lat, lon } = surveyToLatLon(point, system);
    return [lon, lat];
  });
  // Read in a zone, a total station's own grid lies in Antarctica or far beside the zone. One corner may be mistyped.
  const isInZone = points.some(({ e }, index) => isEasting(e) && isUtmLatitude(outline[index]![1]));
  if (!outline.every(isPlace) || !(isInDegrees || isInZone)) return undefined;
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
    zone: isInDegrees ? undefined : system.zone,
    survey,
    warning:
      'Geometria importada para conferência visual sobre o satélite. Confira antes de usar em documentos técnicos.',
  };
}
