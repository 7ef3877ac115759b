/*
 * Turns points, lines or rings in longitude and latitude into the bytes of an .shp file and its
 * .shx index. The three exported writers encode their records and hand them to writeShapefile,
 * which numbers them, notes where each begins and puts a header before both files. Points make one
 * record each, while lines and rings become the parts of a single record.
 */
import { boxOfRings } from '../earth/lonLatBox';
import type { LonLat, LonLatBox } from '../records';
import { bigInts, doubles, joinBytes, littleInts } from './packBytes';

/** ESRI Shapefiles: the shapes, and the index that says where each begins. Their table is in `dbfTable.ts`. */
export interface ShapefilePair {
  shp: Uint8Array;
  shx: Uint8Array;
}

export const wgs84PrjWkt =
  'GEOGCS["GCS_WGS_1984",DATUM["D_WGS_1984",SPHEROID["WGS_1984",6378137.0,298.257223563]],PRIMEM["Greenwich",0.0],UNIT["Degree",0.0174532925199433]]';
export const sirgas2000PrjText =
  'GEOGCS["SIRGAS 2000",DATUM["D_SIRGAS_2000",SPHEROID["GRS_1980",6378137.0,298.257222101]],PRIMEM["Greenwich",0.0],UNIT["Degree",0.0174532925199433]]';

const shapeTypes = { point: 1, polyline: 3, polygon: 5 } as const;
type ShapeType = (typeof shapeTypes)[keyof typeof shapeTypes];

/** The points' extent; infinite for none. */
export function computeShapefileBounds(points: readonly LonLat[]): LonLatBox {
  return boxOfRings([points]);
}

/** One polygon record: all rings are its parts, outer ones clockwise, holes counter-clockwise. */
export function writePolygonShp(rings: readonly (readonly LonLat[])[]): ShapefilePair {
  // The rings go out as they come, neither turned nor closed here, so the caller has to supply
  // them closed and in the right direction.
  return writeShapefile(shapeTypes.polygon, rings.flat(), [writeParts(shapeTypes.polygon, rings)]);
}

/** One polyline record with a part for each line. */
export function writePolylineShp(lines: readonly (readonly LonLat[])[]): ShapefilePair {
  return writeShapefile(shapeTypes.polyline, lines.flat(), [writeParts(shapeTypes.polyline, lines)]);
}

/** One record a point. */
export function writePointShp(points: readonly LonLat[]): ShapefilePair {
  const records = points.map((point) => joinBytes([littleInts([shapeTypes.point]), doubles(point)]));
  return writeShapefile(shapeTypes.point, points, records);
}

function writeParts(shapeType: ShapeType, parts: readonly (readonly LonLat[])[]): Uint8Array {
  const points = parts.flat();
  const firstPoints: number[] = [];
  let pointCount = 0;
  for (const part of parts) {
    // A part is found by the index of its first point in the joined list: parts of 5 and 4 points
    // give 0 and 5, with 9 points in all.
    firstPoints.push(pointCount);
    pointCount += part.length;
  }
  return joinBytes([
    littleInts([shapeType]),
    doubles(computeShapefileBounds(points)),
    littleInts([parts.length, pointCount, ...firstPoints]),
    doubles(points.flat()),
  ]);
}

const headerBytes = 100;
const fileCode = 9994;
const shapefileVersion = 1000;

/** Shapefiles count their lengths and places in words of 16 bits. */
const wordsOf = (bytes: number) => bytes / 2;

function writeShapefile(
  shapeType: ShapeType,
  points: readonly LonLat[],
  records: readonly Uint8Array[],
): ShapefilePair {
  const shapes: Uint8Array[] = [];
  const index: Uint8Array[] = [];
  let place = headerBytes;
  records.forEach((record, i) => {
    const head = bigInts([i + 1, wordsOf(record.length)]);
    shapes.push(head, record);
    // Places count from the start of the .shp file, header included. A point record holds 20 bytes
    // after a head of 8, so the first stands at word 50 and the second at (100 + 28) / 2 = 64.
    index.push(bigInts([wordsOf(place), wordsOf(record.length)]));
    place += head.length + record.length;
  });
  const box = computeShapefileBounds(points);
  const writeFile = (content: Uint8Array) =>
    joinBytes([writeHeader(shapeType, box, headerBytes + content.length), content]);
  return { shp: writeFile(joinBytes(shapes)), shx: writeFile(joinBytes(index)) };
}

function writeHeader(shapeType: ShapeType, box: LonLatBox, fileBytes: number): Uint8Array {
  const unused = [0, 0, 0, 0, 0];
  const heightsAndMeasures = [0, 0, 0, 0];
  // The pieces must add up to headerBytes, because the places and the file length rely on it: 28 +
  // 8 + 64 = 100.
  return joinBytes([
    bigInts([fileCode, ...unused, wordsOf(fileBytes)]),
    littleInts([shapefileVersion, shapeType]),
    doubles([...box, ...heightsAndMeasures]),
  ]);
}
