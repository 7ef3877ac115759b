import { useCallback, useLayoutEffect, useRef } from 'react';
import { boxOfPlaces } from '../../core/featureGeometry';
import { isRecord } from '../../core/isRecord';
import type { LatLon } from '../../core/records';
import { mapFlyToKey, mapFlyToZoom } from '../../farm/mapFlyTo';
import { readText, removeKey } from '../../platform/keyValueStore';
import { showBox } from '../../surface/showBox';
import type { Surface } from '../../surface/surface';
import type { SatelliteMapScreenProps } from '../SatelliteMapScreen';
import { recordMapUsage } from '../usage';
import { featuresBounds } from './featureBounds';

const flyToExpiryMs = 60_000;

/**
 * Moves the map, when it opens, to what it was opened for. Returns a function that tells whether it was opened to show
 * a certain place.
 */
export function useMapOpening(
  surface: Surface,
  { initialLayer, initialVertices = [], initialFeatures = [] }: SatelliteMapScreenProps,
  drawn: readonly LatLon[],
): () => boolean {
  const hasPlace = useRef(initialVertices.length + initialFeatures.length > 0);
  // biome-ignore lint/correctness/useExhaustiveDependencies: once, with what the map was opened with
  useLayoutEffect(() => {
    recordMapUsage('satellite_map', 'open', 'Mapa e satelite', {
      initialLayer: initialLayer ?? 'none',
      initialVertices: initialVertices.length,
      initialFeatures: initialFeatures.length,
    });
    // In a layout effect, so that the map has moved before the first tap can draw on it.
    const place = takeFlyToRequest(Date.now());
    if (!place) {
      // Framed again, now that the bars over the map are there and can be measured.
      const box = featuresBounds(initialFeatures) ?? (drawn.length > 2 && boxOfPlaces(drawn));
      if (box) showBox(surface, box);
      return;
    }
    surface.show(place, place.zoom);
    hasPlace.current = true;
  }, []);
  return useCallback(() => hasPlace.current, []);
}

/** The place that another screen asked the map to show. The request is deleted as soon as it is read. */
function takeFlyToRequest(nowMs: number): { lat: number; lon: number; zoom: number } | undefined {
  const text = readText(mapFlyToKey);
  if (text === null) return undefined;
  removeKey(mapFlyToKey);
  let request: unknown;
  try {
    request = JSON.parse(text);
  } catch {
    return undefined;
  }
  if (!isRecord(request)) return undefined;
  const { lat, lon, zoom, at } = request;
  if (typeof lat !== 'number' || typeof lon !== 'number') return undefined;
  if (typeof at === 'number' && nowMs - at > flyToExpiryMs) return undefined;
  return { lat, lon, zoom: typeof zoom === 'number' ? zoom : mapFlyToZoom };
}
