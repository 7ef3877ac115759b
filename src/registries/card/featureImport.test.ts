/*
 * Checks the way from a file or a survey to a new project. parseVectorLayerFile and
 * buildSurveyFeature make features, and buildImportFromFeature turns a feature into survey data;
 * outlineOfFeature with buildParsedDataFromLatLon is the other route, by way of a drawing. Most
 * cases share one small triangle, so three points, zone 23S and about 66 ha recur in what they
 * expect.
 */
import { expect, it } from 'vitest';
import { listOuterRings } from '../../core/earth/featureGeometry';
import type { LonLatRing, PublicFeature } from '../../core/earth/publicFeature';
import type { SurveyPoint } from '../../core/records';
import { buildParsedDataFromLatLon } from '../../core/survey/surveyFromRing';
import { vertexSourceOf } from '../../core/survey/vertexSources';
import { latLonToUtm } from '../../core/systems/utmCoordinates';
import { beginProject } from '../../project/openProject';
import { parseVectorLayerFile } from '../imported/importedLayers';
import { buildSurveyFeature } from '../imported/surveyFeature';
import { buildImportFromFeature, prefillPropertyInfo } from './featureImport';
import { outlineOfFeature } from './featureOutline';

/**
 * A closed ring: four positions, the last repeating the first, make three vertices. It lies
 * between 48 and 42 degrees west and south of the equator, hence zone 23S.
 */
const triangle: LonLatRing = [
  [-47.001, -13],
  [-46.99, -13],
  [-46.99, -12.99],
  [-47.001, -13],
];
/**
 * A feature that can become a project. The changes are spread last and one level deep, so given
 * properties replace the whole object.
 */
const feature = (changes: Partial<PublicFeature> = {}): PublicFeature => ({
  id: 'x',
  sourceId: 'car-area-imovel',
  sourceLabel: 'CAR',
  confidenceLevel: 'declaratory',
  geometry: { type: 'Polygon', coordinates: [triangle] },
  properties: {},
  sanitizedProperties: {},
  isUsableAsProject: true,
  warning: '',
  ...changes,
});

// Names count when a known key, in any case, holds one non-empty name for each vertex after
// trimming. One blank among three discards the whole list, and 'marco' is no known key. Without
// names a SIGEF source is numbered V-001, the CAR source P1.
it.each([
  ['P1', {}],
  ['V-001', { sourceId: 'sigef-parcela' }],
  ['M-1', { properties: { Marcos: [' M-1 ', 'M-2', 'M-3'] } }],
  ['P1', { properties: { marcos: ['M-1', '', 'M-3'] } }],
  ['P1', { properties: { marco: ['M-1', 'M-2', 'M-3'] } }],
])('begins the vertices with %s for %j', (name, changes) => {
  // The closing position is dropped, so four positions give three points. Names other than the
  // plain P1 series have to be preserved in documents.
  const survey = buildImportFromFeature(feature(changes));
  expect([survey.points.length, survey.points[0]!.name, survey.preserveVertexNames]).toEqual([
    3,
    name,
    name !== 'P1',
  ]);
});

it('takes the outer ring in the zone of its first vertex, and what the registry tells', () => {
  // Each value meets a rule: the name is trimmed, 'go' becomes 'GO', and a municipality of digits
  // alone is a code and is left out.
  const sanitizedProperties = {
    nome_imovel: ' Boa Vista ',
    num_certif: '77',
    uf: 'go',
    municipio: '5220454',
    cod_imovel: 'GO-1',
  };
  const survey = buildImportFromFeature(feature({ sanitizedProperties, areaHa: 1234.56789 }));
  // The third corner of the triangle. latLonToUtm takes the latitude first, whereas a position in
  // a ring begins with the longitude.
  const { e, n } = latLonToUtm(-12.99, -46.99, '23S');
  expect(survey.points[2]).toMatchObject({ id: 'pub_x_2', e, n, solution: 'Autônomo' });
  expect(survey.info).toEqual({
    name: 'Boa Vista',
    coordinateSystem: 'SIRGAS 2000 / UTM zone 23S',
    distanceUnit: 'm',
  });
  // The area is rounded to four decimals and written the Brazilian way. There is no matricula
  // although num_certif is given, because that is read from registro_m.
  expect(survey.prefilledInfo).toEqual({ nomeImovel: 'Boa Vista', uf: 'GO', areaDeclared: '1.234,5679 ha' });
  expect(survey.fundiarioMeta).toMatchObject({
    origin: 'CAR_STATIC_VECTOR',
    codImovel: 'GO-1',
    numCertif: '77',
  });
  // 'Goiás' is no code of two letters, so uf stays out, while a municipality with letters in it is
  // kept.
  expect(prefillPropertyInfo({ estado: 'Goiás', municipio: 'Flores' }, 'x', 10)).toEqual({
    nomeImovel: 'x',
    municipio: 'Flores',
    areaDeclared: '10 ha',
  });
});

