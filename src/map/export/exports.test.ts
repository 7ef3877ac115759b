/*
 * Checks the contents of the KML, DXF and Shapefile files written for drawn areas and for features
 * chosen on the map. The tests call the builders directly and search the resulting text or bytes,
 * so nothing is delivered to a device. Drawn areas start from one small square and features from
 * makeFeature, with each test changing just what it is about.
 */
import { expect, test } from 'vitest';
import type { PublicFeature } from '../../core/earth/publicFeature';
import { closeRing } from '../../core/geometry/ring';
import { computeRingPerimeterEn } from '../../core/geometry/ringGeometry';
import type { VertexSource } from '../../core/records';
import { buildParsedDataFromLatLon } from '../../core/survey/surveyFromRing';
import { utmToLatLon } from '../../core/systems/utmCoordinates';
import { buildAreaDxf, buildAreaExport, buildAreaKml, buildAreaShapefileFiles } from './areaExport';
import {
  buildFeatureDxf,
  buildFeatureKml,
  buildFeatureShapefileFiles,
  exportFileName,
} from './featureExport';
import { hasExportablePolygon } from './featureExportModel';

const square = [
  { lat: -2.47, lon: -48.49 },
  { lat: -2.47, lon: -48.48 },
  { lat: -2.48, lon: -48.48 },
  { lat: -2.48, lon: -48.49 },
];
/**
 * Splitting gives one piece more than there are matches: "a-b-a" split at "a" gives three pieces,
 * hence 2.
 */
const count = (text: string, part: string) => text.split(part).length - 1;

test('a drawn area is written the same way round however it was drawn, and closed once', () => {
  const [first, ...rest] = square;
  // The same square in three forms: as it is, from the same corner the other way round, and with
  // the first corner repeated at the end. Reversing in place does not touch the square, because
  // rest is an array of its own.
  const shapes = [square, [first!, ...rest.reverse()], [...square, first!]].map(
    (vertices) => buildAreaShapefileFiles(buildAreaExport(vertices))[0]!.content,
  );
  expect(shapes[1]).toEqual(shapes[0]);
  expect(shapes[2]).toEqual(shapes[0]);

  const closed = buildAreaExport([...square, first!]);
  // The repeated corner must not become a fifth point in the DXF, whereas the KML ring has to name
  // its first position twice, at the start and at the end.
  expect(count(buildAreaDxf(closed), '\nPOINT\n')).toBe(4);
  expect(count(buildAreaKml(closed), '-48.49000000,-2.47000000,0')).toBe(2);
  expect(() => buildAreaExport(square.slice(0, 2))).toThrow(
    'São necessários pelo menos 3 vértices para exportar a área.',
  );
});

test.each<[origin: string, sources: (VertexSource | undefined)[]]>([
  ['Desenho manual por satélite', [undefined]],
  ['Percurso com GPS de celular', ['walked']],
  ['Misto: levantamento, satélite', ['measured', 'measured', undefined]],
])('files say what an outline is: %s', (origin, sources) => {
  // The sources are dealt out in turn: three sources on four corners give measured, measured,
  // none, measured.
  const vertices = square.map((vertex, index) => ({ ...vertex, source: sources[index % sources.length] }));
  const model = buildAreaExport(vertices);
  expect(buildAreaKml(model)).toContain(`Origem: ${origin} ·`);
  const isDrawn = sources.every((source) => source === undefined);
  // The satellite estimate is claimed only when no vertex has a source; one measured or walked
  // vertex is enough to drop it.
  expect(buildAreaDxf(model).includes('Estimativa por satelite')).toBe(isDrawn);
  expect(buildParsedDataFromLatLon(vertices).info.name).toBe(isDrawn ? 'Desenho Satélite' : origin);
});

test('the perimeter of a drawn area is that of the survey made from it', () => {
  const { points } = buildParsedDataFromLatLon(square);
  const { perimeterM } = buildAreaExport(square);
  // Two digits allow a difference of less than 0.005 m between the two perimeters.
  expect(perimeterM).toBeCloseTo(computeRingPerimeterEn(points), 2);
  // Along a sphere it would be 7 m longer.
  expect(perimeterM).toBeCloseTo(4438.4, 1);
});

test('a crossed outline is written without an area', () => {
  const [first, second, third, fourth] = square;
  // With the second and third corners swapped, two of the sides become the square's diagonals and
  // cross in its middle.
  const model = buildAreaExport([first!, third!, second!, fourth!]);
  expect(buildAreaKml(model)).toContain('Área: inválida, os lados se cruzam ·');
  expect(buildAreaDxf(model)).toContain('| Area: invalida, os lados se cruzam |');
  const table = buildAreaShapefileFiles(model)[2]!.content as Uint8Array;
  // The field must be blank rather than zero: a zero filled up with blanks on its left would read
  // " 0.00".
  expect(String.fromCharCode(...table)).not.toContain(' 0.00');
});

