/*
 * Checks the map projection by going there and back, and the list of tiles for a view by its
 * order, its pixel positions and its behaviour at the edges of the world.
 */
import { expect, test } from 'vitest';
import { latLonToScreen, latLonToTile, listTilesAround, screenToLatLon, tileToLatLon } from './webMercator';

test('positions come back from tiles and from the screen', () => {
  // Zoom 3 has 8 tiles a side, so the place at 0, 0 falls in the middle, at 4.
  expect(latLonToTile(0, 0, 3)).toEqual({ x: 4, y: 4 });
  expect(latLonToTile(-15.793889, -47.882778, 12)).toEqual({
    x: expect.closeTo(1503.2004, 4),
    y: expect.closeTo(2230.0193, 4),
  });
  const tile = latLonToTile(-15.793889, -47.882778, 17);
  expect(tileToLatLon(tile.x, tile.y, 17)).toEqual({
    lat: expect.closeTo(-15.793889, 9),
    lon: expect.closeTo(-47.882778, 9),
  });
  // Pixel 0, 0 is the top left corner, so it lies north and west of the centre.
  const corner = screenToLatLon(0, 0, -15.79, -47.88, 16, 390, 844);
  expect(corner.lat).toBeGreaterThan(-15.79);
  expect(corner.lon).toBeLessThan(-47.88);
  const { px, py } = latLonToScreen(corner.lat, corner.lon, -15.79, -47.88, 16, 390, 844);
  expect(px).toBeCloseTo(0, 5);
  expect(py).toBeCloseTo(0, 5);
});

test('a view lists its tiles from the centre outwards and they touch each other', () => {
  const tiles = listTilesAround(-2.4787, -48.4861, 14, 600, 380);
  expect(tiles).toHaveLength(7 * 5);
  const [center, next] = tiles;
  expect(center!.d2).toBe(0);
  // The view is 600 pixels wide, so the tile of least distance must span its middle, 300.
  expect(center!.pixelX).toBeLessThanOrEqual(300);
  expect(center!.pixelX + 256).toBeGreaterThanOrEqual(300);
  expect(next).toMatchObject({
    tileX: center!.tileX,
    tileY: center!.tileY - 1,
    pixelY: center!.pixelY - 256,
  });
});

test('columns wrap around the world and rows end at its edges', () => {
  const tiles = listTilesAround(84, 179.9, 3, 600, 380);
  // Longitude 179.9 lies in column 7, the last at zoom 3. Three columns to each side run from 4 to
  // 10, and 8, 9 and 10 wrap to 0, 1 and 2; only 3 is left out.
  expect(new Set(tiles.map((tile) => tile.tileX))).toEqual(new Set([0, 1, 2, 4, 5, 6, 7]));
  expect(Math.min(...tiles.map((tile) => tile.tileY))).toBe(0);
  // Latitude 84 lies in row 0, so the rows above it drop out instead of wrapping, which leaves
  // fewer than 7 × 5.
  expect(tiles.length).toBeLessThan(35);
});
