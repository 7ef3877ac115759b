import { latLonToTile, tileSize, tileToLatLon } from '../core/earth/webMercator';
import type { LatLon, LonLatBox } from '../core/records';
import type { Pixel, SurfaceView } from './view';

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

/** Whether both have a part in common: sides that only touch don't count. */
export function overlaps(one: BoardArea, other: BoardArea): boolean {
  return one.left < other.right && one.right > other.left && one.top < other.bottom && one.bottom > other.top;
}

/** The area that a box of degrees takes. */
export function boxOnBoard(board: Board, [west, south, east, north]: LonLatBox): BoardArea {
  const topLeft = placeOnBoard(board, { lat: north, lon: west });
  const bottomRight = placeOnBoard(board, { lat: south, lon: east });
  return { left: topLeft.x, top: topLeft.y, right: bottomRight.x, bottom: bottomRight.y };
}

/** Where the board's corner stands in a view, and how much larger than drawn it appears there. */
export function boardInView(board: Board, view: SurfaceView): Pixel & { scale: number } {
  const scale = 2 ** (view.zoom - board.zoom);
  const center = latLonToTile(view.lat, view.lon, view.zoom);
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
