import { getMainPolygonRings, listOuterRings } from '../../core/featureGeometry';
import { boxOfRings } from '../../core/lonLatBox';
import type { PublicFeature } from '../../core/publicFeature';
import type { LonLatBox } from '../../core/webMercator';
import { isFarmAlert } from '../../farm/farmFeatures';
import { showBox } from '../../surface/showBox';
import type { Surface } from '../../surface/surface';

/** Of an alert each part is a place of its own, such as one of several fires. */
const listFramedRings = (feature: PublicFeature) =>
  isFarmAlert(feature)
    ? listOuterRings(feature.geometry)
    : (getMainPolygonRings(feature.geometry)?.slice(0, 1) ?? []);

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
