/*
 * Writes small tables in memory and reads their raw bytes back by offset, so the checks cover both
 * the layout of the file and the text of its values.
 */
import { expect, test } from 'vitest';
import { areaDbfStyle, type DbfField, trackDbfStyle, writeDbfTable } from './dbfTable';

const textOf = (bytes: Uint8Array, from: number, to: number) => String.fromCharCode(...bytes.slice(from, to));

test('a number too long for its field loses decimals, and is left out before it becomes another one', () => {
  const field: DbfField = { name: 'AREA', type: 'N', length: 8, decimals: 2 };
  const rows = [12_345.678, 1_234_567.89, 12_345_678.9, 123_456_789].map((value) => [value]);
  const table = writeDbfTable([field], rows, areaDbfStyle);
  // The records begin at 65: 32 bytes of file header, 32 for the one field and 1 that ends the
  // header. Each row is a blank flag and eight characters, so 1234567.89 is cut after its point.
  expect(textOf(table, 65, table.length - 1)).toBe(' 12345.68 1234567. 12345678         ');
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
  expect(new DataView(area.buffer).getUint16(8, true)).toBe(97);
  const record = (text: string, number: string) => ` ${text.padEnd(12)}${number.padStart(8)}`;
  // NFKC turns "º" into "o", but the arrow has no ASCII form and becomes the style's own
  // character.
  expect(textOf(area, 97, area.length)).toBe(`${record('Area no 1  ', '12.3')}${record('', '')}\x1a`);
  expect(textOf(track, 97, track.length)).toBe(`${record('Area no 1 ?', '12.3')}${record('', '0.0')}\x1a`);
  expect([textOf(area, 64, 75), textOf(track, 64, 75)]).toEqual(['PRECISAO_MM', 'PRECISAO_M\0']);
});
