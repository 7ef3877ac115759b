import { useCallback, useEffect, useLayoutEffect, useRef } from 'react';
import { isRecord } from '../../core/checks';
import { isFiniteNumber } from '../../core/numbers';
import type { LatLon } from '../../core/records';
import { mapFlyToKey, mapFlyToZoom } from '../../farm/mapFlyTo';
import { openFieldTools } from '../../field/track/openFieldTools';
import { readJson, removeKey } from '../../platform/store/keyValueStore';
import { showPlaces } from '../../surface/frameGround';
import type { Surface } from '../../surface/surface';
import { isSamePlace } from '../../surface/view';
import type { MapOpening } from '../opening';
import { recordMapUsage } from '../usage';
import { listFramedPlaces } from './featuresBounds';

/**
 * Moves the map, when it opens, to what it was opened for. Returns a function that tells whether it was opened to show
 * a certain place.
 */
export function useMapOpening(
  surface: Surface,
  { initialLayer, initialVertices = [], initialFeatures = [] }: MapOpening,
  drawn: readonly LatLon[],
): () => boolean {
  const hasPlace = useRef(initialVertices.length + initialFeatures.length > 0);
  // biome-ignore lint/correctness/useExhaustiveDependencies: once, with what the map was opened with
  useEffect(() => {
    recordMapUsage('satellite_map', 'open', 'Mapa e satelite', {
      initialLayer: initialLayer ?? 'none',
      initialVertices: initialVertices.length,
      initialFeatures: initialFeatures.length,
    });
  }, []);
  // In a layout effect, so that the map has moved before the first tap can draw on it.
  // biome-ignore lint/correctness/useExhaustiveDependencies: once, with what the map was opened with
  useLayoutEffect(() => {
    const place = takeFlyToRequest();
    if (place) {
      surface.show(place, place.zoom);
      hasPlace.current = true;
      return;
    }
    // The first view was found before the bars over the map were there to be measured.
    const shown = listFramedPlaces(initialFeatures);
    const places = shown.length > 0 ? shown : drawn;
    if (shown.length === 0 && drawn.length < 3) return;
    showPlaces(surface, places);
    const framed = surface.latest();
    // The panel of a track that the device kept comes later, and moves the bars below it.
    void openFieldTools().then(() =>
      requestAnimationFrame(() => {
        if (isSamePlace(framed, surface.latest())) showPlaces(surface, places);
      }),
    );
  }, []);
  return useCallback(() => hasPlace.current, []);
}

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
