import type { LatLon } from '../core/records';
import { writeJson } from '../platform/store/keyValueStore';

/** Read once by the map when it opens next; it counts for a minute. */
interface MapFlyToRequest extends LatLon {
  zoom: number;
  at: number;
}

export const mapFlyToKey = 'velunor:map:flyto:v1';
export const mapFlyToZoom = 14;

export function requestMapFlyTo({ lat, lon }: LatLon, zoom = mapFlyToZoom): void {
  writeJson(mapFlyToKey, { lat, lon, zoom, at: Date.now() } satisfies MapFlyToRequest);
}
