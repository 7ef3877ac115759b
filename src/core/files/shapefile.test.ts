/*
 * Checks the bytes of written shapes and of their index at fixed offsets, where some numbers are
 * big-endian and others little-endian.
 */
import { expect, test } from 'vitest';
import { writePointShp, writePolygonShp, writePolylineShp } from './shapefile';

const viewOf = (bytes: Uint8Array) => new DataView(bytes.buffer);

test('a shape has its parts, its box and its place in the index', () => {
  const outer = [
    [-48, -2],
    [-47, -2],
    [-47, -3],
    [-48, -2],
  ] as const;
  const hole = [
    [-47.2, -2.3],
    [-47.1, -2.2],
    [-47.2, -2.2],
    [-47.2, -2.3],
  ] as const;
  const { shp, shx } = writePolygonShp([outer, hole]);
  const shapes = viewOf(shp);
  // File and record headers take 108 bytes; type, box and two counts 44; then come two ring starts
  // and eight points of 16 bytes.
  expect(shp).toHaveLength(108 + 44 + 2 * 4 + 8 * 16);
  expect([shapes.getInt32(0), shapes.getInt32(24), shapes.getInt32(32, true)]).toEqual([
    9994,
    shp.length / 2,
    5,
  ]);
  expect([36, 44, 52, 60].map((at) => shapes.getFloat64(at, true))).toEqual([-48, -3, -47, -2]);
  expect([144, 148, 152, 156].map((at) => shapes.getInt32(at, true))).toEqual([2, 8, 0, 4]);
  expect(shapes.getFloat64(160 + 4 * 16, true)).toBe(-47.2);
  // The index counts in words of two bytes: 50 means byte 100.
  expect([100, 104].map((at) => viewOf(shx).getInt32(at))).toEqual([50, (shp.length - 108) / 2]);

  expect(viewOf(writePolylineShp([outer]).shp).getInt32(108, true)).toBe(3);
});

test('every point is a record of its own', () => {
  const { shp, shx } = writePointShp([
    [-48, -2],
    [-47, -3],
  ]);
  expect([shp.length, shx.length]).toEqual([156, 116]);
  // A point record takes 28 bytes, so the second starts at 128, which the index gives as 64.
  expect([128, 132].map((at) => viewOf(shp).getInt32(at))).toEqual([2, 10]);
  expect(viewOf(shx).getInt32(108)).toBe(64);
});