it('takes what a shapefile tells in capitals', () => {
  // Attribute names are put in lower case before they are looked up, so REGISTRO_M is found as
  // registro_m and becomes the matricula.
  const properties = {
    NOME_AREA: 'Boa Vista',
    REGISTRO_M: '12.345',
    MUNICIPIO: 'Acará',
    UF: 'PA',
    AREA_HA: 12.5,
  };
  const file = { type: 'Feature', geometry: { type: 'Polygon', coordinates: [triangle] }, properties };
  const [imported] = parseVectorLayerFile(JSON.stringify(file), 'area.geojson').features;
  expect(buildImportFromFeature(imported!).prefilledInfo).toEqual({
    nomeImovel: 'Boa Vista',
    matricula: '12.345',
    municipio: 'Acará',
    uf: 'PA',
    areaDeclared: '12,5 ha',
  });
});

it('makes no project of attributes alone, or of a line', () => {
  // Two positions are an outer ring, but fewer than three vertices, so this reaches the second
  // error of requireOutline. Empty coordinates stop at the first.
  const line = { type: 'Polygon' as const, coordinates: [triangle.slice(1, 3)] };
  expect(() => buildImportFromFeature(feature({ geometry: { type: 'Polygon', coordinates: [] } }))).toThrow(
    'não possui geometria',
  );
  expect(() => buildImportFromFeature(feature({ geometry: line }))).toThrow('menos de 3 vértices');
});

/**
 * One feature with the given geometry, as text. Members in more are added at the top level, or
 * replace those of the same name.
 */
const collection = (geometry: object, more = {}) =>
  JSON.stringify({
    type: 'FeatureCollection',
    features: [{ type: 'Feature', geometry, properties: { cpf: '1', area_ha: 12.5 } }],
    ...more,
  });
const polygon = { type: 'Polygon', coordinates: [triangle] };
/**
 * Web Mercator metres without a crs member: x of -5565974 is about 50 degrees west, y of -1689200
 * about 15 degrees south. The ring is left open.
 */
const inMetres = {
  type: 'Polygon',
  coordinates: [
    [
      [-5565974, -1689200],
      [-5565000, -1689200],
      [-5565000, -1688000],
    ],
  ],
};

// The script carries an escaped quote and a brace inside a string, and more braces after the
// collection, so counting braces alone would find the wrong end. Cutting four characters takes
// away just the closing brackets. A part with two positions is dropped while its sound sibling
// still makes a feature, but one bad position discards its whole area.
it.each([
  ['plain JSON', collection(polygon), 1],
  ['JSON of Windows', `\uFEFF${collection(polygon)}`, 1],
  ['a script', `var camada = ${collection(polygon, { note: 'a \\"} b' })}; function f() { return {} }`, 1],
  ['a script that ends too early', `var camada = ${collection(polygon).slice(0, -4)}`, 0],
  ['lines', collection({ type: 'LineString', coordinates: triangle }), 0],
  [
    'one good part of two',
    collection({ type: 'MultiPolygon', coordinates: [[triangle], [triangle.slice(2)]] }),
    1,
  ],
  [
    'a missing latitude',
    collection({ type: 'Polygon', coordinates: [[triangle[0], [-46.99], triangle[2], triangle[3]]] }),
    0,
  ],
  [
    'coordinates that are no numbers',
    collection({
      type: 'Polygon',
      coordinates: [
        [
          ['a', 1],
          [2, 3],
          [4, 5],
        ],
      ],
    }),
    0,
  ],
])('reads the polygons of %s', (_, text, count) => {
  // The label comes from the file name: the extension goes, and underscore and hyphen become
  // spaces.
  const { features } = parseVectorLayerFile(text, 'area_fazenda-norte.geojson');
  expect(features.length).toBe(count);
  if (count)
    expect(features[0]).toMatchObject({
      sourceLabel: 'area fazenda norte',
      areaHa: 12.5,
      properties: { area_ha: 12.5 },
    });
});

