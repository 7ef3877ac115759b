/*
 * Checks the exported files by what a reader finds in them: GPX and KML as text, KMZ and Shapefile
 * unzipped and read byte by byte where needed, the CAD export through its drawing. The shared
 * track breaks in two, and the shared mark and photo hold characters that XML reserves or forbids.
 * Many expected values are exact, so a change of rounding or wording shows here.
 */
import { strFromU8, unzipSync } from 'fflate';
import { expect, test } from 'vitest';
import type { TrackMark, TrackPhoto } from '../track/track';
import { stepTo } from '../track/track.testkit';
import { buildTrackLine } from '../track/trackLine';
import { buildTrackGpx, trackToCadDrawing } from './trackExport';
import { trackToKml, trackToKmz } from './trackKml';
import { trackShapefileZip } from './trackShapefile';

/**
 * stepTo takes metres east, metres north and seconds from a fixed start. Between the second and
 * third point lie 60 m and 40 s, where the track breaks into two lines of 10 m; the gap adds
 * nothing to the 20 m expected below.
 */
const points = [
  stepTo(0, 0, 0, { altitude: 12.347 }),
  stepTo(10, 0, 10),
  stepTo(70, 0, 50),
  stepTo(80, 0, 60),
];
/**
 * XML 1.0 allows neither the control character here nor the one in the note below, so both must
 * vanish, while reserved signs must be escaped.
 */
const mark: TrackMark = { ...stepTo(0, 5, 5), name: 'M1 <&> "\u0007', accuracy: 3.6 };
const photo: TrackPhoto = { ...stepTo(0, 9, 9), note: 'cerca\u000b < 2 m & "porteira"' };

test('GPX has a segment for each piece walked, and marks as waypoints', () => {
  const gpx = buildTrackGpx(points, undefined, [mark]);
  expect(gpx.split('\n')).toEqual([
    '<?xml version="1.0" encoding="UTF-8"?>',
    '<gpx version="1.1" creator="Velunor Lumbrava" xmlns="http://www.topografix.com/GPX/1/1">',
    expect.stringMatching(
      /^ {2}<wpt lat="-15\.7799548" lon="-47\.9300000"><time>2026-06-21T15:00:05\.000Z<\/time><name>M1 &lt;&amp;&gt; "<\/name><\/wpt>$/,
    ),
    '  <trk>',
    '    <name>Trilha Velunor</name>',
    '    <trkseg>',
    '      <trkpt lat="-15.7800000" lon="-47.9300000"><ele>12.347</ele><time>2026-06-21T15:00:00.000Z</time></trkpt>',
    expect.stringContaining('<time>2026-06-21T15:00:10.000Z</time></trkpt>'),
    '    </trkseg>',
    '    <trkseg>',
    expect.stringContaining('15:00:50'),
    expect.stringContaining('15:01:00'),
    '    </trkseg>',
    '  </trk>',
    '</gpx>',
    '',
  ]);
});

test('KML has a line for each piece, marks with their accuracy, and readable notes', () => {
  const kml = trackToKml(points, 'Divisa', [mark, { ...mark, name: 'M2', accuracy: null }], [photo]);
  expect(kml.match(/<LineString>/g)).toHaveLength(2);
  expect(kml).toContain('            -47.93000000,-15.78000000,12.35\n');
  expect(kml).toMatch(/Marco de vértice — 21\/06\/2026, \d\d:\d\d:\d\d — ±4 m<\/description>/);
  expect(kml).toMatch(/Marco de vértice — 21\/06\/2026, \d\d:\d\d:\d\d<\/description>/);
  expect(kml).toContain('<description>cerca &lt; 2 m &amp; &quot;porteira&quot;</description>');
  expect(kml).toContain('Distância: 20 m — 4 pontos — 21/06/2026 — Velunor Lumbrava');
  expect(() => trackToKml(points.slice(1, 2))).toThrow('Trilha muito curta para exportar (mín. 2 pontos).');
});

test('the files say how exact the marks of an external receiver are', () => {
  const marks = [0.014, 0.07, 3].map((accuracy) => ({ ...mark, accuracy }));
  const kml = trackToKml(points, 'Divisa', marks);
  // Rounded up to the centimetre, so that no mark looks more exact than it is: 0.014 becomes 0,02,
  // not 0,01.
  expect([...kml.matchAll(/±[\d,]+ m/g)].map(([text]) => text)).toEqual(['±0,02 m', '±0,07 m', '±3 m']);
  const table = strFromU8(unzipSync(trackShapefileZip(points, marks))['marcos.dbf']!, true);
  expect(table.match(/ \d\.\d\d/g)).toEqual([' 0.02', ' 0.07', ' 3.00']);
});

