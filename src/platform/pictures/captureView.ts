import { boxOfRings } from '../../core/earth/lonLatBox';
import { latLonToTile, tileSize, tileToLatLon } from '../../core/earth/webMercator';
import type { LonLat, LonLatBox } from '../../core/records';

/** What a picture of the ground shows: its middle, and its size in pixels. */
export interface CaptureView {
  centerLat: number;
  centerLon: number;
  zoom: number;
  width: number;
  height: number;
}

export const defaultCaptureSize = { width: 600, height: 380 };

const singlePointZoom = 18;
const highestZoom = 19;
const lowestZoom = 3;
/** What the coordinates of a picture take of its width and height at most. */
export const filledShare = 0.8;

/** The nearest zoom at which the coordinates fill at most four fifths of the picture. */
export function calculateSatelliteCaptureZoom(
  coords: readonly LonLat[],
  width = defaultCaptureSize.width,
  height = defaultCaptureSize.height,
): number {
  if (coords.length < 2) return singlePointZoom;
  const [minLon, minLat, maxLon, maxLat] = boxOfRings([coords]);
  for (let zoom = highestZoom; zoom > lowestZoom; zoom--) {
    const northWest = latLonToTile(maxLat, minLon, zoom);
    const southEast = latLonToTile(minLat, maxLon, zoom);
    if (
      Math.abs(southEast.x - northWest.x) * tileSize <= filledShare * width &&
      Math.abs(southEast.y - northWest.y) * tileSize <= filledShare * height
    ) {
      return zoom;
    }
  }
  return lowestZoom;
}

/** The view around the coordinates; its middle is no number when they are none. */
export function viewAround(coords: readonly LonLat[], width: number, height: number): CaptureView {
  const [minLon, minLat, maxLon, maxLat] = boxOfRings([coords]);
  return {
    centerLat: (minLat + maxLat) / 2,
    centerLon: (minLon + maxLon) / 2,
    zoom: calculateSatelliteCaptureZoom(coords, width, height),
    width,
    height,
  };
}

export function findExtent({ centerLat, centerLon, zoom, width, height }: CaptureView): LonLatBox {
  const center = latLonToTile(centerLat, centerLon, zoom);
  const dx = width / 2 / tileSize;
  const dy = height / 2 / tileSize;
  const northWest = tileToLatLon(center.x - dx, center.y - dy, zoom);
  const southEast = tileToLatLon(center.x + dx, center.y + dy, zoom);
  return [northWest.lon, southEast.lat, southEast.lon, northWest.lat];
}

/** What a picture of the coordinates shows of the ground. */
export function findCaptureExtent(coords: readonly LonLat[], width: number, height: number): LonLatBox {
  return findExtent(viewAround(coords, width, height));
}
