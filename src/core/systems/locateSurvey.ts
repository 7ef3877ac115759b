import type { LatLon, PlaneVertex } from '../records';
import { type SurveySystem, surveyToLatLon } from './coordinateSystem';
import { isEasting, isOnEarth, isUtmLatitude } from './utmZones';

interface SurveyPlaces {
  /** One a point. */
  places: LatLon[];
  /** The UTM zone in which the points were read; none for a survey in degrees. */
  zone?: string;
}

/**
 * Where a survey lies on the earth: nowhere, if its numbers have an origin of their own, such as a total station's. Read
 * in a zone, those lie in Antarctica or far beside the zone. One corner among others may be mistyped.
 */
export function locateSurvey(points: readonly PlaneVertex[], system: SurveySystem): SurveyPlaces | undefined {
  if (points.length === 0) return undefined;
  const asDegrees = points.map(({ e, n }) => ({ lat: n, lon: e }));
  if (system.projection !== 'UTM' && asDegrees.every(isOnEarth)) return { places: asDegrees };
  const places = points.map((point) => surveyToLatLon(point, system));
  const isInZone = points.some(({ e }, i) => isEasting(e) && isUtmLatitude(places[i]!.lat));
  return isInZone && places.every(isOnEarth) ? { places, zone: system.zone } : undefined;
}
