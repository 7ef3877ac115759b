/*
 * Checks the path from loosely written rows to survey points: first the readers of single numbers
 * and solution words, then whole rows through normalizeRawPoints, and last the range checks on
 * finished points. Each test builds its own rows, so none depends on another's order. Warnings are
 * compared as ordered lists, so emitting the same ones in another sequence fails here too.
 */
import { expect, test } from 'vitest';
import type { SurveyPoint } from '../core/records';
import { normalizeRawPoints, normalizeSolution } from './normalize';
import { parseLocaleNumber } from './rawPoints';
import { checkPointRanges } from './surveyNotices';

// With both separators present, the last one is the decimal mark. A typographic minus counts as a
// sign.
test.each([
  ['1.234,56', 1234.56],
  ['1,234.56', 1234.56],
  ['1234.56', 1234.56],
  [' 12,5 ', 12.5],
  ['7.456.123,456', 7456123.456],
  ['7,456,123.456', 7456123.456],
  ['-0,5', -0.5],
  ['−23,5', -23.5],
  ['1e3', 1000],
  [12.5, 12.5],
])('reads %s as %s', (text, number) => {
  expect(parseLocaleNumber(text)).toBe(number);
});

// One kind of separator repeated could be grouping or a slip, so it gives NaN. Row reading relies
// on that NaN to fall back from metres to degrees.
test.each(['1.234.567', '1,234,567', '1.234,567,8', '-', '—', '', '12 m', '0x10', 'Infinity', undefined])(
  'does not guess a number in %s',
  (text) => {
    expect(parseLocaleNumber(text)).toBeNaN();
  },
);

// A bare "Fix" counts as fixed, but "GPS Fix" only says that a position was found, unless RTK
// stands beside it. "4" stays as written because the default reader takes words, not NMEA quality
// numbers.
test.each([
  ['RTK Fixed', 'Fixo'],
  ['FIXO', 'Fixo'],
  ['1', 'Fixo'],
  ['Fija', 'Fixo'],
  ['No Fix', 'Autônomo'],
  ['Not fixed', 'Autônomo'],
  ['Unfixed', 'Autônomo'],
  ['fix_fail', 'Autônomo'],
  ['Não fixo', 'Autônomo'],
  ['GPS Fix', 'Autônomo'],
  ['DGPS fix (SBAS)', 'Autônomo'],
  ['3D-Fix', 'Autônomo'],
  ['Single fix', 'Autônomo'],
  ['GNSS Fixo', 'Fixo'],
  ['RTK GPS Fix', 'Fixo'],
  ['Fix', 'Fixo'],
  ['Flutuante', 'Float'],
  ['2', 'Float'],
  ['DGPS', 'Autônomo'],
  ['DGNSS', 'Autônomo'],
  ['Código', 'Autônomo'],
  ['CODIGO', 'Autônomo'],
  ['AUTÔNOMO', 'Autônomo'],
  ['', 'Autônomo'],
  [' PPP ', 'PPP'],
  ['4', '4'],
])('names the solution "%s" %s', (text, solution) => {
  expect(normalizeSolution(text)).toBe(solution);
});

test('a point without a name takes none that another one has', () => {
  const namesOf = (...names: (string | undefined)[]) =>
    normalizeRawPoints(names.map((name, i) => ({ name, e: 500_000 + i, n: 7_456_000 }))).points.map(
      ({ name }) => name,
    );
  // P1 is taken by the third row, so counting goes on after the last row's number: P5 is taken as
  // well, which leaves P6.
  expect(namesOf(undefined, 'P5', 'P1', 'P2')).toEqual(['P6', 'P5', 'P1', 'P2']);
  expect(namesOf(undefined, 'A', undefined)).toEqual(['P1', 'A', 'P3']);
});

// The limit itself counts as missing: the height becomes NaN inside, and the point keeps 0 with a
// warning.
test('takes -9999 for a missing height', () => {
  const { points, warnings } = normalizeRawPoints([{ name: 'A', e: 500_000, n: 7_456_000, h: '-9999,0' }]);
  expect([points[0]?.h, warnings.map(({ code }) => code)]).toEqual([0, ['MISSING_ALTITUDE']]);
});

// Longitude -47.93 lies in zone 23 by itself, yet follows the first row into 22, hence an easting
// above 800 km.
test('converts all geographic rows into the zone of the first', () => {
  const rows = [
    { name: 'A', lat: '-15,78', lon: '-48,5', h: '1' },
    { name: 'B', lat: '-15.78', lon: '-47.93', h: '1' },
  ];
  const inferred = normalizeRawPoints(rows);
  expect(inferred.usedZone).toBe('22S');
  expect(inferred.warnings.map((w) => w.code)).toEqual(['LAT_LON_CONVERTED', 'ZONE_ASSUMED']);
  // Expected by PROJ: cs2cs EPSG:4674 EPSG:31982, and EPSG:31983 for zone 23.
  expect(inferred.points[1]?.e).toBeCloseTo(828956.1708, 3);
  const given = normalizeRawPoints(rows, { utmZone: '23S' });
  expect(given.warnings.map((w) => w.code)).toEqual(['LAT_LON_CONVERTED']);
  expect(given.usedZone).toBe('23S');
  expect(given.points[1]?.e).toBeCloseTo(186056.5806, 3);
});

