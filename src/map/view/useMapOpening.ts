import { useCallback, useLayoutEffect, useRef } from 'react';
import { boxOfPlaces } from '../../core/featureGeometry';
import { isRecord } from '../../core/isRecord';
import type { LatLon } from '../../core/records';
import { mapFlyToKey, mapFlyToZoom } from '../../farm/mapFlyTo';
import { readText, removeKey } from '../../platform/keyValueStore';
import { showBox } from '../../surface/frameGround';
import type { Surface } from '../../surface/surface';
import type { SatelliteMapScreenProps } from '../SatelliteMapScreen';
import { recordMapUsage } from '../usage';
import { featuresBounds } from './featureBounds';

const flyToExpiryMs = 60_000;

/** What happens once when the map is first shown. Answers how to ask, from then on, whether it was opened for a place. */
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
    // Before any touch: a corner drawn by it would lie where the map stood at first.
    const place = takeFlyToRequest(Date.now());
    if (!place) {
      // The first view knew nothing of the bars that lie over it.
      const box = featuresBounds(initialFeatures) ?? (drawn.length > 2 && boxOfPlaces(drawn));
      if (box) showBox(surface, box);
      return;
    }
    surface.show(place, place.zoom);
    hasPlace.current = true;
  }, []);
  return useCallback(() => hasPlace.current, []);
}

/** Where another screen asked the map to go. Read once, whatever it holds. */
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
