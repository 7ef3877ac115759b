import { isFiniteNumber } from '../../core/isFiniteNumber';
import { isRecord } from '../../core/isRecord';
import type { LatLon } from '../../core/records';
import { mapFlyToKey, mapFlyToZoom } from '../../farm/mapFlyTo';
import { readJson, removeKey } from '../../platform/keyValueStore';

const expiryMs = 60_000;

/** The place that another screen asked the map to show. The request is deleted as soon as it is read. */
export function takeFlyToRequest(): (LatLon & { zoom: number }) | undefined {
  const request = readJson(mapFlyToKey);
  removeKey(mapFlyToKey);
  if (!isRecord(request)) return undefined;
  const { lat, lon, zoom, at } = request;
  if (!isFiniteNumber(lat) || !isFiniteNumber(lon)) return undefined;
  if (isFiniteNumber(at) && Date.now() - at > expiryMs) return undefined;
  return { lat, lon, zoom: isFiniteNumber(zoom) ? zoom : mapFlyToZoom };
}
