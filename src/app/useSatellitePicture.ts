/*
 * Fetches a satellite picture for a list of positions, sized for the preview. A new array restarts
 * the 350 ms wait, so quick edits end in one capture; arrays are compared by reference, so callers
 * must keep theirs stable between renders.
 */
import { useEffect, useState } from 'react';
import type { LatLon } from '../core/records';
import { buildSatelliteImage, type SatelliteCapture } from '../platform/satelliteCapture';
import { previewHeight, previewWidth } from './ManualProjectPreview';

const pictureDelayMs = 350;

/** The last picture taken around the vertices; it stays until the next one is ready. */
export function useSatellitePicture(positions: LatLon[]): SatelliteCapture | null {
  const [picture, setPicture] = useState<SatelliteCapture | null>(null);
  useEffect(() => {
    if (positions.length === 0) {
      setPicture(null);
      return;
    }
    let isCurrent = true;
    const timer = setTimeout(async () => {
      const coords = positions.map(({ lat, lon }) => [lon, lat] as const);
      const next = await buildSatelliteImage(coords, previewWidth, previewHeight);
      // Clearing the timer can't stop a capture already under way, so a late result for older
      // positions is dropped.
      if (isCurrent) setPicture(next);
    }, pictureDelayMs);
    return () => {
      isCurrent = false;
      clearTimeout(timer);
    };
  }, [positions]);
  return positions.length > 0 ? picture : null;
}
