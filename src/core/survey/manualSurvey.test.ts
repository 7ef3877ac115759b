/*
 * Follows a perimeter from typed or pasted text to a survey and back: numbers are parsed, lists
 * and pairs of fields become vertices, and `buildManualSurvey` makes of these a survey that
 * `readManualSurvey` can take apart again. The tables pin which separators count as decimals and
 * which texts are refused instead of guessed. The tests of angles, lengths and surveys share one
 * `square`, which they copy or slice but never change.
 */
import { expect, test } from 'vitest';
import { formatAreaCompact, formatDistanceCompact } from '../format/format';
import { formatDmsCompact } from '../format/formatAngle';
import { computeInternalAngles, computePathLength } from '../geometry/ringGeometry';
import { parseTypedNumber } from '../typedNumber';
import { buildManualSurvey, parseZoneNumber, readManualSurvey } from './manualSurvey';
import { parseVertexList, readTypedVertex } from './typedVertices';

// Separators only group digits by three: "8 245 678,12" is one number, but in "700000 150" the
// second one is dropped. "8245.678,12" has four digits before its first dot and "8.245.67" ends on
// a group of two, so neither is a number.
test.each([
  ['700000,5', 700000.5],
  ['700000.5', 700000.5],
  ['234.567,89', 234567.89],
  ['8.245.678,12', 8245678.12],
  ['234,567.89', 234567.89],
  ['8.245.678', 8245678],
  [' 8.245.678,12 m', 8245678.12],
  ['8 245 678,12', 8245678.12],
  ['700000 150', 700000],
  ['8245.678,12', Number.NaN],
  ['8.245.67', Number.NaN],
  ['P1', Number.NaN],
  ['', Number.NaN],
])('a typed %j reads as %d', (text, value) => {
  // `toBe` compares as `Object.is` does, so an expected NaN matches NaN.
  expect(parseTypedNumber(text)).toBe(value);
});

// Whatever is left beside the two coordinates becomes the name, joined by spaces: a height, a
// remark or a leading number. In "100001 234567,89 8245678,12" the first number is the name,
// though it could pass for an easting. A comma may separate and mark decimals in the same line, as
// in "V1,234667,12,8245678,5,marco".
test.each([
  ['P7 700000 8000000 150.3', { e: 700000, n: 8000000, name: 'P7 150.3' }],
  ['M-02, 234667, 8245678', { e: 234667, n: 8245678, name: 'M-02' }],
  ['234567.89 8245678.12', { e: 234567.89, n: 8245678.12 }],
  ['234567.89;8245678.12;', { e: 234567.89, n: 8245678.12 }],
  ['234.567,89 8.245.678,12', { e: 234567.89, n: 8245678.12 }],
  ['M-02;\t234.567,890;8.245.678,123;412,5', { e: 234567.89, n: 8245678.123, name: 'M-02 412,5' }],
  ['M-02, 234.567,89, 8.245.678,12', { e: 234567.89, n: 8245678.12, name: 'M-02' }],
  ['M-02;234567,89;8245678,123', { e: 234567.89, n: 8245678.123, name: 'M-02' }],
  ['234567\t8245678,12', { e: 234567, n: 8245678.12 }],
  ['234667,8245678 412,5', { e: 234667, n: 8245678, name: '412,5' }],
  ['700000,12345 8000000,54321 412,5', { e: 700000.12345, n: 8000000.54321, name: '412,5' }],
  ['M1;700000,1234567;8000000,7654321', { e: 700000.1234567, n: 8000000.7654321, name: 'M1' }],
  ['700000 500123,123456', { e: 700000, n: 500123.123456 }],
  ['12;234567,89;8245678,12;412,5', { e: 234567.89, n: 8245678.12, name: '12 412,5' }],
  ['100001 234567,89 8245678,12', { e: 234567.89, n: 8245678.12, name: '100001' }],
  ['12,234667,8245678', { e: 234667, n: 8245678, name: '12' }],
  ['V1,234667,12,8245678,5,marco', { e: 234667.12, n: 8245678.5, name: 'V1 marco' }],
  ['234667,12,56123,456', { e: 234667.12, n: 56123.456 }],
  ['700000 500 1200', { e: 700000, n: 500, name: '1200' }],
  ['E 234567,89 N 8245678,12', { e: 234567.89, n: 8245678.12, name: 'E N' }],
  ['P7 700000m 8000000m', { e: 700000, n: 8000000, name: 'P7' }],
  ['P7 234.567,89m 8.245.678,12m', { e: 234567.89, n: 8245678.12, name: 'P7' }],
  ['P7;234.567;8.245.678;412', { e: 234567, n: 8245678, name: 'P7 412' }],
])('the pasted line %j is one vertex', (line, vertex) => {
  // The heading and the blank lines around the vertex must not be reported as unread.
  expect(parseVertexList(`\r\nVértice\r\n${line}\r\n`)).toEqual({ vertices: [vertex], unreadLines: [] });
});

// A letter among the digits, a missing coordinate, north before east, or numbers too small for
// UTM: each makes the whole line unread.
test.each([
  '234667,89 82457O8,12',
  '234667.89 82457O8.12 412.5',
  '2346G7,89 8245708,12',
  '2346G7.89 8245708.12 412.5',
  'E=234567,89 N=8245678,12',
  'P9 700000',
  '8245678,12 234567,89',
  '10 20 30',
])('the pasted line %j is named, not guessed', (line) => {
  // The good line before it is kept, and lines are counted from 1, so the refused one is 2.
  expect(parseVertexList(`P1 700000 8000000\n${line}\n`)).toMatchObject({
    vertices: [{ name: 'P1' }],
    unreadLines: [2],
  });
});

