import type { LatLon } from '../core/records';
import { inferUtmZone } from '../core/utmCoordinates';
import { largestSurveyDeg } from './surveyExtent';

/** The zone of a place. Where its survey crosses the equator, northings are southern: they don't fall below zero. */
export function findSurveyZone(place: LatLon, survey: readonly LatLon[]): string {
  const southern = survey.find(({ lat }) => lat < 0 && place.lat - lat <= largestSurveyDeg);
  return inferUtmZone(place.lon, (southern ?? place).lat);
}
