/*
 * Compares two ways to a satellite picture of the same ground: put together from prepared tiles,
 * and drawn by the service. The pictures are read back as pixels and compared by the mean colours
 * of blocks, so that fine noise hardly counts. The other tests look at the edge between two
 * neighbouring tiles and at addresses that must be refused.
 */
import { expect, test } from 'vitest';
import type { LonLat } from '../core/records';
import { loadImageElement } from './pictures/browserPictures';
import { buildSatelliteImage } from './pictures/satelliteCapture';
import { defaultSatelliteSource } from './tiles/satelliteSource';

const farm: LonLat[] = [
  [-48.4944, -2.4671],
  [-48.4779, -2.4905],
];

async function pictureAddress(address: string): Promise<string> {
  return URL.createObjectURL(await (await fetch(address)).blob());
}

async function readPixels(address: string) {
  const image = (await loadImageElement(address))!;
  const canvas = new OffscreenCanvas(image.naturalWidth, image.naturalHeight);
  const context = canvas.getContext('2d')!;
  context.drawImage(image, 0, 0);
  return context.getImageData(0, 0, canvas.width, canvas.height);
}

/** The mean colour of a block of pixels: noise goes, the drawing stays. */
function meanColour({ data, width }: ImageData, left: number, top: number, columns: number, rows: number) {
  const sum = [0, 0, 0];
  for (let y = top; y < top + rows; y++) {
    for (let x = left; x < left + columns; x++) {
      // Four bytes make a pixel: k takes red, green and blue, and alpha is left out.
      for (let k = 0; k < 3; k++) sum[k]! += data[(y * width + x) * 4 + k]!;
    }
  }
  return sum.map((value) => value / columns / rows);
}

function largestDifference(a: number[], b: number[]): number {
  // [100, 120, 90] against [103, 115, 90] gives 5: one channel that is off counts in full instead
  // of being averaged away.
  return Math.max(...a.map((value, k) => Math.abs(value - b[k]!)));
}

test('a capture accepts the drawn tiles, and the service draws the same ground', async () => {
  const made = new Map<string, string>();
  const prepare = async (zoom: number, row: number, column: number) => {
    made.set(
      `${zoom}/${row}/${column}`,
      await pictureAddress(defaultSatelliteSource.tileUrl(zoom, row, column)),
    );
  };
  for (let row = 8304; row <= 8306; row++) {
    for (let column = 5983; column <= 5987; column++) await prepare(14, row, column);
  }
  const fromTiles = (await buildSatelliteImage(farm, 600, 380, {
    source: {
      ...defaultSatelliteSource,
      // Whatever is appended to the address, such as the query of `corsAddress`, falls behind the
      // # and leaves the blob address whole.
      tileUrl: (zoom, row, column) => `${made.get(`${zoom}/${row}/${column}`) ?? 'data:,'}#`,
    },
    allowServerFallback: false,
  }))!;
  expect(fromTiles.bbox).toHaveLength(4);

  // No tile address leads to a picture here and the fallback isn't forbidden, so the service has
  // to draw.
  const fromService = (await buildSatelliteImage(farm, 600, 380, {
    source: { ...defaultSatelliteSource, tileUrl: () => 'data:,#' },
  }))!;
  expect(fromService.bbox).toEqual(fromTiles.bbox);
  const [a, b] = [await readPixels(fromTiles.dataUrl), await readPixels(fromService.dataUrl)];
  const differences: number[] = [];
  // 18 rows of 30 blocks; the lowest 20 of the 380 pixel rows are not compared.
  for (let y = 0; y < 360; y += 20) {
    for (let x = 0; x < 600; x += 20) {
      differences.push(largestDifference(meanColour(a, x, y, 20, 20), meanColour(b, x, y, 20, 20)));
    }
  }
  expect(Math.max(...differences)).toBeLessThan(12);
});

test('neighbouring tiles meet without a seam', async () => {
  const west = await readPixels(await pictureAddress(defaultSatelliteSource.tileUrl(15, 16610, 11970)));
  const east = await readPixels(await pictureAddress(defaultSatelliteSource.tileUrl(15, 16610, 11971)));
  const differences: number[] = [];
  for (let y = 0; y < 512; y += 32) {
    differences.push(largestDifference(meanColour(west, 504, y, 8, 32), meanColour(east, 0, y, 8, 32)));
  }
  differences.sort((a, b) => a - b);
  // The ninth smallest of 16 values: up to seven spots may differ more, as where an edge in the
  // ground itself runs along the seam.
  expect(differences[8]).toBeLessThan(8);
});

// At zoom 3 rows and columns run from 0 to 7, so the 9 in the first address lies outside the grid.
test.each([
  '/world/satellite/v4/mapbox.satellite/3/9/1@2x.jpg90',
  '/world/staticMap/api/static-map?bbox=1,2&w=600&h=380',
  '/world/staticMap/api/static-map?coords=x&w=600&h=380',
  '/world/staticMap/api/static-map?center=-48,-2&zoom=14&w=600&h=99999',
])('what cannot be drawn is refused: %s', async (path) => {
  expect((await fetch(path)).ok).toBe(false);
});
