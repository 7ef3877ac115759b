/*
 * Feeds small GeoJSON and KML texts to importTemporalVectors and checks the polygons, the issues
 * and the list of assumed values. The helpers build a valid file around the one detail that a test
 * is about. The default year 2020 and class "outra" therefore show up in a result where the file
 * itself says nothing usable.
 */
import { expect, test } from 'vitest';
import type { LonLatRing } from '../../../core/earth/publicFeature';
import { squareRing } from '../survey.testkit';
import { importTemporalVectors } from './temporalVectorImport';

const ring = squareRing(-48, -2, 0.001);
const geometry = (coordinates: LonLatRing[] = [ring]) => ({ type: 'Polygon', coordinates });
/**
 * The feature is spread last, so a test can replace the valid square by giving a geometry.
 */
const collection = (features: object[], crs?: string) =>
  JSON.stringify({
    type: 'FeatureCollection',
    features: features.map((feature) => ({ type: 'Feature', geometry: geometry(), ...feature })),
    ...(crs && { crs: { type: 'name', properties: { name: crs } } }),
  });
const read = (text: string, name = 'corte.geojson') =>
  importTemporalVectors(text, name, { year: 2020, classe: 'outra' });

// The rows settle which source wins. A year attribute goes before a date (2018 over 2017-07-20)
// and before a name (2018 over "Lote 1998"), but an unusable one gives way: 1970 yields to the
// 2011 in the name. A fraction is cut off, so 2019.7 is 2019.
test.each<[Record<string, unknown>, number, string]>([
  [{ ano: 2019.7, classe: 'Desmatamento' }, 2019, 'corte_raso'],
  [{ ANO_DO_DESMATAMENTO: '2018', tipo: 'Exploração  seletiva' }, 2018, 'exploracao_seletiva'],
  [{ ANO_DESMATAMENTO: 2017 }, 2017, 'outra'],
  [{ ano: 1970, nome: 'Degradação 2011' }, 2011, 'degradacao'],
  [{ name: 'PRODES_2019' }, 2020, 'outra'],
  [{ year: 2013, main_class: 'desmatamento', class_name: 'd2013' }, 2013, 'corte_raso'],
  [{ name: 'corte raso 1950', classe: 'Outra' }, 2020, 'outra'],
  [{ ano: '', Year: '2001' }, 2001, 'outra'],
  [{ tipo: 'Polígono', classe: 'corte raso', ano: 0, year: 2014 }, 2014, 'corte_raso'],
  [{ CODEALERTA: 771234, DTIMGANT: '2019-05-02', DTIMGDEP: '2017-07-20' }, 2017, 'outra'],
  [{ ANODETEC: 2018, DTIMGDEP: '2017-07-20', nome: 'Lote 1998' }, 2018, 'outra'],
  // The first picture that shows it can be one of the next year.
  [{ nome: 'Corte raso 2017', 'Data da imagem': '2018-08-05' }, 2017, 'corte_raso'],
  [{ nome: 'Talhão 4', Data: '20/07/2018' }, 2018, 'outra'],
])('reads year and class of %j', (properties, year, classe) => {
  // An array in toMatchObject must also match in length, so this asserts that exactly one polygon
  // was read.
  expect(read(collection([{ properties }])).vectors).toMatchObject([{ year, classe, source: 'importado' }]);
});

// Undefined stands for a text that isn't recognised. The plural "desmatamentos" is one: a known
// word inside a longer one isn't enough.
test.each([
  ['corte_raso', 'corte_raso'],
  ['exploracao_seletiva', 'exploracao_seletiva'],
  ['Corte-raso', 'corte_raso'],
  ['DESMATAMENTO_VEG', 'corte_raso'],
  ['R2019', 'corte_raso'],
  ['DEGRADACAO', 'degradacao'],
  ['Pastagem', undefined],
  ['desmatamentos', undefined],
])('knows the class %s, however its words are parted', (text, classe) => {
  const { vectors, assumed } = read(collection([{ properties: { classe: text } }]));
  expect(vectors).toMatchObject([{ classe: classe ?? 'outra' }]);
  // A class from the file must not be listed as assumed, even where it equals none of the
  // defaults; an unrecognised one is listed once.
  expect(assumed?.classe ?? []).toHaveLength(classe ? 0 : 1);
});

