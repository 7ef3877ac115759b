/*
 * Checks in a real browser, which can decode the picture, that the example's satellite image is
 * not distorted over its extent.
 */
import { expect, it } from 'vitest';
import { loadExampleSatelliteSnapshot } from './exampleProject';

it('ships a picture with the proportions of its extent', async () => {
  const snapshot = await loadExampleSatelliteSnapshot();
  const picture = new Image();
  picture.src = snapshot!.dataUrl;
  await picture.decode();
  const [west, south, east, north] = snapshot!.bbox;
  // Mercator height in radians, so the longitudes are converted to radians too; the ratio is about
  // 0.71.
  const mercatorY = (lat: number) => Math.log(Math.tan(Math.PI / 4 + (lat * Math.PI) / 360));
  const expected = ((east - west) * Math.PI) / 180 / (mercatorY(north) - mercatorY(south));
  expect(picture.naturalWidth / picture.naturalHeight).toBeCloseTo(expected, 2);
});
