import { boxOfRings } from './featureGeometry';
import { removeAccents } from './format';
import type { LonLat, LonLatBox } from './webMercator';

/** ESRI Shapefiles and their dBase III tables, byte by byte. */

export const wgs84PrjWkt =
  'GEOGCS["GCS_WGS_1984",DATUM["D_WGS_1984",SPHEROID["WGS_1984",6378137.0,298.257223563]],PRIMEM["Greenwich",0.0],UNIT["Degree",0.0174532925199433]]';
export const sirgas2000PrjText =
  'GEOGCS["SIRGAS 2000",DATUM["D_SIRGAS_2000",SPHEROID["GRS_1980",6378137.0,298.257222101]],PRIMEM["Greenwich",0.0],UNIT["Degree",0.0174532925199433]]';

const shapeTypes = { point: 1, polyline: 3, polygon: 5 } as const;
const headerBytes = 100;
const fileCode = 9994;
const shapefileVersion = 1000;

/** The shapes and the index of a Shapefile; both have the same box in their headers. */
export interface ShapefilePair {
  shp: Uint8Array;
  shx: Uint8Array;
}

/** The points' extent; infinite for none. */
export function computeShapefileBounds(points: readonly LonLat[]): LonLatBox {
  return boxOfRings([points]);
}

/** One polygon record: all rings are its parts, outer ones clockwise, holes counter-clockwise. */
export function writePolygonShp(rings: readonly (readonly LonLat[])[]): ShapefilePair {
  return writeShapefile(shapeTypes.polygon, computeShapefileBounds(rings.flat()), [
    writeParts(shapeTypes.polygon, rings),
  ]);
}

/** One polyline record with a part for each line. */
export function writePolylineShp(lines: readonly (readonly LonLat[])[]): ShapefilePair {
  return writeShapefile(shapeTypes.polyline, computeShapefileBounds(lines.flat()), [
    writeParts(shapeTypes.polyline, lines),
  ]);
}

/** One record a point. */
export function writePointShp(points: readonly LonLat[]): ShapefilePair {
  const records = points.map(([lon, lat]) => {
    const record = new DataView(new ArrayBuffer(20));
    record.setInt32(0, shapeTypes.point, true);
    record.setFloat64(4, lon, true);
    record.setFloat64(12, lat, true);
    return record;
  });
  return writeShapefile(shapeTypes.point, computeShapefileBounds(points), records);
}

function writeParts(shapeType: number, parts: readonly (readonly LonLat[])[]): DataView {
  const points = parts.flat();
  const record = new DataView(new ArrayBuffer(44 + 4 * parts.length + 16 * points.length));
  record.setInt32(0, shapeType, true);
  computeShapefileBounds(points).forEach((degrees, i) => {
    record.setFloat64(4 + 8 * i, degrees, true);
  });
  record.setInt32(36, parts.length, true);
  record.setInt32(40, points.length, true);
  let first = 0;
  parts.forEach((part, i) => {
    record.setInt32(44 + 4 * i, first, true);
    first += part.length;
  });
  const start = 44 + 4 * parts.length;
  points.forEach(([lon, lat], i) => {
    record.setFloat64(start + 16 * i, lon, true);
    record.setFloat64(start + 16 * i + 8, lat, true);
  });
  return record;
}

function writeShapefile(shapeType: number, box: LonLatBox, records: readonly DataView[]): ShapefilePair {
  const contentBytes = records.reduce((sum, record) => sum + 8 + record.byteLength, 0);
  const shp = new Uint8Array(headerBytes + contentBytes);
  const shx = new Uint8Array(headerBytes + 8 * records.length);
  for (const file of [shp, shx]) writeShapefileHeader(file, shapeType, box);

  const shapes = new DataView(shp.buffer);
  const index = new DataView(shx.buffer);
  let offset = headerBytes;
  records.forEach((record, i) => {
    const words = record.byteLength / 2;
    shapes.setInt32(offset, i + 1);
    shapes.setInt32(offset + 4, words);
    shp.set(new Uint8Array(record.buffer), offset + 8);
    index.setInt32(headerBytes + 8 * i, offset / 2);
    index.setInt32(headerBytes + 8 * i + 4, words);
    offset += 8 + record.byteLength;
  });
  return { shp, shx };
}

