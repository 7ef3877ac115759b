import { featureBox } from '../../core/earth/featureGeometry';
import type { PublicFeature } from '../../core/earth/publicFeature';
import type { LatLon } from '../../core/records';
import type { LayerBase } from '../../registries/publicLayers';

/** How much of a layer is drawn. */
type RenderLevel = 'hidden' | 'preview' | 'linework' | 'detailed';

/** From farther away than this none of the SIGEF parcels are drawn. */
const firstSigefZoom = 12;
/** From farther away than this only a preview of them is drawn. */
export const wholeSigefZoom = 14;
const detailedSigefZoom = 16;

/** How many parcels the preview has. */
export const previewLimit = 150;

export function renderLevelForZoom(zoom: number): RenderLevel {
  if (zoom < firstSigefZoom) return 'hidden';
  if (zoom < wholeSigefZoom) return 'preview';
  return zoom < detailedSigefZoom ? 'linework' : 'detailed';
}

/** How many of the large environmental areas are drawn. */
const environmentalLimit = 500;
const environmentalTolerancePx = 3;

interface LayerDrawing {
  level: RenderLevel;
  /** At most so many outlines are drawn. */
  limit: number;
  /** Details that are smaller than this are left out. */
  tolerancePx?: number;
}

export function chooseLayerDrawing(base: LayerBase, zoom: number): LayerDrawing {
  if (base === 'ambiental') {
    return { level: 'linework', limit: environmentalLimit, tolerancePx: environmentalTolerancePx };
  }
  const level = base === 'sigef' ? renderLevelForZoom(zoom) : 'linework';
  return { level, limit: level === 'preview' ? previewLimit : Number.POSITIVE_INFINITY };
}

/** At most `count` features, those nearest to a place. */
export function nearestFeatures(
  features: readonly PublicFeature[],
  place: LatLon,
  count: number,
): readonly PublicFeature[] {
  if (features.length <= count) return features;
  return features
    .map((feature) => ({ feature, distance: squaredDegreesTo(feature, place) }))
    .sort((a, b) => a.distance - b.distance)
    .slice(0, count)
    .map(({ feature }) => feature);
}

/** To the box around the feature: a large farm is near to whoever stands in it, however far its corners are. */
function squaredDegreesTo({ geometry }: PublicFeature, { lat, lon }: LatLon): number {
  const [west, south, east, north] = featureBox(geometry);
  return Math.max(west - lon, 0, lon - east) ** 2 + Math.max(south - lat, 0, lat - north) ** 2;
}