// Unusable places are dropped before the zone is chosen, so the fourth row decides it.
test('a position that is nowhere on earth is no point and gives the others no zone', () => {
  const { points, invalidIndices, usedZone } = normalizeRawPoints([
    { lat: '-15780123', lon: '-47930456' },
    { lat: '-15', lon: '500' },
    { lat: '0.000000', lon: '0.000000' },
    { lat: '-15,78', lon: '-47,93' },
  ]);
  expect([points.length, invalidIndices, usedZone]).toEqual([1, [0, 1, 2], '23S']);
});

// A southern point pulls the survey into the southern zone only when near the first: 0.002 degrees
// apart does, 5.62 does not.
test.each([
  ['across the equator', ['0.001', '-0.001'], '22S'],
  ['north of it', ['0.003', '0.001'], '22N'],
  ['of which one lost its sign', ['2.81', '-2.81'], '22N'],
])('a survey %s is in the zone of its hemisphere', (_where, latitudes, zone) => {
  const { points, usedZone } = normalizeRawPoints(latitudes.map((lat) => ({ lat, lon: '-51.06' })));
  expect([points.length, usedZone]).toEqual([2, zone]);
});

test('names, numbers and fills rows, and says what it did', () => {
  const { points, warnings, invalidIndices } = normalizeRawPoints(
    [
      { name: 'V1', e: '500000', n: '7500000', h: '10' },
      { name: 'V1', e: '500001', n: '7500000', h: '10' },
      { name: 'V1:', e: '500002', n: '7500000', h: '10' },
      { e: '500003', n: '7500000' },
      { name: 'ruim', e: 'leste', n: '7500000', h: '10' },
      { name: 'geo', e: 'leste', n: '7500000', lat: '-20', lon: '-50', h: '—', pdop: 'x', hrms: '0,012' },
    ],
    { parserId: 'csv' },
  );
  expect(points.map((p) => p.name)).toEqual(['V1', 'V1_2', 'V1_3', 'P4', 'geo']);
  // Ids count rows of the file, rejected ones included, so csv_4 is skipped.
  expect(points.map((p) => p.id)).toEqual(['csv_0', 'csv_1', 'csv_2', 'csv_3', 'csv_5']);
  // The precision alone shows that the position was solved, so the solution is unknown rather than
  // autonomous.
  expect(points[4]).toMatchObject({
    h: 0,
    lacksHeight: true,
    pdop: 0,
    hrms: 0.012,
    solution: 'Desconhecido',
  });
  expect(invalidIndices).toEqual([4]);
  // Rows count from 1 here, while invalidIndices counts from 0. Conversion notices belong to no
  // row and come just before those of the first converted point.
  expect(warnings.map((w) => [w.code, w.row])).toEqual([
    ['DUPLICATE_NAME', 2],
    ['DUPLICATE_NAME', 3],
    ['MISSING_ALTITUDE', 4],
    ['LAT_LON_CONVERTED', undefined],
    ['ZONE_ASSUMED', undefined],
    ['MISSING_ALTITUDE', 6],
  ]);
  expect(warnings[2]?.message).toBe(
    'Ponto "#4" sem altitude no arquivo: confira antes de gerar os documentos.',
  );
});

test('no two points end with one name, and a name of its own stays', () => {
  // The second P1 can't become P1_2, which the third row already owns, so it moves on to P1_3.
  const names = ['P1', 'P1', 'P1_2', 'P1', 'P1_2'];
  const { points } = normalizeRawPoints(names.map((name) => ({ name, e: 500_000, n: 7_500_000, h: 1 })));
  expect(points.map((point) => point.name)).toEqual(['P1', 'P1_3', 'P1_2', 'P1_4', 'P1_2_2']);
});

test('reports missing quality and impossible coordinates once each, in point order', () => {
  const point = {
    id: '',
    name: 'p',
    e: 500_000,
    n: 7_500_000,
    h: 0,
    solution: '',
    pdop: 1,
    hrms: 0,
    vrms: 0,
  };
  const points: SurveyPoint[] = [
    { ...point, pdop: 0 },
    { ...point, e: 50_000, name: 'fora' },
    { ...point, n: 11_000_001, pdop: 0 },
  ];
  const { warnings } = checkPointRanges(points);
  expect(warnings.map((w) => [w.code, w.pointName])).toEqual([
    ['MISSING_QUALITY', undefined],
    ['COORD_OUTSIDE_BRAZIL', 'fora'],
  ]);
  expect(checkPointRanges([{ ...point, e: 100_000, n: 0 }]).warnings).toEqual([]);
  expect(checkPointRanges([{ ...point, e: 1, pdop: 0 }]).warnings[0]?.code).toBe('COORD_OUTSIDE_BRAZIL');

  expect(warnings[0]?.message).toMatch(/^Alguns pontos não têm/);
  const bare = { ...point, pdop: 0 };
  // A base needs no precision: it neither triggers the warning nor turns "Os pontos" into "Alguns
  // pontos".
  const base = { ...bare, solution: 'Base' };
  expect(checkPointRanges([bare, base]).warnings[0]?.message).toMatch(/^Os pontos não têm/);
  expect(checkPointRanges([point, base]).warnings).toEqual([]);
});
