import { listTilesAround, tileSize } from '../core/webMercator';
import type { TileSource } from '../platform/satelliteCapture';
import type { TilePlace } from './TileImage';
import { type Board, boardFor, boardInView, type SurfaceView } from './view';

export interface GridTile extends TilePlace {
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

/** Deeper than a source goes its last tiles are enlarged: few of them, so only those in view are asked for. */
const enlargedMarginPx = 64;

/** The view as it is at the deepest zoom that the source has tiles of: the same ground on fewer pixels. */
export function viewOfSource(source: TileSource, view: SurfaceView): SurfaceView {
  const zoom = Math.min(view.zoom, source.maxNativeZoom ?? view.zoom);
  const scale = 2 ** (view.zoom - zoom);
  return { ...view, zoom, width: view.width / scale, height: view.height / scale };
}

/** The tiles that show a view, with so many rings more around them. */
export function buildTileGrid(source: TileSource, view: SurfaceView, buffer: number, board: Board): TileGrid {
  const shown = viewOfSource(source, view);
  const isEnlarged = shown.zoom !== view.zoom;
  const own = boardFor(shown, board);
  const corner = boardInView(own, shown);
  const list = (rings: number) =>
    listTilesAround(shown.lat, shown.lon, shown.zoom, shown.width, shown.height, rings).filter(
      ({ pixelX, pixelY }) =>
        !isEnlarged ||
        (pixelX < shown.width + enlargedMarginPx &&
          pixelY < shown.height + enlargedMarginPx &&
          pixelX + tileSize > -enlargedMarginPx &&
          pixelY + tileSize > -enlargedMarginPx),
    );
  return {
    board: own,
    tiles: list(isEnlarged ? 0 : buffer).map(({ key, tileX, tileY, pixelX, pixelY }) => ({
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
