/*
 * Checks the view's arithmetic: a place keeps its pixel through zooms and pans, and a centre
 * pushed off the map is clamped in latitude and wrapped in longitude.
 */
import { expect, test } from 'vitest';
import { centerOn, groundAt, panBy, pixelOf, type SurfaceView, zoomAbout } from './view';

const farm: SurfaceView = { lat: -15.7939, lon: -47.8828, zoom: 16, width: 390, height: 844 };

function expectPixel(actual: { x: number; y: number }, x: number, y: number) {
  expect(actual.x).toBeCloseTo(x, 6);
  expect(actual.y).toBeCloseTo(y, 6);
}

test('the place under a finger stays there through every zoom and pan', () => {
  for (const zoom of [4, 8, 15, 17, 20]) {
    const held = groundAt(farm, 31, 790);
    expectPixel(pixelOf(zoomAbout(farm, 31, 790, zoom), held), 31, 790);
  }
  const wide = { ...farm, zoom: 4 };
  expectPixel(pixelOf(zoomAbout(wide, 10, 20, 8), groundAt(wide, 10, 20)), 10, 20);
  expectPixel(pixelOf(panBy(wide, 180, -300), groundAt(wide, 200, 400)), 380, 100);
  // Identity and not mere equality: a pan by nothing hands back the very object it was given.
  expect(panBy(farm, 0, 0)).toBe(farm);
});

test('the centre stays on the map, and round the world', () => {
  expect(centerOn(farm, { lat: 89, lon: 190 })).toMatchObject({ lat: 85.05, lon: -170 });
  expect(panBy({ ...farm, zoom: 4 }, 0, 1e5).lat).toBe(85.05);
  // 100 pixels at zoom 4 are about 8.8 degrees: -179.9 becomes -188.7, which wraps to 171.3.
  expect(panBy({ ...farm, zoom: 4, lon: -179.9 }, 100, 0).lon).toBeCloseTo(171.3, 1);
});
