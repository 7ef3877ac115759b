/*
 * Checks the frames through figureProjection, by where known corners of one small property land on
 * a figure, rather than by comparing whole boxes. The scale helpers are checked with plain
 * numbers.
 */
import { expect, test } from 'vitest';
import type { LonLatRing } from '../../core/earth/publicFeature';
import {
  figureProjection,
  figureScaleLength,
  fitMercatorFrame,
  fitPictureFrame,
  formatScaleLength,
} from './mapFrame';

/** A tenth of a degree wide and high. */
const property: LonLatRing[] = [
  [
    [-55, -12],
    [-54.9, -12],
    [-54.9, -11.9],
    [-55, -11.9],
  ],
];

test('a picture of the ground keeps its shape in any figure, which shows the whole property', () => {
  // Aspect 1 makes the picture square on the Mercator plane, so its drawn width and height must be
  // equal in each figure.
  const picture = fitMercatorFrame(property, 1, 0.125);
  for (const aspect of [0.5, 1, 1.4]) {
    const frame = fitPictureFrame(picture, property, aspect);
    const { x, y } = figureProjection(frame, 100 * aspect, 100);
    const [west, south, east, north] = picture;
    expect((x(east) - x(west)) / (y(south) - y(north))).toBeCloseTo(1, 6);
    // West and north edges suffice, since the frame is centred on the property.
    expect([x(-55), y(-11.9)].every((edge) => edge > 0)).toBe(true);
  }
  expect(fitPictureFrame(picture, property, 1)[0]).toBeCloseTo(picture[0], 9);
});

test('a map figure shows the whole property in the shape asked for, and a round scale', () => {
  const frame = fitMercatorFrame(property, 2);
  const { x, y } = figureProjection(frame, 400, 200);
  const [left, right] = [x(-55), x(-54.9)];
  expect(left + right).toBeCloseTo(400, 6);
  // The default pad of 0.3 at both ends makes the frame 1.6 times the property's height.
  expect(y(-12) - y(-11.9)).toBeCloseTo(200 / 1.6, 6);
  // As on every web map, a degree is as long to the north as to the east, but for the sphere's growth.
  expect((right - left) / (y(-12) - y(-11.9))).toBeCloseTo(Math.cos((11.95 * Math.PI) / 180), 4);
  // 0.3 is raised to the least length, 1.
  expect([296, 12_000, 0.3, 5000].map(figureScaleLength)).toEqual([200, 10_000, 1, 5000]);
  expect([200, 10_000].map(formatScaleLength)).toEqual(['200 m', '10 km']);
});
