import { getMainPolygonRings } from '../../core/featureGeometry';
import { boxOfRings } from '../../core/lonLatBox';
import type { PublicFeature } from '../../core/publicFeature';
import type { LonLatBox } from '../../core/webMercator';
import { showBox } from '../../surface/showBox';
import type { Surface } from '../../surface/surface';

/** The box around the features' main outlines; undefined when they have none. */
export function featuresBounds(features: readonly PublicFeature[]): LonLatBox | undefined {
  const rings = features.flatMap(({ geometry }) => getMainPolygonRings(geometry)?.slice(0, 1) ?? []);
  const box = boxOfRings(rings.map((ring) => ring.filter(([lon, lat]) => Number.isFinite(lon + lat))));
  return box[0] <= box[2] ? box : undefined;
}

export function fitViewToFeatures(surface: Surface, features: readonly PublicFeature[]): void {
  const box = featuresBounds(features);
  if (box) showBox(surface, box);
}
