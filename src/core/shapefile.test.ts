/*
 * Builds small shapefiles and dBase tables in memory and checks their bytes at fixed offsets.
 * Multi-byte numbers are read big-endian unless `true` is passed, and the formats mix both orders,
 * so each flag is part of what is tested.
 */
import { expect, test } from 'vitest';
import {
  areaDbfStyle,
  type DbfField,
  trackDbfStyle,
  writeDbfTable,
  writePointShp,
  writePolygonShp,
  writePolylineShp,
} from './shapefile';

/**
 * Reads from the start of the underlying buffer, so it fits only arrays that own their whole
 * buffer, as the writers return.
 */
const viewOf = (bytes: Uint8Array) => new DataView(bytes.buffer);
const textOf = (bytes: Uint8Array, from: number, to: number) => String.fromCharCode(...bytes.slice(from, to));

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
  expect(shp).toHaveLength(108 + 44 + 2 * 4 + 8 * 16);
  expect([shapes.getInt32(0), shapes.getInt32(24), shapes.getInt32(32, true)]).toEqual([
    9994,
    shp.length / 2,
    5,
  ]);
  expect([36, 44, 52, 60].map((at) => shapes.getFloat64(at, true))).toEqual([-48, -3, -47, -2]);
  // The record content starts at 108, after the file header and 8 bytes of record header: two
  // parts, eight points, and parts starting at points 0 and 4.
  expect([144, 148, 152, 156].map((at) => shapes.getInt32(at, true))).toEqual([2, 8, 0, 4]);
  expect(shapes.getFloat64(160 + 4 * 16, true)).toBe(-47.2);
  expect([100, 104].map((at) => viewOf(shx).getInt32(at))).toEqual([50, (shp.length - 108) / 2]);

  expect(viewOf(writePolylineShp([outer]).shp).getInt32(108, true)).toBe(3);
});

test('every point is a record of its own', () => {
  const { shp, shx } = writePointShp([
    [-48, -2],
    [-47, -3],
  ]);
  expect([shp.length, shx.length]).toEqual([156, 116]);
  expect([128, 132].map((at) => viewOf(shp).getInt32(at))).toEqual([2, 10]);
  // Offsets count 16-bit words: the second record starts at byte 100 + 28 = 128, hence 64.
  expect(viewOf(shx).getInt32(108)).toBe(64);
});

test('the tables of areas and of tracks differ in what they write for the same values', () => {
  const fields: DbfField[] = [
    { name: 'Nome', type: 'C', length: 12 },
    { name: 'PRECISAO_MM', type: 'N', length: 8, decimals: 1 },
  ];
  const rows = [
    ['Área nº 1 →', '12.345'],
    [undefined, null],
  ];
  const area = writeDbfTable(fields, rows, areaDbfStyle);
  const track = writeDbfTable(fields, rows, trackDbfStyle);
  // 32 bytes of header, 32 for each of two fields and one terminator make 97.
  expect(viewOf(area).getUint16(8, true)).toBe(97);
  const record = (text: string, number: string) => ` ${text.padEnd(12)}${number.padStart(8)}`;
  expect(textOf(area, 97, area.length)).toBe(`${record('Area no 1  ', '12.3')}${record('', '')}\x1a`);
  expect(textOf(track, 97, track.length)).toBe(`${record('Area no 1 ?', '12.3')}${record('', '0.0')}\x1a`);
  // A name slot has 11 bytes; cut to ten characters, the name leaves a closing NUL.
  expect([textOf(area, 64, 75), textOf(track, 64, 75)]).toEqual(['PRECISAO_MM', 'PRECISAO_M\0']);
});
