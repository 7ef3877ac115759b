import { listOuterRings } from '../../core/featureGeometry';
import type { PublicFeature } from '../../core/publicFeature';
import type { LatLon } from '../../core/records';

/** How much of the SIGEF layers is drawn. */
type RenderLevel = 'hidden' | 'preview' | 'linework' | 'detailed';

/** From farther away than this none of their parcels are drawn. */
const firstSigefZoom = 12;
/** From farther away than this only a preview of the parcels is drawn. */
export const wholeSigefZoom = 14;
const detailedSigefZoom = 16;

/** How many parcels the preview has. */
export const previewLimit = 150;

export function renderLevelForZoom(zoom: number): RenderLevel {
  if (zoom < firstSigefZoom) return 'hidden';
  if (zoom < wholeSigefZoom) return 'preview';
  return zoom < detailedSigefZoom ? 'linework' : 'detailed';
}

/** At most `count` features: those whose first vertex is nearest to the centre. */
export function nearestFeatures(
  features: readonly PublicFeature[],
  center: LatLon,
  count: number,
): readonly PublicFeature[] {
  if (features.length <= count) return features;
  return features
    .map((feature) => ({ feature, distance: squaredDegreesTo(feature, center) }))
    .sort((a, b) => a.distance - b.distance)
    .slice(0, count)
    .map(({ feature }) => feature);
}

function squaredDegreesTo({ geometry }: PublicFeature, { lat, lon }: LatLon): number {
  const first = listOuterRings(geometry)[0]?.[0];
  return first ? (first[0] - lon) ** 2 + (first[1] - lat) ** 2 : Number.POSITIVE_INFINITY;
}
