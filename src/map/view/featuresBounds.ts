import { getMainPolygonRings, listOuterRings } from '../../core/featureGeometry';
import { dropClosingPosition } from '../../core/geometry/ring';
import { boxOfRings } from '../../core/lonLatBox';
import type { LonLatRing, PublicFeature } from '../../core/publicFeature';
import { largestSurveyDeg } from '../../core/utmRanges';
import type { LonLatBox } from '../../core/webMercator';
import { isFarmAlert } from '../../farm/farmFeatures';
import { showBox } from '../../surface/showBox';
import type { Surface } from '../../surface/surface';

/** Of an alert each part is a place of its own, such as one of several fires. */
function listFramedRings(feature: PublicFeature): LonLatRing[] {
  if (isFarmAlert(feature)) return listOuterRings(feature.geometry);
  const outline = getMainPolygonRings(feature.geometry)?.slice(0, 1) ?? [];
  return feature.survey ? outline.map(dropStrayCorners) : outline;
}

/** With a digit missing a survey's corner may lie at a pole: the others tell where the property is. */
function dropStrayCorners(outline: LonLatRing): LonLatRing {
  const corners = dropClosingPosition(outline);
  const middleOf = (axis: 0 | 1) =>
    corners.map((corner) => corner[axis]).sort((a, b) => a - b)[Math.floor(corners.length / 2)]!;
  const [lon, lat] = [middleOf(0), middleOf(1)];
  return corners.filter(
    (corner) =>
      Math.abs(corner[0] - lon) <= largestSurveyDeg && Math.abs(corner[1] - lat) <= largestSurveyDeg,
  );
}

/** The box around the features' main outlines, and all places of alerts; undefined when they have none. */
export function featuresBounds(features: readonly PublicFeature[]): LonLatBox | undefined {
  const rings = features.flatMap(listFramedRings);
  const box = boxOfRings(rings.map((ring) => ring.filter(([lon, lat]) => Number.isFinite(lon + lat))));
  return box[0] <= box[2] ? box : undefined;
}

export function fitViewToFeatures(surface: Surface, features: readonly PublicFeature[]): void {
  const box = featuresBounds(features);
  if (box) showBox(surface, box);
}
