/*
 * Encodes small made-up pictures, reads them back with jpeg-js, an independent decoder, and
 * compares the pixels. JPEG loses detail, so the tests allow a largest difference instead of
 * asking for equal bytes.
 */
import { decode } from 'jpeg-js';
import { expect, test } from 'vitest';
import { encodeJpeg } from './jpegEncoder.ts';

/** A soft slope of colours, as ground seen from above has. */
const paint = (width: number, height: number) =>
  Uint8Array.from({ length: width * height * 3 }, (_, i) => {
    // Three entries in a row belong to one pixel, and `i % 3` picks red, green or blue.
    const [x, y] = [Math.floor(i / 3) % width, Math.floor(i / 3 / width)];
    return [40 + (150 * x) / width, 90 + (100 * y) / height, 60 + (90 * (x + y)) / (width + height)][i % 3]!;
  });

test.each([
  ['whole squares', 64, 32, 90],
  ['a width and a height that are no multiples of 16', 37, 21, 90],
  ['a single pixel', 1, 1, 90],
  ['a low quality', 64, 64, 40],
])('any reader sees the picture that was encoded: %s', (_, width, height, quality) => {
  const rgb = paint(width, height);
  // Without alpha the decoder gives three bytes a pixel, so its indexes match those of `rgb`.
  const read = decode(encodeJpeg(rgb, width, height, quality), { formatAsRGBA: false, useTArray: true });
  expect([read.width, read.height]).toEqual([width, height]);
  const furthest = Math.max(...rgb.map((value, i) => Math.abs(value - read.data[i]!)));
  expect(furthest).toBeLessThan(quality === 90 ? 12 : 30);
});

test('a hard edge leaves no trace in the squares beside it', () => {
  // Three squares of 16 pixels: the edge at column 20 falls inside the middle one, and columns 2
  // and 40 lie in the squares to its left and right.
  const [width, height] = [48, 16];
  const rgb = Uint8Array.from({ length: width * height * 3 }, (_, i) =>
    Math.floor(i / 3) % width < 20 ? 255 : 0,
  );
  const { data } = decode(encodeJpeg(rgb, width, height), { formatAsRGBA: false, useTArray: true });
  const columnAt = (x: number) => Array.from({ length: height }, (_, y) => data[(y * width + x) * 3]!);
  expect(Math.min(...columnAt(2))).toBeGreaterThan(250);
  expect(Math.max(...columnAt(40))).toBeLessThan(5);
});
