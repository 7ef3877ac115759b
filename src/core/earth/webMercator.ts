import type { LatLon, LonLatBox } from '../records';

/** Counted in tiles: x from the antimeridian eastwards, y from the north edge southwards. */
export interface TileCoord {
  x: number;
  y: number;
}

/** One tile covers this many pixels of a view. */
export const tileSize = 256;

export function latLonToTile(lat: number, lon: number, zoom: number): TileCoord {
  const tiles = 2 ** zoom;
  const phi = (lat * Math.PI) / 180;
  return {
    x: ((lon + 180) / 360) * tiles,
    y: ((1 - Math.log(Math.tan(phi) + 1 / Math.cos(phi)) / Math.PI) / 2) * tiles,
  };
}

export function tileToLatLon(x: number, y: number, zoom: number): LatLon {
  const tiles = 2 ** zoom;
  return {
    lat: (Math.atan(Math.sinh(Math.PI * (1 - (2 * y) / tiles))) * 180) / Math.PI,
    lon: (x / tiles) * 360 - 180,
  };
}

export interface ScreenPoint {
  px: number;
  py: number;
}

export function screenToLatLon(
  px: number,
  py: number,
  centerLat: number,
  centerLon: number,
  zoom: number,
  width: number,
  height: number,
): LatLon {
  const center = latLonToTile(centerLat, centerLon, zoom);
  return tileToLatLon(center.x + (px - width / 2) / tileSize, center.y + (py - height / 2) / tileSize, zoom);
}

export function latLonToScreen(
  lat: number,
  lon: number,
  centerLat: number,
  centerLon: number,
  zoom: number,
  width: number,
  height: number,
): ScreenPoint {
  const center = latLonToTile(centerLat, centerLon, zoom);
  const tile = latLonToTile(lat, lon, zoom);
  return {
    px: (tile.x - center.x) * tileSize + width / 2,
    py: (tile.y - center.y) * tileSize + height / 2,
  };
}

const metresPerPixelAtEquator = 156543.03392;

/** What a pixel of a picture covers on the ground. */
export function computeMetresPerPixel(lat: number, zoom: number): number {
  return (metresPerPixelAtEquator * Math.cos((lat * Math.PI) / 180)) / 2 ** zoom;
}

export interface TileRef {
  /** "<zoom>-<column>-<row>" */
  key: string;
  tileX: number;
  tileY: number;
  /** Where the tile's top left corner stands in the view. */
  pixelX: number;
  pixelY: number;
  /** Squared distance from the centre tile, in tiles. */
  d2: number;
}

/** The tiles of a view and one ring beyond it, nearest to the centre first. */
export function listTilesAround(
  lat: number,
  lon: number,
  zoom: number,
  width: number,
  height: number,
  extraRing = 0,
): TileRef[] {
  const tiles = 2 ** zoom;
  const { x, y } = latLonToTile(lat, lon, zoom);
  const centerX = Math.floor(x);
  const centerY = Math.floor(y);
  const left = width / 2 - (x - centerX) * tileSize;
  const top = height / 2 - (y - centerY) * tileSize;
  const columns = Math.ceil(width / tileSize / 2) + 1 + extraRing;
  const rows = Math.ceil(height / tileSize / 2) + 1 + extraRing;
  const list: TileRef[] = [];
  for (let dy = -rows; dy <= rows; dy++) {
    const tileY = centerY + dy;
    if (tileY < 0 || tileY >= tiles) continue;
    for (let dx = -columns; dx <= columns; dx++) {
      const tileX = (((centerX + dx) % tiles) + tiles) % tiles;
      list.push({
        key: `${zoom}-${tileX}-${tileY}`,
        tileX,
        tileY,
        pixelX: Math.round(left + dx * tileSize),
        pixelY: Math.round(top + dy * tileSize),
        d2: dx * dx + dy * dy,
      });
    }
  }
  return list.sort((a, b) => a.d2 - b.d2);
}

/** The rows and columns of map tiles that a box touches. Across the date line the columns count on. */
function findTileRange([west, south, east, north]: LonLatBox, zoom: number) {
  const count = 2 ** zoom;
  const from = latLonToTile(north, west, zoom);
  const to = latLonToTile(south, east, zoom);
  const firstColumn = Math.floor(from.x);
  const firstRow = Math.max(0, Math.floor(from.y));
  return {
    firstColumn,
    columns: Math.min(count, Math.floor(to.x) - firstColumn + 1),
    firstRow,
    rows: Math.min(count - 1, Math.floor(to.y)) - firstRow + 1,
  };
}

/** Of a whole country there are more than a million: too many to list only to count them. */
export function countBoxTiles(box: LonLatBox, zoom: number): number {
  const { columns, rows } = findTileRange(box, zoom);
  return columns * rows;
}

/** The map tiles that a box touches, column by column. */
export function listBoxTiles(box: LonLatBox, zoom: number): { column: number; row: number }[] {
  const { firstColumn, columns, firstRow, rows } = findTileRange(box, zoom);
  const count = 2 ** zoom;
  return Array.from({ length: columns * rows }, (_, i) => ({
    column: (count + firstColumn + Math.floor(i / rows)) % count,
    row: firstRow + (i % rows),
  }));
}

export interface TilePlace {
  zoom: number;
  column: number;
  row: number;
}

/** What a tile shows of the one so many levels above it: enlarged and shifted. */
export function coarserTile({ zoom, column, row }: TilePlace, level: number) {
  const scale = 2 ** level;
  return {
    place: { zoom: zoom - level, column: column >> level, row: row >> level },
    size: tileSize * scale,
    left: -(column % scale) * tileSize,
    top: -(row % scale) * tileSize,
  };
}
