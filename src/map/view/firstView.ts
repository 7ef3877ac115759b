import { boxOfPlaces } from '../../core/featureGeometry';
import type { PublicFeature } from '../../core/publicFeature';
import type { LatLon } from '../../core/records';
import { frameBox } from '../../surface/frameGround';
import type { ZoomRange } from '../../surface/view';
import { featuresBounds } from './featureBounds';

export const mapZoomRange: ZoomRange = { min: 4, max: 20 };

const brazil = { lat: -14.2, lon: -51.9, zoom: 4 };

interface Opening {
  features: readonly PublicFeature[];
  vertices: readonly LatLon[];
  width: number;
  height: number;
  /** Where it stood when it was left. */
  last?: LatLon & { zoom: number };
}

/** What the map shows first: what it was opened with, else where it was left, or the whole country. */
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
  if (vertices.length === 1) return { ...findMiddle(vertices), zoom: 18 };
  const extent = boxOfPlaces(vertices);
  // Near enough for corrections, but never so near that the boundary lies outside.
  return { ...findMiddle(vertices), zoom: Math.min(17, frameBox(extent, width, height).zoom) };
}

function findMiddle(places: readonly LatLon[]): LatLon {
  const sum = places.reduce((all, { lat, lon }) => ({ lat: all.lat + lat, lon: all.lon + lon }), {
    lat: 0,
    lon: 0,
  });
  return { lat: sum.lat / places.length, lon: sum.lon / places.length };
}
