import { useEffect, useState } from 'react';
import type { LatLon } from '../core/records';
import { buildSatelliteImage, type SatelliteCapture } from '../platform/pictures/satelliteCapture';
import { previewHeight, previewWidth } from './previewDrawing';

/** A new picture is taken when no vertex was added or changed for this long. */
const restMs = 2500;

/** The satellite picture around the vertices. The former one stays until the next is ready. */
export function useSatellitePicture(positions: LatLon[]): SatelliteCapture | null {
  const [picture, setPicture] = useState<SatelliteCapture | null>(null);
  useEffect(() => {
    if (positions.length === 0) {
      setPicture(null);
      return;
    }
    const outdated = new AbortController();
    const { signal } = outdated;
    const timer = setTimeout(async () => {
      const coords = positions.map(({ lat, lon }) => [lon, lat] as const);
      const next = await buildSatelliteImage(coords, previewWidth, previewHeight, { signal });
      if (!signal.aborted) setPicture(next);
    }, restMs);
    return () => {
      outdated.abort();
      clearTimeout(timer);
    };
  }, [positions]);
  return positions.length > 0 ? picture : null;
}
