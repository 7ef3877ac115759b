/*
 * Draws a yearly tile when the path names one: zoom, row and column choose the tile, and the year
 * in the path decides which state of the ground is shown.
 */
import type { View } from './ground.ts';
import { drawTile } from './pictures.ts';
import type { Ask } from './service.ts';
import { readTile } from './tiles.ts';

const yearlyTilePath =
  /^\/wmts\/epsg3857\/best\/Landsat_WELD_CorrectedReflectance_TrueColor_Global_Annual\/default\/(?<year>\d{4})-12-01\/GoogleMapsCompatible_Level12\/(?<zoom>\d+)\/(?<row>\d+)\/(?<column>\d+)\.jpeg$/;
const yearlyMaxZoom = 12;

/** NASA's pictures of whole years, from 1983 to 2000. */
export function gibs({ path }: Ask) {
  const address = yearlyTilePath.exec(path);
  const tile = readTile(address, yearlyMaxZoom);
  // Without a match the year is NaN, but the view is used only once there is a tile.
  const view: View = { year: Number(address?.groups?.year), light: [0.95, 0.9, 0.85] };
  return tile && drawTile(`gibs${path}`, tile, view);
}
