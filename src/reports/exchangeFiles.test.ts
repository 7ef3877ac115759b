/*
 * Pins the CSV and KML exports for small surveys with known results. Points come from a hand-made
 * square or from shared test vertices, go through buildMemorialModel where an export needs a
 * polygon, and the returned text is compared whole or searched with patterns. Besides the layout,
 * the cases cover escaping of imported texts, heights that are unknown or rough, and the zone
 * named by the coordinate text.
 */
import { expect, test } from 'vitest';
import { buildMemorialModel } from '../core/memorial/memorialModel';
import type { SurveyPoint } from '../core/records';
import { testPoint } from '../core/survey/surveyPoint.testkit';
import { buildTestVertices, testCoordinateSystem, testPropertyInfo } from '../documents/surveys.testkit';
import { buildPerimeterCsv, buildPointsCsv } from './csvFiles';
import { buildKml } from './kmlFile';

const measured = { h: 812.5, solution: 'Fixo', pdop: 1.25, hrms: 0.008, vrms: 0.0123 };
/**
 * `more` is spread last, so a case can override any of the measured values.
 */
const corner = (name: string, e: number, n: number, more: Partial<SurveyPoint> = {}) =>
  testPoint(e, n, { name, ...measured, ...more });

/**
 * Sides of 100 m make the totals easy to check: 10000 m², 1 ha and 400 m. The first name begins
 * like a formula; the negative height shows that a number keeps its minus without an apostrophe.
 */
const square = [
  corner('=SOMA(A1)', 685000, 8154000),
  corner('M-02', 685100, 8154000),
  corner('M-03', 685100, 8154100),
  corner('M-04', 685000, 8154100, { h: -1.5 }),
];

test('the perimeter opens in a Brazilian spreadsheet, its texts never run as formulas', () => {
  // Two neighbours for four sides: the first needs quoting for its semicolon and quotes, the
  // second is blank, and the last two sides have none. Those three rows must end in an empty cell.
  const polygon = buildMemorialModel(square, ['Sítio A; gleba "B"', ' '], true);
  expect(buildPerimeterCsv(polygon, testCoordinateSystem)).toBe(
    `\ufeffVértice;Nome;E (m);N (m);Altitude (m);Distância até próximo (m);Azimute;Confrontante
P1;'=SOMA(A1);685000,000;8154000,000;812,500;100,00;"090°00'00.0000""";"Sítio A; gleba ""B"""
P2;M-02;685100,000;8154000,000;812,500;100,00;"000°00'00.0000""";
P3;M-03;685100,000;8154100,000;812,500;100,00;"270°00'00.0000""";
P4;M-04;685000,000;8154100,000;-1,500;100,00;"180°00'00.0000""";

Sistema de Coordenadas;SIRGAS 2000 / UTM zone 22S
Área Total (m²);10000,0000
Área Total (ha);1,0000
Perímetro (m);400,00`,
  );
});

test('every point keeps its quality; a missing date and time stay empty', () => {
  // A lone minus could start a formula, so the solution '-' is expected with an apostrophe in
  // front.
  const points = [square[1]!, corner('M-05', 1, 2, { date: '2027-01-02', time: '08:15:00', solution: '-' })];
  // Zeros here stand for values nobody measured: height, solution and quality must come out empty,
  // not as 0,0000.
  points.push(corner('M-06', 3, 4, { solution: 'Autônomo', h: 0, pdop: 0, hrms: 0, vrms: 0 }));
  expect(buildPointsCsv(points, 'UTM 22S; SIRGAS')).toBe(
    `\ufeff"Sistema de Coordenadas: UTM 22S; SIRGAS"
Nome;N (m);E (m);Altitude (m);Solução;PDOP;HRMS (m);VRMS (m);Data;Hora
M-02;8154000,000;685100,000;812,500;Fixo;1,2500;0,0080;0,0123;;
M-05;2,000;1,000;812,500;'-;1,2500;0,0080;0,0123;2027-01-02;08:15:00
M-06;4,000;3,000;;;;;;;`,
  );
});

