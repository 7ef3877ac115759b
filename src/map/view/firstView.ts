import { useEffect } from 'react';
import { isRecord } from '../../core/checks';
import { boxOfPlaces } from '../../core/earth/lonLatBox';
import type { PublicFeature } from '../../core/earth/publicFeature';
import { isFiniteNumber } from '../../core/numbers';
import type { LatLon } from '../../core/records';
import { onAppLeaving } from '../../platform/device/appLeaving';
import { readJson, writeJson } from '../../platform/store/keyValueStore';
import { userKey } from '../../platform/store/userScope';
import { frameBox } from '../../surface/frameGround';
import type { Surface } from '../../surface/surface';
import type { ZoomRange } from '../../surface/view';
import { featuresBounds } from './featuresBounds';

export const mapZoomRange: ZoomRange = { min: 4, max: 20 };

const brazil = { lat: -14.2, lon: -51.9, zoom: mapZoomRange.min };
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
  const [vertex, ...others] = vertices;
  if (!vertex) return last ?? brazil;
  if (others.length === 0) return { lat: vertex.lat, lon: vertex.lon, zoom: singleVertexZoom };
  const frame = frameBox(boxOfPlaces(vertices), width, height);
  return { ...frame, zoom: Math.min(nearestZoom, frame.zoom) };
}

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