// The corners are valid degrees in all rows, so the name of the coordinate system alone decides. A
// refused one costs five skipped features but gives a single issue with the count 5.
test.each([
  ['urn:ogc:def:crs:OGC:1.3:CRS84', 5],
  ['urn:ogc:def:crs:EPSG::4674', 5],
  ['EPSG:4326', 5],
  ['urn:ogc:def:crs:EPSG::31982', 0],
])('takes %s for %s polygons', (crs, count) => {
  const result = read(collection([{}, {}, {}, {}, {}], crs));
  expect(result.vectors).toHaveLength(count);
  expect(result.skipped).toBe(5 - count);
  expect(result.issues).toMatchObject(count ? [] : [{ code: 'projected-coordinates', count: 5 }]);
});

test('says why parts of a file are left out, in the order met', () => {
  // Four positions but only two different corners: a ring needs at least three.
  const flat: LonLatRing = [ring[0]!, ring[1]!, ring[0]!, ring[1]!];
  const result = read(
    collection([
      { geometry: geometry([flat]) },
      { geometry: geometry([squareRing(500_000, 9_700_000, 100)]) },
      { geometry: { type: 'Point', coordinates: [1, 2] } },
      { geometry: geometry([squareRing(-48, -2, 0.000005)]) },
      { geometry: { type: 'MultiPolygon', coordinates: [[ring], [ring.slice(0, 4)]] } },
    ]),
  );
  // The flat ring and the tiny square, about half a metre wide, share the first code. The square
  // at 500,000 is beyond 180 degrees and counts as projected, and the point is no polygon.
  expect(result.issues.map(({ code, count }) => [code, count])).toEqual([
    ['invalid-coordinates', 2],
    ['projected-coordinates', 1],
    ['unsupported-geometry', 1],
  ]);
  expect(result.skipped).toBe(4);
  // Both parts of the MultiPolygon are kept. The second comes with four corners and no closing
  // one, so the first is repeated at its end, which makes five.
  expect(result.vectors.map(({ rings }) => rings[0]!.length)).toEqual([5, 5]);
});

/**
 * The third number is a height, which must not end up in the rings.
 */
const coordinates = (positions: LonLatRing) => positions.map(([x, y]) => `${x},${y},12`).join('\n ');
/**
 * The first placemark has no name or data, so its folder dates it 2014; its second polygon has an
 * empty boundary. The placemark "Outro" has its own year and class, which go before those of the
 * same folder.
 */
const kml = `<?xml version="1.0"?><k:kml xmlns:k="http://www.opengis.net/kml/2.2"><k:Folder>
  <k:name>Exploração seletiva 2014</k:name>
  <k:Placemark><k:MultiGeometry>
    <k:Polygon><k:outerBoundaryIs><k:LinearRing><k:coordinates>${coordinates(ring)}</k:coordinates></k:LinearRing>
    </k:outerBoundaryIs><k:innerBoundaryIs><k:LinearRing><k:coordinates>
    ${coordinates(squareRing(-47.9995, -1.9995, 0.0002))}</k:coordinates></k:LinearRing></k:innerBoundaryIs></k:Polygon>
    <k:Polygon><k:outerBoundaryIs/></k:Polygon>
  </k:MultiGeometry></k:Placemark>
  <k:Placemark><k:name>Ponto</k:name><k:Point/></k:Placemark>
  <k:Placemark><k:name>Outro</k:name><k:ExtendedData><k:Data name="Ano"><k:value>2016</k:value></k:Data>
    <k:SchemaData><k:SimpleData name="classe">corte raso</k:SimpleData></k:SchemaData></k:ExtendedData>
    <k:Polygon><k:outerBoundaryIs><k:LinearRing><k:coordinates>${coordinates(ring)}</k:coordinates></k:LinearRing>
    </k:outerBoundaryIs></k:Polygon></k:Placemark>
</k:Folder></k:kml>`;

test('reads a KML whose folders say what lies in them, whatever the file is called', () => {
  // The name suggests JSON, but the prefixed kml tag near the start of the text makes it a KML.
  const result = read(kml, 'corte.json');
  expect(result.vectors).toMatchObject([
    { year: 2014, classe: 'exploracao_seletiva', label: 'Exploração seletiva 2014' },
    { year: 2016, classe: 'corte_raso', label: 'Outro' },
  ]);
  expect(result.vectors[0]!.rings).toHaveLength(2);
  expect(result.issues.map(({ code }) => code)).toEqual(['invalid-coordinates', 'unsupported-geometry']);
});

