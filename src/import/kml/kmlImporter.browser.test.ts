/*
 * Feeds KML texts, read from fixtures or built inline, to the importer's parse method and checks
 * the names, heights, positions and notices that come back. The calls skip format detection and
 * the clean-up that importText does, so a failure here points to the KML reading or to the
 * normalizing behind it. The fixtures are compared with positions projected independently, while
 * the inline cases fix the rules for choosing between marked points and outlines. The small
 * builders wrap only as much markup as a case needs, and the tests share no changing state.
 */
import { expect, test } from 'vitest';
import { decodeText } from '../../core/files/decodeText';
import { readFixture } from '../fixtures.testkit';
import { kmlImporter } from './kmlImporter';

/** UTM positions in zone 22S from which PROJ computed the degrees in the files. */
const surveyed = [
  [421537.1234, 8449873.5678, 412.345],
  [422101.0005, 8449790.25, 410.002],
  [422087.75, 8449102.125, 405.5],
  [421498.3331, 8449166.6667, 407.25],
] as const;

/**
 * With empty options no zone or system is given, so both must be derived from the degrees. The
 * file name plays no part in parsing.
 */
const read = (text: string) => kmlImporter.parse(text, 'marcos.kml', {});
/**
 * Only the default namespace is declared here. The cases with gx elements therefore also depend on
 * the parser accepting a prefix without a declaration.
 */
const document = (content: string) =>
  `<kml xmlns="http://www.opengis.net/kml/2.2"><Document>${content}</Document></kml>`;

// Both fixtures hold the same four corners, once as pins and once as a ring, so one table of
// positions serves for both. The ring yields four names only if its closing tuple is dropped.
test.each([
  ['marcos-gdal.kml', ['M-01', 'M-02', 'P-03 Ribeirão das Antas', 'M-04']],
  ['poligono-gdal.kml', ['Lote 1-1', 'Lote 1-2', 'Lote 1-3', 'Lote 1-4']],
])('reads %s as GDAL writes it', async (fixture, names) => {
  const result = read(decodeText(await readFixture(fixture)));
  expect(result.coordSystem).toBe('WGS84 / UTM zone 22S');
  // The whole list is compared, in order, so an extra notice, such as one about outlines left out,
  // would fail here too.
  expect(result.warnings.map((w) => w.code)).toEqual([
    'LAT_LON_CONVERTED',
    'ZONE_ASSUMED',
    'MISSING_QUALITY',
  ]);
  expect(result.points.map((point) => point.name)).toEqual(names);
  // Four digits ask for agreement within 0.00005 m after projection. Heights aren't projected and
  // must come through exactly.
  for (const [i, [e, n, h]] of surveyed.entries()) {
    expect(result.points[i]?.e).toBeCloseTo(e, 4);
    expect(result.points[i]?.n).toBeCloseTo(n, 4);
    expect(result.points[i]?.h).toBe(h);
  }
});

test('takes the names and heights of points from their data where a GIS left them there', () => {
  // The placemark has no name and a height of 0, the two gaps that make the importer look into its
  // data.
  const placemark = (lon: number, data: Record<string, string>) => {
    const fields = Object.entries(data).map(
      ([key, value]) => `<SimpleData name="${key}">${value}</SimpleData>`,
    );
    return `<Placemark><ExtendedData><SchemaData>${fields.join('')}</SchemaData></ExtendedData>
      <Point><coordinates>${lon},-15,0</coordinates></Point></Placemark>`;
  };
  const { points } = read(
    document(
      placemark(-50, { id: '1', ponto: 'M-01', cota: '800.5' }) +
        placemark(-50.01, { nome_municipio: 'Água Boa' }),
    ),
  );
  // The column "ponto" wins over "id", and "cota" replaces the height of 0. The name of a
  // municipality isn't taken for a vertex, so the second point is called P2 after its place in the
  // list.
  expect(points.map(({ name, h }) => [name, h])).toEqual([
    ['M-01', 800.5],
    ['P2', 0],
  ]);
});

test.each([
  ['a point', '<Point><altitudeMode>MODE</altitudeMode><coordinates>-50,-15,10</coordinates></Point>'],
  [
    'a line',
    '<LineString><altitudeMode>MODE</altitudeMode><coordinates>-50,-15,10 -50,-16,10 -51,-16,10</coordinates></LineString>',
  ],
])('the height of %s above the ground is not taken for the ground', (_case, shape) => {
  // The camera has an altitude mode of its own, which must not be mistaken for that of the shape:
  // with an absolute shape the height stays 10 although the camera says relativeToGround.
  const camera = '<LookAt><altitudeMode>relativeToGround</altitudeMode></LookAt>';
  const heightIn = (mode: string) =>
    read(document(`<Placemark>${camera}${shape.replace('MODE', mode)}</Placemark>`)).points[0]?.h;
  expect([heightIn('relativeToGround'), heightIn('absolute')]).toEqual([0, 10]);
});

