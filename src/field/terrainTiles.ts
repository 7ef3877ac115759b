import { type LonLatBox, latLonToTile } from '../core/webMercator';
import { serviceUrl } from '../platform/settings';

/** Heights are read, and kept for work without a network, from tiles of this zoom alone. */
export const terrainZoom = 13;

export function buildTerrainTileUrl(zoom: number, x: number, y: number): string {
  return serviceUrl('terrain', `/elevation-tiles-prod/terrarium/${zoom}/${x}/${y}.png`);
}

/** The columns and rows of terrain tiles that a box touches. Across the date line columns count on. */
function findTileRange([west, south, east, north]: LonLatBox) {
  const lastRow = 2 ** terrainZoom - 1;
  const from = latLonToTile(north, west, terrainZoom);
  const to = latLonToTile(south, east, terrainZoom);
  return {
    columns: { first: Math.floor(from.x), last: Math.floor(to.x) },
    rows: { first: Math.max(0, Math.floor(from.y)), last: Math.min(lastRow, Math.floor(to.y)) },
  };
}

/** The terrain tiles of a box, column by column. */
export function terrainTileUrlsForBounds(box: LonLatBox): string[] {
  const { columns, rows } = findTileRange(box);
  const addresses: string[] = [];
  for (let column = columns.first; column <= columns.last; column += 1) {
    for (let row = rows.first; row <= rows.last; row += 1) {
      addresses.push(buildTerrainTileUrl(terrainZoom, wrapColumn(column), row));
    }
  }
  return addresses;
}

function wrapColumn(column: number): number {
  const count = 2 ** terrainZoom;
  return ((column % count) + count) % count;
}

/** Of the whole country there are more than a million: too many to list only to count them. */
export function countTerrainTiles(box: LonLatBox): number {
  const { columns, rows } = findTileRange(box);
  return (columns.last - columns.first + 1) * (rows.last - rows.first + 1);
}
