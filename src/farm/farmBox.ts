import type { LatLon } from '../core/records';
import { boxOfCoordinates } from '../registries/boxes';

/** Degrees. */
export interface LatLonBounds {
  minLon: number;
  minLat: number;
  maxLon: number;
  maxLat: number;
}

/** The box around all positions of any GeoJSON geometry; none when it has no finite one. */
export function geometryBbox(geometry: unknown): LatLonBounds | null {
  const { coordinates } = (geometry ?? {}) as { coordinates?: unknown };
  const [minLon, minLat, maxLon, maxLat] = boxOfCoordinates(coordinates);
  return Number.isFinite(minLon) ? { minLon, minLat, maxLon, maxLat } : null;
}

export function bboxCenter({ minLon, minLat, maxLon, maxLat }: LatLonBounds): LatLon {
  return { lat: (minLat + maxLat) / 2, lon: (minLon + maxLon) / 2 };
}