const ring = (tuples: string) => `<LinearRing><coordinates>${tuples}</coordinates></LinearRing>`;

// Outlines win only when fewer than three points are marked and the outlines have at least three
// vertices. Three pins thus beat a ring, one pin loses to it, and one pin beats a line of two
// vertices. Vertices are numbered through a whole placemark: the outer ring gives 3 after its
// closing tuple is dropped, the inner one keeps all 4 because its ends differ by 0.00001 degrees,
// far more than the tolerance, which makes L-1 to L-7.
test.each([
  [
    'points before polygons',
    `${['A', 'B', 'C'].map((name, i) => `<Placemark><name>${name}</name><Point><coordinates>-5${i},-15,1</coordinates></Point></Placemark>`).join('')}
     <Placemark><name>D</name><Polygon>${ring('-50,-15 -50,-16 -51,-16 -50,-15')}</Polygon></Placemark>`,
    ['A', 'B', 'C'],
  ],
  [
    'a polygon before the pin of its house',
    `<Placemark><name>Sede</name><Point><coordinates>-50,-15,1</coordinates></Point></Placemark>
     <Placemark><name>D</name><Polygon>${ring('-50,-15 -50,-16 -51,-16 -50,-15')}</Polygon></Placemark>`,
    ['D-1', 'D-2', 'D-3'],
  ],
  [
    'the polygon of a parcel that has its label point in it',
    `<Placemark><name>D</name><MultiGeometry><Point><coordinates>-50.5,-15.5</coordinates></Point>
     <Polygon>${ring('-50,-15 -50,-16 -51,-16 -50,-15')}</Polygon></MultiGeometry></Placemark>`,
    ['D-1', 'D-2', 'D-3'],
  ],
  [
    'the walk between two pins',
    `<Placemark><name>Início</name><Point><coordinates>-50,-15,1</coordinates></Point></Placemark>
     <Placemark><name>T</name><gx:Track><when>2026-05-01T10:00:00Z</when><gx:coord>-50 -15 9</gx:coord>
     <gx:coord>-50 -16 9</gx:coord><gx:coord>-51 -16 9</gx:coord><gx:coord>-50 -15 9</gx:coord></gx:Track></Placemark>`,
    ['T-1', 'T-2', 'T-3'],
  ],
  [
    'only the point of mixed geometry',
    `<Placemark><MultiGeometry><LineString><coordinates>-50,-15 -51,-16</coordinates></LineString>
     <Point><coordinates>-50,-15,1</coordinates></Point></MultiGeometry></Placemark>`,
    ['P1'],
  ],
  [
    'the boundary line of a parcel that has its label point in it',
    `<Placemark><name>D</name><MultiGeometry><Point><coordinates>-50.5,-15.5</coordinates></Point>
     <LineString><coordinates>-50,-15 -50,-16 -51,-16 -50,-15</coordinates></LineString></MultiGeometry></Placemark>`,
    ['D-1', 'D-2', 'D-3'],
  ],
  [
    'the inner ring after the outer one',
    `<Placemark><name>L</name><Polygon><outerBoundaryIs>${ring('-50,-15 -50,-16 -51,-16 -50,-15')}</outerBoundaryIs>
     <innerBoundaryIs>${ring('-50.1,-15.5 -50.1,-15.6 -50.2,-15.6 -50.10001,-15.5')}</innerBoundaryIs></Polygon></Placemark>`,
    ['L-1', 'L-2', 'L-3', 'L-4', 'L-5', 'L-6', 'L-7'],
  ],
  [
    'a path that ends where it began as the boundary it is',
    `<Placemark><name>D</name><LineString><coordinates>-50,-15 -50,-16 -51,-16 -50,-15</coordinates></LineString></Placemark>`,
    ['D-1', 'D-2', 'D-3'],
  ],
  [
    'positions with a blank after each comma',
    `<Placemark><name>L</name><Polygon>${ring('-47.1, -15.1, 900 -47.2, -15.1, 900 -47.2, -15.2, 900 -47.1, -15.1, 900')}</Polygon></Placemark>`,
    ['L-1', 'L-2', 'L-3'],
  ],
  [
    'positions with a comma after each',
    `<Placemark><name>L</name><Polygon>${ring('-47.1,-15.1, -47.2,-15.1, -47.2,-15.2, -47.1,-15.1,')}</Polygon></Placemark>`,
    ['L-1', 'L-2', 'L-3'],
  ],
])('takes %s', (_case, content, names) => {
  expect(read(document(content)).points.map((point) => point.name)).toEqual(names);
});