test('an area or outline from a survey in the zone beside its land keeps its coordinates', () => {
  // These eastings lie about 333 km west of the central meridian of zone 23, which near 15.8°
  // south is just past the zone's edge at 48° west. The longitude alone would give zone 22, so the
  // vertices and the feature have to name their zone.
  const places = [
    [167_000.125, 8_250_000.5],
    [167_400.25, 8_250_010.75],
    [167_390.001, 8_250_300.375],
  ] as const;
  const ring = places.map(([e, n]) => ({ ...utmToLatLon(e, n, '23S'), zone: '23S' }));
  const area = buildAreaExport(ring);
  expect(buildAreaKml(area)).toContain('UTM zone 23S');
  const outline = closeRing(ring.map(({ lat, lon }) => [lon, lat] as const));
  const feature = makeFeature({ geometry: { type: 'Polygon', coordinates: [outline] }, zone: '23S' });
  for (const dxf of [buildAreaDxf(area), buildFeatureDxf(feature)]) {
    // In DXF, group code 10 comes before the easting and 20 before the northing. Three decimals
    // ask that the way through latitude and longitude and back keeps the millimetre.
    for (const [e, n] of places) expect(dxf).toContain(`\n10\n${e.toFixed(3)}\n20\n${n.toFixed(3)}\n`);
  }
});

test('what a user typed stays text in every format', () => {
  // The name carries markup characters and a control character, and the system has line breaks
  // that would end a DXF file early if they were written as they are.
  const model = buildAreaExport(square, { name: ' Gleba <A> & "B"\u0007 ', coordSystem: 'SIRGAS\n0\nEOF' });
  expect(buildAreaKml(model)).toContain('<name>Gleba &lt;A&gt; &amp; &quot;B&quot;</name>');
  // The added line break lets the file's own last EOF match, so the single hit is the real end and
  // none comes from the typed text.
  expect(count(`${buildAreaDxf(model)}\n`, '\n0\nEOF\n')).toBe(1);
  expect(buildAreaExport(square, { name: '  ' }).name).toBe('Área desenhada');
});

/**
 * Four corners counterclockwise from the south-west, left open: the first one is not repeated.
 */
const ring = (west: number, south: number, size: number): [number, number][] => [
  [west, south],
  [west + size, south],
  [west + size, south + size],
  [west, south + size],
];

/**
 * Two polygons, the first with a hole. The attributes try the filter: two keys that are the same
 * in lower case, of which the later one wins, one that is not on the list, and a blank one.
 */
function makeFeature(more: Partial<PublicFeature> = {}): PublicFeature {
  return {
    id: 'car_1',
    sourceId: 'car-area-imovel',
    sourceLabel: 'CAR',
    confidenceLevel: 'declaratory',
    geometry: {
      type: 'MultiPolygon',
      coordinates: [[ring(-48.5, -2.5, 0.01), ring(-48.497, -2.497, 0.002)], [ring(-48.48, -2.5, 0.004)]],
    },
    properties: {
      COD_IMOVEL: 'PA-1',
      cod_imovel: 'PA-1500107-A1B2',
      nome_area: 'Sítio Açaí',
      cpf: '1',
      status: ' ',
    },
    sanitizedProperties: {},
    isUsableAsProject: true,
    warning: '',
    ...more,
  };
}

test('a feature keeps its holes and parts, and takes only registry attributes along', () => {
  const kml = buildFeatureKml(makeFeature());
  expect([count(kml, '<Polygon>'), count(kml, '<innerBoundaryIs>'), count(kml, '<MultiGeometry>')]).toEqual([
    2, 1, 1,
  ]);
  expect(kml).toContain('<Data name="nome_area"><value>Sítio Açaí</value></Data>');
  expect(kml).not.toContain('cpf');
  // One polyline for each ring: two outlines and the hole.
  expect(count(buildFeatureDxf(makeFeature()), '\nLWPOLYLINE\n100\nAcDbEntity\n')).toBe(3);
  expect(count(buildFeatureDxf(makeFeature()), '\n100\nAcDbPolyline\n90\n')).toBe(3);
  const table = buildFeatureShapefileFiles(makeFeature())[2]!.content as Uint8Array;
  // The widths of the ten fields add up to 362, and one byte follows the row. The area is the last
  // field, so its 16 characters stand just before that byte.
  const row = String.fromCharCode(...table.slice(-363));
  expect(row).toContain('Sitio Acai ');
  // 0.01² − 0.002² + 0.004² degrees, some 12,330 ha a square degree's hundredth.
  expect(Number(row.slice(-17, -1))).toBeCloseTo(138, -1);
});

// A code goes before a name, and a blank code leads to the id even though a name is there. A name
// of symbols alone leaves nothing to write and becomes IMOVEL.
test.each<[string, Partial<PublicFeature>, string]>([
  ['the code', {}, 'VELUNOR_CAR_PA_1500107_A1B2.kml'],
  [
    'a name',
    { sourceId: 'x', confidenceLevel: 'user', properties: { nome_area: ' Água Fria nº 2 ' } },
    'VELUNOR_IMPORTADO_AGUA_FRIA_N_2.kml',
  ],
  [
    'the id when the code is blank',
    { properties: { cod_imovel: ' ', nome_area: 'X' } },
    'VELUNOR_CAR_car_1.kml',
  ],
  ['symbols only', { properties: { nome_area: '***' } }, 'VELUNOR_CAR_IMOVEL.kml'],
])('a file is named after %s', (_, more, name) => {
  expect(exportFileName(makeFeature(more), 'kml')).toBe(name);
});

test('a feature without an outline can not be exported', () => {
  // A polygon without rings is dropped, so the check says no and the writer throws instead of
  // giving an empty file.
  const feature = makeFeature({ geometry: { type: 'Polygon', coordinates: [] } });
  expect(hasExportablePolygon(feature)).toBe(false);
  expect(() => buildFeatureKml(feature)).toThrow('Geometria inválida');
});
