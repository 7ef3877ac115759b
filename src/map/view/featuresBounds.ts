import { getMainPolygonRings, listOuterRings } from '../../core/earth/featureGeometry';
import { boxOfPlaces } from '../../core/earth/lonLatBox';
import type { LonLatRing, PublicFeature } from '../../core/earth/publicFeature';
import { openRing } from '../../core/geometry/ring';
import type { LatLon, LonLatBox } from '../../core/records';
import { largestSurveyDeg } from '../../core/systems/utmZones';
import { isFarmAlert } from '../../farm/farmFeatures';
import { showPlaces } from '../../surface/frameGround';
import type { Surface } from '../../surface/surface';

/** The box around them; undefined when the features have none. */
export function featuresBounds(features: readonly PublicFeature[]): LonLatBox | undefined {
  const places = listFramedPlaces(features);
  return places.length > 0 ? boxOfPlaces(places) : undefined;
}

/** The corners of the features' main outlines, and all places of alerts. */
export function listFramedPlaces(features: readonly PublicFeature[]): LatLon[] {
  return features
    .flatMap(listFramedRings)
    .flatMap((ring) => ring.filter(([lon, lat]) => Number.isFinite(lon + lat)))
    .map(([lon, lat]) => ({ lat, lon }));
}

/** Of an alert each part is a place of its own, such as one of several fires. */
function listFramedRings(feature: PublicFeature): LonLatRing[] {
  if (isFarmAlert(feature)) return listOuterRings(feature.geometry);
  const outline = getMainPolygonRings(feature.geometry)?.slice(0, 1) ?? [];
  return feature.survey ? outline.map(dropStrayCorners) : outline;
}

/** With a digit missing a survey's corner may lie at a pole: the others tell where the property is. */
function dropStrayCorners(outline: LonLatRing): LonLatRing {
  const corners = openRing(outline);
  const middleOf = (axis: 0 | 1) =>
    corners.map((corner) => corner[axis]).sort((a, b) => a - b)[Math.floor(corners.length / 2)]!;
  const [lon, lat] = [middleOf(0), middleOf(1)];
  return corners.filter(
    (corner) =>
      Math.abs(corner[0] - lon) <= largestSurveyDeg && Math.abs(corner[1] - lat) <= largestSurveyDeg,
  );
}

export function fitViewToFeatures(surface: Surface, features: readonly PublicFeature[]): void {
  const places = listFramedPlaces(features);
  if (places.length > 0) showPlaces(surface, places);
}
