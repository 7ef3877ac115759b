import { boxOfPlaces } from '../../core/lonLatBox';
import type { PublicFeature } from '../../core/publicFeature';
import type { LatLon } from '../../core/records';
import { frameBox } from '../../surface/frameGround';
import type { ZoomRange } from '../../surface/view';
import { featuresBounds } from './featureBounds';

export const mapZoomRange: ZoomRange = { min: 4, max: 20 };

const brazil = { lat: -14.2, lon: -51.9, zoom: 4 };
const singleVertexZoom = 18;
/** Near enough to correct a small area; a larger one is shown whole. */
const nearestZoom = 17;

interface Opening {
  features: readonly PublicFeature[];
  vertices: readonly LatLon[];
  width: number;
  height: number;
  /** Where the map was when it was left. */
  last?: LatLon & { zoom: number };
}

/** The first view of the map: what it was opened with, else the place where it was left, else the whole country. */
export function findFirstView({
  features,
  vertices,
  width,
  height,
  last,
}: Opening): LatLon & { zoom: number } {
  const box = featuresBounds(features);
  if (box) return frameBox(box, width, height);
  if (vertices.length === 0) return last ?? brazil;
  if (vertices.length === 1) return { ...findMiddle(vertices), zoom: singleVertexZoom };
  const extent = boxOfPlaces(vertices);
  return { ...findMiddle(vertices), zoom: Math.min(nearestZoom, frameBox(extent, width, height).zoom) };
}

function findMiddle(places: readonly LatLon[]): LatLon {
  const sum = places.reduce((all, { lat, lon }) => ({ lat: all.lat + lat, lon: all.lon + lon }), {
    lat: 0,
    lon: 0,
  });
  return { lat: sum.lat / places.length, lon: sum.lon / places.length };
}