// There are three outcomes: a vertex, a sentence for the user, or undefined while a field is still
// empty. Fields are stricter than `parseTypedNumber`: "421500 150" is refused here, not cut to its
// first number.
test.each([
  ['421.500,25', '8.449.800,5', { e: 421500.25, n: 8449800.5 }],
  ['421900.125', '8 449 810 m', { e: 421900.125, n: 8449810 }],
  ['421.500', '8.449.800', { e: 421500, n: 8449800 }],
  ['421.500 m', '449.800', { e: 421500, n: 449800 }],
  ['421500', '', undefined],
  ['51200O,12', '8449800', /E não é um número/],
  ['421500', '8449 B10', /N não é um número/],
  ['421500 150', '8449800', /E não é um número/],
  ['-22,5', '-45,5', /graus/],
  ['8449800', '421500', /trocados/],
  ['42150', '8449800', /100\.000 a 900\.000/],
  ['495000', '10000210,5', { e: 495000, n: 10000210.5 }],
  ['421500', '84498000', /vai de 0/],
])('the fields %j and %j hold %s', (east, north, expected) => {
  const read = readTypedVertex(east, north);
  if (expected instanceof RegExp) expect(read).toMatch(expected);
  else expect(read).toEqual(expected);
});

// `parseInt` takes the digits at the start, so "22S" gives 22, while "S22" gives NaN.
test.each([
  ['22', 22],
  ['22S', 22],
  ['07', 7],
  ['0', undefined],
  ['61', undefined],
  ['S22', undefined],
])('the zone text %j is zone %s', (text, zone) => {
  expect(parseZoneNumber(text)).toBe(zone);
});

/**
 * Counterclockwise from the southwest corner, 100 m a side; the first vertex isn't repeated at the
 * end.
 */
const square = [
  { e: 700000, n: 8000000 },
  { e: 700100, n: 8000000 },
  { e: 700100, n: 8000100 },
  { e: 700000, n: 8000100 },
];

test('internal angles are the same whichever way the ring runs', () => {
  // The fifth vertex is the square's centre, between the northwest and southwest corners. The
  // angles are then 90 + 90 + 45 + 270 + 45 = 540 degrees, which is (5 - 2) × 180.
  const notched = [...square, { e: 700050, n: 8000050 }];
  // If the outer angles were taken for one direction, the sum would be 1260 and the notch 90.
  for (const ring of [notched, notched.toReversed()]) {
    const angles = computeInternalAngles(ring);
    expect(angles.reduce((sum, angle) => sum + angle)).toBeCloseTo(540);
    expect(Math.max(...angles)).toBeCloseTo(270);
  }
  expect(computeInternalAngles(square).map(formatDmsCompact)).toEqual(Array(4).fill('90°00\'00"'));
});

test('the path closes only from three vertices on', () => {
  // Two vertices give 100, not 200 for there and back. Three give two sides and the diagonal that
  // closes them.
  expect([0, 1, 2, 3, 4].map((count) => computePathLength(square.slice(0, count)))).toEqual([
    0,
    0,
    100,
    200 + Math.hypot(100, 100),
    400,
  ]);
});

test('compact texts change their unit and carry the seconds', () => {
  expect([999.5, 1000].map(formatDistanceCompact)).toEqual(['999,50 m', '1,000 km']);
  expect([9999, 10_000].map(formatAreaCompact)).toEqual(['9.999,00 m²', '1,0000 ha']);
  // 359.99999° is only 0.036 seconds short of the full circle; rounding must carry up to the
  // degrees and not leave 60 seconds.
  expect([359.99999, 7.5].map(formatDmsCompact)).toEqual(['360°00\'00"', '7°30\'00"']);
});

test('a survey needs three vertices and names the unnamed ones by their place', () => {
  expect(() => buildManualSurvey(square.slice(0, 2), 22, 'S')).toThrow(
    'São necessários pelo menos 3 vértices para criar um projeto.',
  );
  const survey = buildManualSurvey([{ ...square[0]!, name: ' M-01 ' }, ...square.slice(1)], 7, 'N');
  expect(survey.info.coordinateSystem).toBe('SIRGAS 2000 / UTM zone 7N');
  // Ids count from 0 but names from 1, so the first unnamed vertex, in second place, is P2.
  expect(survey.points.map(({ id, name }) => [id, name])).toEqual([
    ['man_0', 'M-01'],
    ['man_1', 'P2'],
    ['man_2', 'P3'],
    ['man_3', 'P4'],
  ]);
});

test('what was typed for a survey is read back from it, and from no other', () => {
  const survey = buildManualSurvey([{ ...square[0]!, source: 'walked' }, ...square.slice(1)], 7, 'N');
  const typed = readManualSurvey(survey);
  expect(typed).toMatchObject({ zone: 7, hemisphere: 'N' });
  // Ids and filled-in names come back with the vertices, so a second build repeats them. The
  // project's name isn't read back: both surveys are equal because both builds use the default
  // one.
  expect(buildManualSurvey(typed!.vertices, typed!.zone, typed!.hemisphere)).toEqual(survey);
  // One point with another solution is enough to refuse the whole survey.
  const measured = survey.points.map((point, index) =>
    index === 1 ? { ...point, solution: 'Fixo' } : point,
  );
  expect(readManualSurvey({ ...survey, points: measured })).toBeUndefined();
  // Here all points still look typed; the file kind alone decides.
  expect(readManualSurvey({ ...survey, fileKind: 'CSV' })).toBeUndefined();
});