// A damaged hole costs the whole area, as the fourth corner of the sum would otherwise be counted
// in. The ring with two corners has three positions, but the last repeats the first.
it.each<[string, unknown]>([
  ['without its outline', [null]],
  ['with a corner missing', [[triangle[0], null, ...triangle.slice(2)]]],
  ['with a damaged hole', [triangle, null]],
  ['with two corners', [[triangle[0], triangle[1], triangle[0]]]],
  ['one bracket short', triangle],
  ['of text', 'x'],
])('leaves out an area %s and counts it, beside the others of its file', (_, coordinates) => {
  const areas = [polygon, { type: 'Polygon', coordinates }];
  const features = areas.map((geometry) => ({ type: 'Feature', geometry }));
  const inOne = { type: 'MultiPolygon', coordinates: areas.map((area) => area.coordinates) };
  // The same pair is read twice, as two features and as two parts of one MultiPolygon. The damaged
  // area has to count as one unread in both.
  for (const text of [JSON.stringify({ type: 'FeatureCollection', features }), collection(inOne)]) {
    const { features: read, leftOut } = parseVectorLayerFile(text, 'a.json');
    expect(read.map(({ geometry }) => listOuterRings(geometry))).toEqual([[triangle]]);
    expect(leftOut).toEqual({ points: 0, lines: 0, unread: 1 });
  }
});

// Different spellings of a code have to lead to the same system. The SAD69 metres of 29192 differ
// from the SIRGAS 2000 metres of 31982 by about 49 m east and 43 m north yet give the same
// degrees, so the datum is shifted too. Undefined means that no polygon is read, rather than one
// in a wrong place.
it.each([
  ['urn:ogc:def:crs:EPSG::31982', [822325.053, 8339269.218], [-48.003, -15.002]],
  ['EPSG:29192', [822374.376, 8339311.917], [-48.003, -15.002]],
  ['http://www.opengis.net/def/crs/EPSG/0/31982', [822325.053, 8339269.218], [-48.003, -15.002]],
  ['urn:ogc:def:crs:EPSG:8.9:31982', [822325.053, 8339269.218], [-48.003, -15.002]],
  ['', [822325.053, 8339269.218], undefined],
  ['urn:ogc:def:crs:EPSG::4618', [-48, -15], undefined],
  ['urn:ogc:def:crs:EPSG:8.9:4618', [-48, -15], undefined],
  ['urn:ogc:def:crs:EPSG::3857', [-5343669.517, -1689430.634], [-48.003, -15.002]],
  ['urn:ogc:def:crs:EPSG::5880', [5644000.5, 8335000.25], undefined],
  ['urn:ogc:def:crs:EPSG::102033', [-644000.5, 1835000.25], undefined],
])('places a polygon in %s', (name, [x, y], place) => {
  const ring = [
    [x, y],
    [x! + 1, y],
    [x, y! + 1],
  ];
  const text = JSON.stringify({ type: 'Polygon', coordinates: [ring], crs: { properties: { name } } });
  const [feature] = parseVectorLayerFile(text, 'a.json').features;
  const rings = feature?.geometry.coordinates as LonLatRing[] | undefined;
  // Six digits allow half a millionth of a degree, some 5 cm on the ground. When nothing was read,
  // both sides are undefined.
  expect(rings?.[0]?.[0]).toEqual(place?.map((degrees) => expect.closeTo(degrees, 6)));
});

// The area attribute is in square metres here: 661234.5 / 10000 = 66.12345 ha. In the last case it
// is text with a decimal comma and still goes before the coarser area_ha.
it.each([
  [{ area_ha: 66.2 }, 66.2],
  [{ area: 661_234.5 }, 66.12345],
  [{ area: '661234,5', area_ha: 66.12 }, 66.12345],
])('reads the hectares of a file that says %j of 66 ha', (properties, areaHa) => {
  const text = JSON.stringify({ type: 'Feature', geometry: polygon, properties });
  expect(parseVectorLayerFile(text, 'a.json').features[0]!.areaHa).toBeCloseTo(areaHa, 6);
});

it('takes coordinates beyond degrees for the metres of web maps', () => {
  const { features } = parseVectorLayerFile(collection(inMetres, { name: 'Talhões' }), 'a.js');
  const { geometry } = features[0]!;
  const [lon, lat] = (geometry.coordinates as LonLatRing[])[0]![0]!;
  expect([lon, lat]).toEqual([expect.closeTo(-50, 4), expect.closeTo(-15, 4)]);
});

