import { useEffect } from 'react';
import { isFiniteNumber } from '../../core/isFiniteNumber';
import { isRecord } from '../../core/isRecord';
import type { LatLon } from '../../core/records';
import { onAppLeaving } from '../../platform/appLeaving';
import { readJson, writeJson } from '../../platform/keyValueStore';
import { userKey } from '../../platform/userScope';
import type { Surface } from '../../surface/surface';
import { mapZoomRange } from './firstView';

const viewKey = () => userKey('velunor:map:view:v1');

/** Where the map was when it was left. Without a network the user could hardly find that region again. */
export function loadLastView(): (LatLon & { zoom: number }) | undefined {
  const stored = readJson(viewKey());
  if (!isRecord(stored)) return undefined;
  const { lat, lon, zoom } = stored;
  if (!isFiniteNumber(lat) || !isFiniteNumber(lon) || !isFiniteNumber(zoom)) return undefined;
  return { lat, lon, zoom };
}

export function useKeptView(surface: Surface): void {
  useEffect(() => {
    const keep = () => {
      const { lat, lon, zoom } = surface.latest();
      // The whole country is where the map begins anyway.
      if (zoom > mapZoomRange.min) writeJson(viewKey(), { lat, lon, zoom });
    };
    const stopListening = onAppLeaving(keep);
    return () => {
      stopListening();
      keep();
    };
  }, [surface]);
}
