import { type LonLatBox, latLonToTile } from './webMercator';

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
