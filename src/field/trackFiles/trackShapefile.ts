/*
 * Packs a track, and its marks if there are any, into one ZIP of shapefile sets. The track becomes
 * a single record whose parts are the lines of the track, while each mark becomes a point with its
 * own row. Geometry and table rows are built from the same lists in the same order, which is what
 * ties a shape to its attributes.
 */
import { strToU8, type Zippable, zipSync } from 'fflate';
import { type DbfField, type DbfValue, trackDbfStyle, writeDbfTable } from '../../core/files/dbfTable';
import {
  type ShapefilePair,
  sirgas2000PrjText,
  writePointShp,
  writePolylineShp,
} from '../../core/files/shapefile';
import { findCentimetres } from '../../platform/device/positionFix';
import {
  defaultTrackName,
  formatLocalTime,
  formatTrackDate,
  requireTwoPoints,
  type TrackMark,
  type TrackPoint,
} from '../track/track';
import { computeTrackLengthM, listTrackLines } from '../track/trackLine';

/**
 * The order here must match the values of the track row: name, length, number of points, date.
 */
const trackFields: readonly DbfField[] = [
  { name: 'NOME', type: 'C', length: 50 },
  { name: 'DIST_M', type: 'N', length: 12, decimals: 2 },
  { name: 'PONTOS', type: 'N', length: 9 },
  { name: 'DATA', type: 'C', length: 20 },
];

/** A ZIP with the track as one line of several parts and, where there are any, the marks as points. */
export function trackShapefileZip(
  points: readonly TrackPoint[],
  marks: readonly TrackMark[] = [],
  name = defaultTrackName,
): Uint8Array {
  requireTwoPoints(points);
  const lines = listTrackLines(points);
  // Enough points are not enough by themselves: two points with a break between them form no line,
  // and there would be nothing to draw.
  if (!lines.length) throw new Error('Trilha sem segmento com 2+ pontos.');
  const track = [name, computeTrackLengthM(points), points.length, formatTrackDate(points)];
  const files = {
    ...listSet('trilha', writePolylineShp(lines.map((line) => line.map(toLonLat))), trackFields, [track]),
    ...(marks.length > 0 &&
      listSet(
        'marcos',
        writePointShp(marks.map(toLonLat)),
        listMarkFields(marks),
        marks.map((mark) => [mark.name, writtenAccuracy(mark), formatLocalTime(mark.t)]),
      )),
  };
  return zipSync(files, { level: 6 });
}

/**
 * Shapefile coordinates are x then y, hence longitude first.
 */
function toLonLat({ lat, lon }: TrackPoint | TrackMark): [number, number] {
  return [lon, lat];
}

function listSet(
  base: string,
  { shp, shx }: ShapefilePair,
  fields: readonly DbfField[],
  rows: readonly (readonly DbfValue[])[],
): Zippable {
  // The files of a set belong together by their shared base name. The cpg names the code page of
  // the dbf texts, so it must agree with how the table is written.
  return {
    [`${base}.shp`]: shp,
    [`${base}.shx`]: shx,
    [`${base}.dbf`]: writeDbfTable(fields, rows, trackDbfStyle),
    [`${base}.prj`]: strToU8(sirgas2000PrjText),
    [`${base}.cpg`]: strToU8('1252'),
  };
}

/** Marks of an external receiver need its centimetres: 0.0 would say that they are exact. */
const listMarkFields = (marks: readonly TrackMark[]): readonly DbfField[] => [
  { name: 'NOME', type: 'C', length: 20 },
  {
    name: 'PRECISAO_M',
    type: 'N',
    length: 8,
    decimals: marks.some(({ accuracy }) => accuracy !== null && findCentimetres(accuracy)) ? 2 : 1,
  },
  { name: 'DATA_HORA', type: 'C', length: 20 },
];

/** An unknown accuracy stays blank: 0 would say that the mark is exact. */
function writtenAccuracy({ accuracy }: TrackMark): number | undefined {
  if (accuracy === null) return undefined;
  // 2 centimetres become 0.02 metres; an accuracy without a centimetre value, such as 4.7, passes
  // unchanged.
  const centimetres = findCentimetres(accuracy);
  return centimetres === undefined ? accuracy : centimetres / 100;
}