test('the KML closes the ring in the zone of the survey and names each vertex once', () => {
  // One name equal to its number, one different and one empty: the three kinds of label checked
  // below.
  const vertices = buildTestVertices(3).map((vertex, i) => ({ ...vertex, name: ['P1', 'B', ''][i]! }));
  const kml = buildKml(buildMemorialModel(vertices, []), testPropertyInfo, 'SIRGAS 2000 / UTM 22S');
  const ring = /<coordinates>\n([^<]+)\n\s*<\/coordinates>/.exec(kml)![1]!.split('\n');
  expect(ring).toHaveLength(4);
  expect(ring[3]).toBe(ring[0]);
  const [lon, lat] = ring[0]!.split(',').map(Number);
  expect(lon).toBeCloseTo(-49.26, 2);
  expect(lat).toBeCloseTo(-16.68, 1);
  expect([...kml.matchAll(/<Placemark>\s*<name>(.*?)<\/name>/g)].map(([, name]) => name)).toEqual([
    'Fazenda Boa Esperança — Perímetro',
    'P1',
    'P2 (B)',
    'P3',
  ]);
  // The same digits with a text that names another zone are another place.
  const elsewhere = buildKml(buildMemorialModel(vertices, []), testPropertyInfo, 'UTM fuso 23S');
  // UTM zones are 6° wide, so naming zone 23 instead of 22 moves the longitude from -49.26 to
  // -43.26.
  expect(Number(/<coordinates>\n([-\d.]+)/.exec(elsewhere)![1])).toBeCloseTo(-43.26, 2);
});

test('a height that nobody knows is in no file', () => {
  const [first, ...others] = buildTestVertices(3);
  const polygon = buildMemorialModel([{ ...first!, h: 0, lacksHeight: true }, ...others], []);
  const heights = [...buildKml(polygon, testPropertyInfo, '').matchAll(/<Point><coordinates>(.*?)</g)];
  // Two parts are longitude and latitude alone; the third is the height.
  expect(heights.map(([, place]) => place!.split(',').length)).toEqual([2, 3, 3]);
  expect(buildPerimeterCsv(polygon, '').split('\n')[1]!.split(';')[4]).toBe('');
  // The table starts one line later than in the perimeter file, below the coordinate system, and
  // the height is its fourth column.
  expect(buildPointsCsv(polygon.vertices, '').split('\n')[2]!.split(';')[3]).toBe('');
});

test('a height off a model of the ground has no decimals in any file', () => {
  const traced = { solution: 'Autônomo', pdop: 0, hrms: 0, vrms: 0, h: 86.6, source: 'traced' } as const;
  const polygon = buildMemorialModel(
    square.map((point) => ({ ...point, ...traced })),
    [],
  );
  // The closing tag directly follows a vertex's own position; in the ring a line break stands
  // between them.
  expect(buildKml(polygon, testPropertyInfo, '')).toMatch(/,87<\/coordinates>/);
  expect(buildPerimeterCsv(polygon, '').split('\n')[1]!.split(';')[4]).toBe('87');
  expect(buildPointsCsv(polygon.vertices, '').split('\n')[2]!.split(';')[3]).toBe('87');
});

test('markup in an imported name is shown by a viewer, not run', () => {
  const info = { ...testPropertyInfo, nomeImovel: 'A ]]> <img src=x onerror=alert(1)> & B\u000b' };
  const kml = buildKml(buildMemorialModel(buildTestVertices(3), []), info, testCoordinateSystem);
  const description = /<description><!\[CDATA\[([\s\S]*?)\]\]><\/description>/.exec(kml)![1]!;
  expect(description).toContain('<b>Imóvel:</b> A ]]&gt; &lt;img src=x onerror=alert(1)&gt; &amp; B<br/>');
  expect(description).not.toContain('<img');
  // XML 1.0 does not allow this control character, and a strict parser would refuse the whole file
  // for it.
  expect(kml).not.toContain('\u000b');
});
