import { listBoxTiles } from '../core/boxTiles';
import type { LonLatBox } from '../core/webMercator';
import { serviceUrl } from '../platform/settings';

/** Heights are read, and kept for work without a network, from tiles of this zoom alone. */
export const terrainZoom = 13;

export function buildTerrainTileUrl(zoom: number, x: number, y: number): string {
  return serviceUrl('terrain', `/elevation-tiles-prod/terrarium/${zoom}/${x}/${y}.png`);
}

export function terrainTileUrlsForBounds(box: LonLatBox): string[] {
  return listBoxTiles(box, terrainZoom).map(({ column, row }) =>
    buildTerrainTileUrl(terrainZoom, column, row),
  );
}
