import { boxOfPlaces, boxOfRings, getMainPolygonRings } from '../core/featureGeometry';
import type { PublicFeature } from '../core/publicFeature';
import type { LatLon } from '../core/records';
import type { LonLatBox } from '../core/webMercator';
import type { Surface } from '../surface/surface';
import { panBy, pixelOf, type SurfaceView } from '../surface/view';

/** The box around the features' main outlines; none when they have none. */
export function featuresBounds(features: readonly PublicFeature[]): LonLatBox | undefined {
  const rings = features.flatMap(({ geometry }) => getMainPolygonRings(geometry)?.slice(0, 1) ?? []);
  const box = boxOfRings(rings.map((ring) => ring.filter(([lon, lat]) => Number.isFinite(lon + lat))));
  return box[0] <= box[2] ? box : undefined;
}

const nearestFit = 18;
const farthestFit = 11;
const filledShare = 0.8;

/** The nearest zoom at which a box fills at most four fifths of the view. */
export function fitZoomForSpan(
  lonSpan: number,
  latSpan: number,
  lat: number,
  width: number,
  height: number,
): number {
  const narrowing = Math.max(0.01, Math.cos((lat * Math.PI) / 180));
  for (let zoom = nearestFit; zoom > farthestFit; zoom--) {
    const pixelsPerDegree = (256 * 2 ** zoom) / 360;
    if (
      Math.max(lonSpan, 1e-6) * pixelsPerDegree <= filledShare * width &&
      (Math.max(latSpan, 1e-6) * pixelsPerDegree) / narrowing <= filledShare * height
    ) {
      return zoom;
    }
  }
  return farthestFit;
}

/** Centre and zoom that show a box whole. */
export function frameBox(
  [west, south, east, north]: LonLatBox,
  width: number,
  height: number,
): LatLon & { zoom: number } {
  const lat = (south + north) / 2;
  return {
    lat,
    lon: (west + east) / 2,
    zoom: fitZoomForSpan(east - west, north - south, lat, width, height),
  };
}

/** Shares of the view's height between the bars at its top and a panel at its foot. */
const freeHeight = { from: 0.15, to: 0.5 };

/** The view that shows a ring whole above an open panel; none when it can be seen there already. */
export function frameAbovePanel(view: SurfaceView, ring: readonly LatLon[]): SurfaceView | undefined {
  const [west, south, east, north] = boxOfPlaces(ring);
  const [top, bottom] = [freeHeight.from * view.height, freeHeight.to * view.height];
  const from = pixelOf(view, { lat: north, lon: west });
  const to = pixelOf(view, { lat: south, lon: east });
  if (from.x >= 0 && from.y >= top && to.x <= view.width && to.y <= bottom) return undefined;
  const frame = frameBox([west, south, east, north], view.width, bottom - top);
  return panBy({ ...view, ...frame }, 0, (top + bottom - view.height) / 2);
}

export function fitViewToFeatures(surface: Surface, features: readonly PublicFeature[]): void {
  const box = featuresBounds(features);
  if (!box) return;
  const { width, height } = surface.latest();
  const frame = frameBox(box, width, height);
  surface.show(frame, frame.zoom);
}