test("gives the vertices of the program's own file their names in the survey back", () => {
  // All the points share one position, since only their names and their order matter here.
  const namesOf = (...names: string[]) => {
    const point = '<Point><coordinates>-50,-15,1</coordinates></Point>';
    const content = names.map((name) => `<Placemark><name>${name}</name>${point}</Placemark>`).join('');
    return read(document(content)).points.map(({ name }) => name);
  };
  // The name in brackets runs to the last bracket, so brackets within it survive. A bare label
  // such as P2 stands for itself.
  expect(namesOf('P1 (M-01)', 'P2', 'P3 (Marco (velho))')).toEqual(['M-01', 'P2', 'Marco (velho)']);
  // P7 in second place breaks the numbering, so the list isn't taken for the program's own and
  // even "P1 (cerca)" stays whole.
  expect(namesOf('P1 (cerca)', 'P7 (rio)')).toEqual(['P1 (cerca)', 'P7 (rio)']);
});

test('says that several outlines became one list, and that the map reads areas one by one', () => {
  // The last tuple repeats the first, so each outline counts three vertices.
  const corners = '-50,-15 -50,-16 -51,-16 -50,-15';
  const area = `<Placemark><Polygon>${ring(corners)}</Polygon></Placemark>`;
  const line = `<Placemark><LineString><coordinates>${corners}</coordinates></LineString></Placemark>`;
  const noticeOf = (content: string) =>
    read(document(content)).warnings.find(({ code }) => code === 'CAD_MULTIPLE_BOUNDARIES')?.message;
  // The advice to use the map depends on there being more than one polygon. Two lines give the
  // same notice with other advice, and a single area gives none.
  expect(noticeOf(area + area)).toContain('toque em "Desenhar no Satélite"');
  expect(noticeOf(line + line)).toContain('2 contornos');
  expect(noticeOf(line + line)).not.toContain('Satélite');
  expect(noticeOf(area)).toBeUndefined();
});

test('says that outlines are left out beside points', () => {
  const point = '<Placemark><name>A</name><Point><coordinates>-50,-15,1</coordinates></Point></Placemark>';
  const outline = `<Placemark><Polygon>${ring('-50,-15 -50,-16 -51,-16 -50,-15')}</Polygon></Placemark>`;
  const codesOf = (content: string) => read(document(content)).warnings.map((warning) => warning.code);
  // One point against three vertices: the outline is read, and the notice is about the point that
  // didn't enter.
  expect(codesOf(point + outline)).toContain('INCOMPLETE_FILE');
  // With the first point these pins stand on all three corners of the outline. The points are
  // read, and nothing is reported because the outline passes through no other place.
  const otherPoints = ['-50,-16', '-51,-16'].map((tuple) => point.replace('-50,-15,1', tuple)).join('');
  expect(codesOf(point + otherPoints + outline)).not.toContain('INCOMPLETE_FILE');
  expect(codesOf(outline)).not.toContain('INCOMPLETE_FILE');
});

test.each([
  ['a bare "&"', document('<Placemark><name>Silva & Filhos</name>POINT</Placemark>')],
  [
    'undeclared prefixes',
    document(
      '<Placemark xsi:type="x"><name>Silva &amp; Filhos</name><gx:drawOrder>1</gx:drawOrder>POINT</Placemark>',
    ),
  ],
])('reads a document with %s', (_case, text) => {
  // The shape is put in by replacing the word in capitals, which matches no tag name.
  const point = '<Point><coordinates>-50,-15,1</coordinates></Point>';
  expect(read(text.replace('POINT', point)).points.map(({ name }) => name)).toEqual(['Silva & Filhos']);
});

test('reads prefixed elements and hands back positions that are no numbers', () => {
  const result = read(
    `<?xml version="1.0"?><kml:kml xmlns:kml="http://earth.google.com/kml/2.0">
     <kml:Placemark><kml:name>A</kml:name><kml:Point><kml:coordinates>-50,-15</kml:coordinates></kml:Point></kml:Placemark>
     <kml:Placemark><kml:name>B</kml:name><kml:Point><kml:coordinates>-50,sul</kml:coordinates></kml:Point></kml:Placemark>
     </kml:kml>`,
  );
  expect(result.points.map((point) => point.name)).toEqual(['A']);
  // The skipped row keeps its text as written, so the user can be shown what was wrong with it.
  // Matching against an array also demands that just one row was skipped.
  expect(result.skipped).toMatchObject([{ name: 'B', lat: 'sul' }]);
});

// Without its closing tag the first text isn't well formed and fails in the parser. The second
// parses but has no placemarks, so it fails later, when no rows are found.
test.each([
  [document('<Placemark>').replace('</Document>', ''), 'O arquivo KML está corrompido ou mal formado.'],
  [document('<Folder/>'), 'Nenhum ponto (Placemark) foi encontrado no arquivo KML.'],
])('refuses a document without placemarks', (text, message) => {
  expect(() => read(text)).toThrow(message);
});
