import { listTilesAround, type TilePlace, tileSize } from '../../core/earth/webMercator';
import type { TileSource } from '../../platform/tiles/satelliteSource';
import { type Board, type BoardArea, boardFor, boardInView, overlaps, shownArea } from '../board';
import type { SurfaceView } from '../view';

interface GridTile extends TilePlace {
  key: string;
  /** Its corner on the grid's board. */
  left: number;
  top: number;
}

export interface TileGrid {
  board: Board;
  /** Nearest to the centre first. */
  tiles: GridTile[];
  /** Keys of those that the view itself needs. */
  needed: string[];
}

/** Where only tiles in view are asked for, those so near to it are too. */
const viewMarginPx = 64;

/** Tiles beyond a source's depth are enlarged and few; a layer without a buffer wants no other either. */
export function showsViewOnly(source: TileSource, view: SurfaceView, buffer: number): boolean {
  return buffer === 0 || view.zoom > (source.maxNativeZoom ?? view.zoom);
}

/** The view as it is at the deepest zoom that the source has tiles of: the same ground on fewer pixels. */
export function viewOfSource(source: TileSource, view: SurfaceView): SurfaceView {
  const zoom = Math.min(view.zoom, source.maxNativeZoom ?? view.zoom);
  const scale = 2 ** (view.zoom - zoom);
  return { ...view, zoom, width: view.width / scale, height: view.height / scale };
}

/** The tiles that show a view, with so many rings more around them. */
export function buildTileGrid(source: TileSource, view: SurfaceView, buffer: number, board: Board): TileGrid {
  const shown = viewOfSource(source, view);
  const isViewOnly = showsViewOnly(source, view, buffer);
  const own = boardFor(shown, board);
  const corner = boardInView(own, shown);
  const surroundings = {
    left: -viewMarginPx,
    top: -viewMarginPx,
    right: shown.width + viewMarginPx,
    bottom: shown.height + viewMarginPx,
  };
  const list = (rings: number) =>
    listTilesAround(shown.lat, shown.lon, shown.zoom, shown.width, shown.height, rings).filter(
      ({ pixelX, pixelY }) => !isViewOnly || overlaps(surroundings, squareAt(pixelX, pixelY, tileSize)),
    );
  return {
    board: own,
    tiles: list(isViewOnly ? 0 : buffer).map(({ key, tileX, tileY, pixelX, pixelY }) => ({
      key,
      zoom: shown.zoom,
      column: tileX,
      row: tileY,
      left: Math.round((pixelX - corner.x) / tileSize) * tileSize,
      top: Math.round((pixelY - corner.y) / tileSize) * tileSize,
    })),
    needed: list(0).map(({ key }) => key),
  };
}

/** A former zoom's tiles that a view shows, as large as they are on its board, and the part of the board in view. */
export function placeFormerTiles(
  former: TileGrid,
  board: Board,
  view: SurfaceView,
): { area: BoardArea; tiles: (GridTile & { size: number })[] } {
  const { left, top, right, bottom } = shownArea(board, view);
  const area = {
    left: Math.floor(left),
    top: Math.floor(top),
    right: Math.ceil(right),
    bottom: Math.ceil(bottom),
  };
  const corner = boardInView(board, view);
  const { x, y, scale } = boardInView(former.board, view);
  const size = tileSize * scale;
  const tiles = former.tiles
    .map((tile) => ({
      ...tile,
      size,
      left: Math.round(x - corner.x + tile.left * scale),
      top: Math.round(y - corner.y + tile.top * scale),
    }))
    .filter(({ left, top }) => overlaps(area, squareAt(left, top, size)));
  return { area, tiles };
}

const squareAt = (left: number, top: number, size: number): BoardArea => ({
  left,
  top,
  right: left + size,
  bottom: top + size,
});