/** Lengths are counted in 16-bit words. */
function writeShapefileHeader(file: Uint8Array, shapeType: number, box: LonLatBox) {
  const view = new DataView(file.buffer);
  view.setInt32(0, fileCode);
  view.setInt32(24, file.length / 2);
  view.setInt32(28, shapefileVersion, true);
  view.setInt32(32, shapeType, true);
  box.forEach((degrees, i) => {
    view.setFloat64(36 + 8 * i, degrees, true);
  });
}

export interface DbfField {
  name: string;
  /** Text or number. */
  type: 'C' | 'N';
  /** Bytes. */
  length: number;
  decimals?: number;
}

export type DbfValue = string | number | null | undefined;

/** Where the tables of the program's files differ. */
interface DbfStyle {
  longestName: 10 | 11;
  /** 3 for code page 1252. */
  languageDriver: 0 | 3;
  /** Stands for a character outside printable ASCII. */
  unknownCharacter: ' ' | '?';
  /** Whether a number that is null is written as 0; otherwise it stays blank. */
  writesNullAsZero: boolean;
}

/** Areas and features taken along from the map. */
export const areaDbfStyle: DbfStyle = {
  longestName: 11,
  languageDriver: 0,
  unknownCharacter: ' ',
  writesNullAsZero: false,
};
/** Recorded tracks and their marks. */
export const trackDbfStyle: DbfStyle = {
  longestName: 10,
  languageDriver: 3,
  unknownCharacter: '?',
  writesNullAsZero: true,
};

/** Printable ASCII: letters lose their accents, "nº" becomes "no", other characters become the one given. */
export function foldToAscii(text: string, unknownCharacter = ' '): string {
  return removeAccents(text.normalize('NFKC')).replace(/[^\x20-\x7e]/g, unknownCharacter);
}

/** A table with one row a record, its values in the order of the fields. */
export function writeDbfTable(
  fields: readonly DbfField[],
  rows: readonly (readonly DbfValue[])[],
  style: DbfStyle,
): Uint8Array {
  const headerLength = 32 + 32 * fields.length + 1;
  const recordLength = 1 + fields.reduce((sum, { length }) => sum + length, 0);
  const bytes = new Uint8Array(headerLength + recordLength * rows.length + 1);
  const view = new DataView(bytes.buffer);
  const today = new Date();
  bytes.set([3, today.getFullYear() - 1900, today.getMonth() + 1, today.getDate()]);
  view.setUint32(4, rows.length, true);
  view.setUint16(8, headerLength, true);
  view.setUint16(10, recordLength, true);
  bytes[29] = style.languageDriver;

  fields.forEach(({ name, type, length, decimals = 0 }, i) => {
    const at = 32 + 32 * i;
    writeAscii(bytes, at, name.toUpperCase().slice(0, style.longestName));
    writeAscii(bytes, at + 11, type);
    bytes[at + 16] = length;
    bytes[at + 17] = decimals;
  });
  bytes[headerLength - 1] = 0x0d;

  let at = headerLength;
  for (const row of rows) {
    bytes[at++] = 0x20; // not deleted
    fields.forEach((field, i) => {
      writeAscii(bytes, at, formatDbfValue(field, row[i], style));
      at += field.length;
    });
  }
  bytes[at] = 0x1a;
  return bytes;
}

function writeAscii(bytes: Uint8Array, at: number, text: string) {
  for (let i = 0; i < text.length; i++) bytes[at + i] = text.charCodeAt(i) & 0x7f;
}

/** Exactly as long as the field: numbers stand on the right, texts on the left. */
function formatDbfValue({ type, length, decimals = 0 }: DbfField, value: DbfValue, style: DbfStyle): string {
  if (type === 'C') {
    return foldToAscii(String(value ?? ''), style.unknownCharacter)
      .slice(0, length)
      .padEnd(length);
  }
  const number =
    value === null && style.writesNullAsZero
      ? 0
      : Number.parseFloat(value === undefined ? '' : String(value));
  const text = Number.isFinite(number) ? number.toFixed(decimals) : '';
  return text.slice(0, length).padStart(length);
}
