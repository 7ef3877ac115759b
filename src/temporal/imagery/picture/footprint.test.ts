/*
 * Checks with small made-up shapes at which places a property is sampled. Some go through the
 * whole footprint as geometry, others as bare rings straight into the samplers, so the expected
 * places can be worked out by hand. Geometry without a usable polygon has to give null.
 */
import { expect, test } from 'vitest';
import type { LonLat } from '../../../core/records';
import { buildCaptureFootprint, sampleInteriorPoints, scanlineMidpoints } from './footprint';

const square = (x: number, y: number, size: number): LonLat[] => [
  [x, y],
  [x + size, y],
  [x + size, y + size],
  [x, y + size],
];

test('samples the larger parts first, at most eight, and says when some have none', () => {
  const parts = Array.from({ length: 9 }, (_, index) => [square(index * 20, 0, 1 + index)]);
  const footprint = buildCaptureFootprint({ type: 'MultiPolygon', coordinates: parts })!;
  // The largest square comes last in the input: it starts at x = 160 with side 9, so its middle is
  // 160 + 4.5 = 164.5.
  expect(footprint.focus).toEqual({ lat: 4.5, lon: 164.5 });
  expect(footprint.metadataSamples).toHaveLength(8);
  expect(footprint.metadataCoverageComplete).toBe(false);
  expect(footprint.captureCoordinates).toHaveLength(36);
  const one = buildCaptureFootprint({ type: 'Polygon', coordinates: [square(0, 0, 1)] })!;
  expect([one.metadataSamples.length, one.metadataCoverageComplete]).toEqual([8, true]);
  // Two scenes may meet anywhere in it.
  for (const side of ['lat', 'lon'] as const) {
    const places = one.metadataSamples.map((sample) => sample[side]);
    expect([Math.min(...places), Math.max(...places)]).toEqual([0.1, 0.9]);
  }
});

test('finds places within slivers and beside holes', () => {
  const sliver: LonLat[] = [
    [0, 0],
    [10, 10],
    [10, 10.01],
    [0, 0.01],
  ];
  expect(sampleInteriorPoints([sliver]).length).toBeGreaterThanOrEqual(5);
  const ring = sampleInteriorPoints([square(0, 0, 10), square(2, 2, 6)]);
  // The line at half height has its middle at (5, 5), within the hole, so that place must be
  // filtered out.
  expect(ring.every(([x, y]) => x <= 2 || x >= 8 || y <= 2 || y >= 8)).toBe(true);
  const cross: LonLat[] = [
    [0, 0],
    [9, 0],
    [9, 9],
    [6, 9],
    [6, 3],
    [3, 3],
    [3, 9],
    [0, 9],
  ];
  // At height 6 the sides are crossed at x = 0, 3, 6 and 9. The stretches 0 to 3 and 6 to 9 lie
  // inside; the gap between them gives no place.
  expect(scanlineMidpoints(cross, 6)).toEqual([
    [1.5, 6],
    [7.5, 6],
  ]);
});

test.each([
  null,
  { type: 'Point', coordinates: [1, 2] },
  {
    type: 'Polygon',
    coordinates: [
      [
        [1, 2],
        [3, Number.NaN],
        [4, 5],
      ],
    ],
  },
])('has no footprint for %j', (geometry) => {
  expect(buildCaptureFootprint(geometry)).toBeNull();
});