test('a KMZ holds the pictures; a photo that nobody measured stands nowhere on earth', async () => {
  const dataUrl = 'data:image/jpeg;base64,/9j/';
  const unplaced = { ...photo, t: photo.t + 1, isUnplaced: true };
  const { data, withoutPicture } = await trackToKmz([], [], [photo, unplaced], async () => dataUrl);
  const files = unzipSync(data);
  expect(withoutPicture).toEqual([]);
  expect(Object.keys(files)).toEqual(['doc.kml', 'fotos/foto-1.jpg', 'fotos/foto-2.jpg']);
  expect([...files['fotos/foto-1.jpg']!]).toEqual([0xff, 0xd8, 0xff]);
  const kml = strFromU8(files['doc.kml']!);
  expect(kml).toContain('&lt;img src=&quot;fotos/foto-1.jpg&quot;');
  // The note is part of HTML that itself stands in XML, so it is escaped twice.
  expect(kml).toContain('&amp;lt; 2 m');
  expect(kml.match(/<Point>/g)).toHaveLength(1);
  expect(kml).toContain('Foto 2 (local não medido)');
  expect(kml).toContain('<description>2 fotos — 21/06/2026 — Velunor Lumbrava</description>');
  const { entities } = trackToCadDrawing(points, [], [photo, unplaced]);
  expect(entities.filter(({ layerId }) => layerId === 'fotos')).toHaveLength(1);
});

test('who exports photos hears which pictures the device did not hand over', async () => {
  const { photosFormat } = await import('./trackExport');
  // The second photo has no picture with it and none in the database, so readTrackPicture answers
  // undefined: 2 photos less 1 leave 1.
  const photos = [{ ...photo, dataUrl: 'data:image/jpeg;base64,/9j/' }, photo];
  const { message } = await photosFormat.build({ track: buildTrackLine([]), marks: [], photos });
  expect(message).toBe('KMZ pronto, com 1 foto. ⚠ Sem a imagem, ilegível: Foto 2.');
});

test('the CAD drawing numbers its parts in order', () => {
  // The line takes one id from the counter; two marks, a photo and the text take two each: 1 + 4 ×
  // 2 = 9, trk_0 to trk_8.
  const { entities } = trackToCadDrawing(points.slice(0, 2), [mark, mark], [photo]);
  expect(entities.map(({ id, vertices }) => [id, vertices[0]?.id])).toEqual([
    ['trk_0', 'v1_0'],
    ['trk_1', 'trk_2'],
    ['trk_3', 'trk_4'],
    ['trk_5', 'trk_6'],
    ['trk_7', 'trk_8'],
  ]);
  expect(entities[4]).toMatchObject({ text: 'TRILHA VELUNOR 21/06/2026 - 10 m - 2 PTS', textHeightM: 3 });
});

test('the Shapefile has a part for each piece; a mark of unknown accuracy stays blank', () => {
  const files = unzipSync(trackShapefileZip(points, [mark, { ...mark, accuracy: null }], 'Trilha Várzea'));
  expect(Object.keys(files)).toEqual(
    ['trilha', 'marcos'].flatMap((base) =>
      ['shp', 'shx', 'dbf', 'prj', 'cpg'].map((end) => `${base}.${end}`),
    ),
  );
  const { buffer, byteOffset } = files['trilha.shp']!;
  const shapes = new DataView(buffer, byteOffset);
  // 108 is the file header of 100 bytes and the record header of 8; 36 is the shape type and the
  // bounding box. Then follow the number of parts, the number of points and where each part
  // starts: 2, 4, 0, 2.
  const partsAt = 108 + 36;
  expect([0, 4, 8, 12].map((offset) => shapes.getInt32(partsAt + offset, true))).toEqual([2, 4, 0, 2]);
  // Each byte is read as one character, so string offsets are byte offsets. The header takes 32 +
  // 4 × 32 + 1 = 161 bytes and the deletion flag one, so the fields begin at 162.
  const track = strFromU8(files['trilha.dbf']!, true);
  expect(track).toHaveLength(254);
  expect(track.slice(162)).toMatch(/^Trilha Varzea {37} {7}20\.00 {8}421\/06\/2026 {10}\x1a$/);
  // The header takes 32 + 3 × 32 + 1 = 129 bytes, each row 49. The accuracy, 8 wide, follows the
  // flag and 20 bytes of name.
  const accuracies = [0, 1].map((row) =>
    strFromU8(files['marcos.dbf']!, true)
      .slice(129 + 49 * row + 21)
      .slice(0, 8),
  );
  expect(accuracies).toEqual(['     3.6', '        ']);
  // Two points are enough by number, yet the jump leaves each of them alone, so there is no line
  // to write.
  const apart = [stepTo(0, 0, 0), stepTo(60, 0, 60)];
  expect(() => trackShapefileZip(apart)).toThrow('Trilha sem segmento com 2+ pontos.');
});
