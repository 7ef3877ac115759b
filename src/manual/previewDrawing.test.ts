/*
 * Checks the geometry of the preview, which is 320 by 250 units: the rounded scale bar, the fitted
 * plain outline and the placing over a satellite picture.
 */
import { expect, test } from 'vitest';
import { drawOnPicture, drawPlain, markPlaces, measureScaleBar } from './previewDrawing';

test.each([
  [1.4, '1 m'],
  [34, '20 m'],
  [36, '50 m'],
  [74, '50 m'],
  [760, '1 km'],
  [0.6, '0,5 m'],
])('a scale bar near %d m says %s', (lengthM, text) => {
  // Dividing by the target width of 46 makes lengthM the length to be rounded: 36 m becomes 50 m,
  // about 64 units wide, which ends near 72, before the limit of 84.
  const bar = measureScaleBar(lengthM / 46);
  expect(bar.text).toBe(text);
  expect(markPlaces.scaleBar.left + bar.width).toBeLessThan(markPlaces.scaleBar.right);
});

test('an outline fills the drawing with north up, whichever way it is longer', () => {
  // 480 m across 240 units give 2 m per unit, so the 100 m of height take 50 units around the
  // middle at 125.
  const wide = drawPlain([
    { e: 500, n: 100 },
    { e: 980, n: 200 },
  ]);
  expect(wide).toEqual({
    points: [
      { x: 40, y: 150 },
      { x: 280, y: 100 },
    ],
    metresPerUnit: 2,
  });
  const tall = drawPlain([
    { e: 0, n: 0 },
    { e: 0, n: 17 },
  ]);
  expect(tall.points.map(({ x, y }) => [x, y])).toEqual([
    [160, 210],
    [160, 40],
  ]);
});

test('a single vertex stands in the middle and has no scale', () => {
  expect(drawPlain([{ e: 7, n: 9 }])).toEqual({ points: [{ x: 160, y: 125 }], metresPerUnit: undefined });
});

test('over a picture its centre is the middle of the drawing', () => {
  const picture = { dataUrl: '', centerLat: -16, centerLon: -49, zoom: 15 } as Parameters<
    typeof drawOnPicture
  >[1];
  const [centre, south] = drawOnPicture(
    [
      { lat: -16, lon: -49 },
      { lat: -16.001, lon: -49 },
    ],
    picture,
  ).points;
  expect(centre!.x).toBeCloseTo(160);
  expect(centre!.y).toBeCloseTo(125);
  expect(south!.y).toBeGreaterThan(125);
});
