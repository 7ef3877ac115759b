import { latLonToTile, tileSize, tileToLatLon } from '../core/earth/webMercator';
import type { PlanePoint } from '../core/geometry/ring';
import { distanceBetween } from '../core/geometry/segment';
import { clampValue } from '../core/numbers';
import type { LatLon } from '../core/records';

/**
 * A stretch of ground on the screen, and every way to move it. All of it is exact: a place keeps its pixel
 * through any pan or zoom, so nothing jumps when a finger lifts.
 *
 *   const place = groundAt(view, x, y);      the ground under a pixel
 *   const { x, y } = pixelOf(view, place);   and back
 *   panBy(view, dx, dy)                      the picture moved by so many pixels
 *   zoomAbout(view, x, y, zoom)              another zoom, the place under the pixel stays there
 */
export interface SurfaceView extends LatLon {
  /** Whole Web-Mercator level. */
  zoom: number;
  /** Size of the view in pixels; `lat` and `lon` are its centre. */
  width: number;
  height: number;
}

/** Whether both show the same place from as near, in windows of whatever size. */
export const isSamePlace = (one: SurfaceView, other: SurfaceView): boolean =>
  one.lat === other.lat && one.lon === other.lon && one.zoom === other.zoom;

export interface Pixel extends PlanePoint {
  readonly unit?: 'pixel';
}

export const pixelDistance: (a: Pixel, b: Pixel) => number = distanceBetween;

export interface ZoomRange {
  min: number;
  max: number;
}

/** Beyond it the map has no picture. */
const maxCenterLat = 85.05;

export function clampZoom(zoom: number, { min, max }: ZoomRange): number {
  return clampValue(zoom, min, max);
}

/** The view about another centre, kept on the map. */
export function centerOn(view: SurfaceView, { lat, lon }: LatLon): SurfaceView {
  return {
    ...view,
    lat: clampValue(lat, -maxCenterLat, maxCenterLat),
    lon: lon >= -180 && lon <= 180 ? lon : ((((lon + 180) % 360) + 360) % 360) - 180,
  };
}

export function groundAt(view: SurfaceView, x: number, y: number): LatLon {
  const center = latLonToTile(view.lat, view.lon, view.zoom);
  return tileToLatLon(
    center.x + (x - view.width / 2) / tileSize,
    center.y + (y - view.height / 2) / tileSize,
    view.zoom,
  );
}

export function pixelOf(view: SurfaceView, { lat, lon }: LatLon): Pixel {
  const center = latLonToTile(view.lat, view.lon, view.zoom);
  const tile = latLonToTile(lat, lon, view.zoom);
  return {
    x: (tile.x - center.x) * tileSize + view.width / 2,
    y: (tile.y - center.y) * tileSize + view.height / 2,
  };
}

/** `pixelOf` a view that is known. */
export type PixelOf = (place: LatLon) => Pixel;

export function panBy(view: SurfaceView, dx: number, dy: number): SurfaceView {
  if (!dx && !dy) return view;
  return centerOn(view, groundAt(view, view.width / 2 - dx, view.height / 2 - dy));
}

export function zoomAbout(view: SurfaceView, x: number, y: number, zoom: number): SurfaceView {
  const zoomed = { ...view, zoom };
  const moved = pixelOf(zoomed, groundAt(view, x, y));
  return panBy(zoomed, x - moved.x, y - moved.y);
}

/** [west, south, east, north] in degrees, and so many pixels more on every side. */
export function extentOf(view: SurfaceView, marginPx = 0): [number, number, number, number] {
  const southWest = groundAt(view, -marginPx, view.height + marginPx);
  const northEast = groundAt(view, view.width + marginPx, -marginPx);
  return [southWest.lon, southWest.lat, northEast.lon, northEast.lat];
}