it('shows the boundary of a survey, whose vertex names come back with a project', () => {
  // The slice drops the closing position, since a survey lists each corner once.
  const points = triangle.slice(0, 3).map(([lon, lat], index) => ({
    ...latLonToUtm(lat, lon, '23S'),
    id: String(index),
    name: `M-${index}`,
    h: 0,
    solution: '',
    pdop: 0,
    hrms: 0,
    vrms: 0,
  }));
  const shown = buildSurveyFeature({ points }, 'SIRGAS 2000 / UTM zone 23S', 'levantamento.final.csv')!;
  // Just the last extension is cut off, so a dot inside the name stays.
  expect(shown.sourceLabel).toBe('levantamento.final');
  expect(buildImportFromFeature(shown).points.map(({ name }) => name)).toEqual(['M-0', 'M-1', 'M-2']);
});

const utm23 = 'SIRGAS 2000 / UTM zone 23S';
it.each([
  ['in its zone', [500_000, 7_500_000], utm23, true],
  ['in degrees', [-47.05, -13.05], 'Geográfica', true],
  ['with a corner that is no number', [Number.NaN, 7_500_000], utm23, false],
  ['on a grid of its own', [1000, 5000], utm23, false],
  ['on the grid of a town', [150_100, 250_100], utm23, false],
  ['on a grid that begins at one of its corners', [0, 0], utm23, false],
])('a survey %s', (_, [e, n], system, isShown) => {
  // The steps give offsets of 0, 0.03 and 0.06 to the east but 0, 0.03 and 0 to the north. The
  // remainder brings the last corner back down, so the three form a triangle and not a line.
  const corners = [0, 30, 60].map((step) => ({ e: e! + step / 1000, n: n! + (step % 60) / 1000 }));
  const points = corners.map((corner) => ({ ...corner, name: 'M' }) as SurveyPoint);
  expect(buildSurveyFeature({ points }, system, '') !== undefined).toBe(isShown);
});

it.each([
  ['used as it is', (shown: PublicFeature) => buildImportFromFeature(shown)],
  ['drawn on', (shown: PublicFeature) => buildParsedDataFromLatLon(outlineOfFeature(shown))],
])('keeps heights and measurements of a survey whose boundary is %s', (_, toProject) => {
  const fixed = { solution: 'Fixo', pdop: 1.4, hrms: 0.012, vrms: 0.018, date: '2026-12-10', time: '09:00' };
  // The height 0 of the second corner is a value that has to survive. The third has no solution,
  // so the map below clears its vrms and marks it as typed.
  const corners = [
    { ...fixed, id: 'a', name: 'M-1', e: 300_000.125, n: 8_250_000.5, h: 720.512 },
    { ...fixed, id: 'b', name: 'M-2', e: 300_400.25, n: 8_250_010.75, h: 0 },
    { ...fixed, id: 'c', name: 'M-3', e: 300_390, n: 8_250_300.375, h: 718, solution: '', pdop: 0, hrms: 0 },
  ].map((point) => (point.solution ? point : { ...point, vrms: 0, source: 'typed' as const }));
  const shown = buildSurveyFeature({ points: corners }, 'SIRGAS 2000 / UTM zone 23S', 'a.csv')!;
  // The trip through JSON shows that the feature holds all it needs as plain data, with nothing
  // that is lost when it is stored as text.
  const { points } = beginProject(toProject(JSON.parse(JSON.stringify(shown))), 'public').parsedData!;
  // Compared exactly, to the last decimal of each coordinate. Ids and sources are set aside; the
  // sources are judged through vertexSourceOf below.
  expect(points.map(({ id: _id, source: _source, ...point }) => point)).toEqual(
    corners.map(({ id: _id, source: _source, ...point }: SurveyPoint) => point),
  );
  expect(points.map(vertexSourceOf)).toEqual(['measured', 'measured', 'typed']);
});

it('keeps the heights that a layer file tells of the part that becomes a project', () => {
  // The fourth height repeats the first, because the fourth position closes the ring.
  const high = triangle.map(([lon, lat], index) => [lon, lat, [720.512, 0, 718.25, 720.512][index]]);
  const small = [
    [-47.1, -13, 5],
    [-47.0999, -13, 5],
    [-47.0999, -12.9999, 5],
  ];
  // The first part has a single corner and can't be read, and the second is far smaller than the
  // triangle. Heights matched to the wrong part would come out as 5.
  const text = collection({ type: 'MultiPolygon', coordinates: [[small.slice(2)], [small], [high]] });
  const [shown] = parseVectorLayerFile(text, 'a.geojson').features;
  // The heights of the outline have to win over the 1, 2, 3 passed beside it.
  const drawn = buildParsedDataFromLatLon(outlineOfFeature(shown!), [1, 2, 3]);
  expect(buildImportFromFeature(shown!).points.map(({ h }) => h)).toEqual([720.512, 0, 718.25]);
  expect(drawn.points.map(({ h }) => h)).toEqual([720.512, 0, 718.25]);
});
