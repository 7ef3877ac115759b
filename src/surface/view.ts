import type { PlanePoint } from '../core/geometry/ring';
import type { LatLon } from '../core/records';
import { latLonToTile, type TileCoord, tileSize, tileToLatLon } from '../core/webMercator';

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

export const pixelDistance = (a: Pixel, b: Pixel): number => Math.hypot(a.x - b.x, a.y - b.y);

export interface ZoomRange {
  min: number;
  max: number;
}

/** Beyond it the map has no picture. */
const maxCenterLat = 85.05;

export function clampZoom(zoom: number, { min, max }: ZoomRange): number {
  return Math.min(max, Math.max(min, zoom));
}

/** The view about another centre, kept on the map. */
export function centerOn(view: SurfaceView, { lat, lon }: LatLon): SurfaceView {
  return {
    ...view,
    lat: Math.min(maxCenterLat, Math.max(-maxCenterLat, lat)),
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

/**
 * Drawings are not placed in the view but on a board: a sheet fixed to the ground whose corner is the corner of
 * a tile. The board moves as a whole (see `MovedGroup`), so a pan draws nothing anew.
 */
export interface Board {
  zoom: number;
  /** The tile at whose top left corner the board begins. */
  column: number;
  row: number;
}

/** Further from its corner a board's numbers would grow long, so another one begins. */
const boardReachTiles = 24;

/** The board for a view: the same one as long as it serves. */
export function boardFor(view: SurfaceView, current?: Board): Board {
  const { x, y } = latLonToTile(view.lat, view.lon, view.zoom);
  const isNear =
    current?.zoom === view.zoom &&
    Math.abs(x - current.column) < boardReachTiles &&
    Math.abs(y - current.row) < boardReachTiles;
  return isNear ? current : { zoom: view.zoom, column: Math.floor(x), row: Math.floor(y) };
}

export function placeOnBoard({ zoom, column, row }: Board, { lat, lon }: LatLon): Pixel {
  const tile = latLonToTile(lat, lon, zoom);
  return { x: (tile.x - column) * tileSize, y: (tile.y - row) * tileSize };
}

/** A part of a board, in its pixels. */
export interface BoardArea {
  left: number;
  top: number;
  right: number;
  bottom: number;
}

/** What a view shows of the board, and so many pixels more on every side. */
export function shownArea(board: Board, view: SurfaceView, marginPx = 0): BoardArea {
  const { x, y } = placeOnBoard(board, view);
  return {
    left: x - view.width / 2 - marginPx,
    top: y - view.height / 2 - marginPx,
    right: x + view.width / 2 + marginPx,
    bottom: y + view.height / 2 + marginPx,
  };
}

export function contains(outer: BoardArea, inner: BoardArea): boolean {
  return (
    outer.left <= inner.left &&
    outer.top <= inner.top &&
    outer.right >= inner.right &&
    outer.bottom >= inner.bottom
  );
}

export const containsPixel = (area: BoardArea, { x, y }: Pixel): boolean =>
  contains(area, { left: x, right: x, top: y, bottom: y });

/** Where the board's corner stands in a view, and how much larger than drawn it appears there. */
export function boardInView(board: Board, view: SurfaceView): Pixel & { scale: number } {
  const scale = 2 ** (view.zoom - board.zoom);
  const center: TileCoord = latLonToTile(view.lat, view.lon, view.zoom);
  const world = 2 ** view.zoom;
  const columns = board.column * scale - center.x;
  return {
    // Round the world the shorter way.
    x: (columns - Math.round(columns / world) * world) * tileSize + view.width / 2,
    y: (board.row * scale - center.y) * tileSize + view.height / 2,
    scale,
  };
}

/** The place in the middle of a part of the board. */
export function boardCenter({ zoom, column, row }: Board, area: BoardArea): LatLon {
  const x = (area.left + area.right) / 2 / tileSize;
  const y = (area.top + area.bottom) / 2 / tileSize;
  return tileToLatLon(column + x, row + y, zoom);
}