// The search goes outwards: neither "Polígono sem título" nor the folder "Norte" tells a year or
// class, so "Corte raso 2017" does. "Degradação 2018" needs no folder. "Série 2008 a 2016" names
// two years, which settles none, so 2020 is assumed.
test('what a polygon leaves open its folders tell, and what they leave open is named', () => {
  const polygon = `<Polygon><outerBoundaryIs><LinearRing><coordinates>${coordinates(ring)}</coordinates></LinearRing>
    </outerBoundaryIs></Polygon>`;
  const within = (folder: string, own = 'Polígono sem título') =>
    `<Folder><name>${folder}</name><Folder><name>Norte</name><Placemark><name>${own}</name>${polygon}</Placemark>
    </Folder></Folder>`;
  const { vectors, assumed } = read(
    `<kml><Document><name>Perícia 2011.kml</name>${within('Corte raso 2017')}${within('Corte raso 2017', 'Degradação 2018')}
    ${within('Série 2008 a 2016')}</Document></kml>`,
    'pericia.kml',
  );
  expect(vectors.map(({ year, classe, label }) => [year, classe, label])).toEqual([
    [2017, 'corte_raso', 'Polígono sem título'],
    [2018, 'degradacao', 'Degradação 2018'],
    [2020, 'outra', 'Polígono sem título'],
  ]);
  // Just the third polygon is listed: values found in a folder count as the file's own.
  expect(assumed).toEqual({ year: [vectors[2]!.id], classe: [vectors[2]!.id] });
});

const placemark = (name: string, outer: string, holes = '') =>
  `<kml xmlns="http://www.opengis.net/kml/2.2"><Placemark><name>${name}</name><Polygon><outerBoundaryIs><LinearRing>
  <coordinates>${outer}</coordinates></LinearRing></outerBoundaryIs>${holes}</Polygon></Placemark></kml>`;
/**
 * The two holes used below span -47.9998 to -47.9996 and -47.9994 to -47.9992, so they lie apart
 * and inside the outer square.
 */
const hole = (west: number) =>
  `<LinearRing><coordinates>${coordinates(squareRing(west, -1.9995, 0.0002))}</coordinates></LinearRing>`;

test.each([
  ['a bare "&" in a name', placemark('Silva & Filhos 2019', coordinates(ring)), 1],
  ['a prefix that nobody declared', placemark('<gx:x>2019</gx:x>', coordinates(ring)), 1],
  ['a blank after each comma', placemark('2019', coordinates(ring).replaceAll(',', ', ')), 1],
  [
    'two holes in one boundary',
    placemark(
      '2019',
      coordinates(ring),
      `<innerBoundaryIs>${hole(-47.9998)}${hole(-47.9994)}</innerBoundaryIs>`,
    ),
    3,
  ],
])('reads %s as other map programs do', (_, text, ringCount) => {
  const { vectors, issues } = read(text, 'area.kml');
  expect(issues).toEqual([]);
  expect(vectors).toMatchObject([{ year: 2019 }]);
  // The outer ring counts too, so two holes make three rings.
  expect(vectors[0]!.rings).toHaveLength(ringCount);
});

test.each([
  ['corte.KMZ', 'PK', 'kmz-not-supported'],
  ['corte.kml', 'nada', 'invalid-format'],
  ['lista.json', '[1]', 'invalid-format'],
])('refuses %s', (name, text, code) => {
  // Nothing counts as skipped, because the file is refused as a whole. "[1]" is valid JSON but no
  // GeoJSON object.
  expect(read(text, name)).toMatchObject({ vectors: [], skipped: 0, issues: [{ code }] });
  // An empty collection is a valid file: it gives no polygons, but no issue either.
  expect(read(collection([]))).toEqual({ vectors: [], skipped: 0, issues: [] });
  // A GeoJSON called .kml is tried as KML first and then read as what it is.
  expect(read(collection([{}]), 'corte.kml').vectors).toHaveLength(1);
});
