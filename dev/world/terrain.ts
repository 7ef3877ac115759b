/*
 * Computes ground heights from the distance to the river and two layers of noise, and packs them
 * into PNG tiles. terrain walks a tile's pixels, turns each into longitude and latitude, and asks
 * heightAt, which depends on the place alone, so neighbouring tiles fit together at their edges.
 */
import { river } from './municipality.ts';
import { hills } from './noise.ts';
import { fromLonLat, toGrid } from './plane.ts';
import { encodePng } from './pngEncoder.ts';
import type { Ask } from './service.ts';
import { latitudeAt, longitudeAt, readTile } from './tiles.ts';

const tilePath = /^\/elevation-tiles-prod\/terrarium\/(?<zoom>\d+)\/(?<column>\d+)\/(?<row>\d+)\.png$/;
const tilePixels = 256;
const maxZoom = 15;
const riverHeightM = 14;
const riverMiddle = (river.v0 + river.v1) / 2;

/** Metres above the sea: a valley along the river, hills beyond it. */
export function heightAt(lon: number, lat: number) {
  const [x, y] = fromLonLat([lon, lat]);
  const fromRiverM = Math.abs(toGrid([x, y])[1] - riverMiddle);
  const slope = Math.min(1, fromRiverM / 6000);
  // Eases in and out, so the valley has no crease at the river or at 6000 m; halfway, at 3000 m,
  // it is 0.5.
  const rise = slope * slope * (3 - 2 * slope);
  const bank = Math.min(1, fromRiverM / 900);
  // Both shares are 0 in the middle of the river, which leaves 14 m there.
  return riverHeightM + rise * (28 + 70 * hills(x, y, 5200, 21)) + bank * (4 + 16 * hills(x, y, 1100, 22));
}

/** Height tiles in the Terrarium encoding: red, green and blue are the metres above −32,768 in steps of 1/256. */
export function terrain({ path }: Ask) {
  const tile = readTile(tilePath.exec(path), maxZoom);
  if (!tile) return undefined;
  const { zoom, column, row } = tile;
  const count = 2 ** zoom;
  const rgb = new Uint8Array(tilePixels * tilePixels * 3);
  for (let y = 0, at = 0; y < tilePixels; y++) {
    // The half takes the height at the pixel's centre.
    const lat = latitudeAt((row + (y + 0.5) / tilePixels) / count);
    for (let x = 0; x < tilePixels; x++, at += 3) {
      const lon = longitudeAt((column + (x + 0.5) / tilePixels) / count);
      const steps = Math.round((heightAt(lon, lat) + 32_768) * 256);
      // 14 m is 8,392,192 steps, written as 128, 14, 0.
      rgb[at] = steps >> 16;
      rgb[at + 1] = (steps >> 8) & 255;
      rgb[at + 2] = steps & 255;
    }
  }
  return { type: 'image/png', body: encodePng(rgb, tilePixels, tilePixels) };
}
