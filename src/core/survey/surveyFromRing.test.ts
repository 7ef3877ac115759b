/*
 * Checks what the corners of a map ring become as points of a survey: their zone, names, heights
 * and sources. Corners that come from a survey pass through `describeCorner` first.
 * `buildLocalSurvey` builds on `buildParsedDataFromLatLon`, so the last test can compare the
 * results of both.
 */
import { expect, test } from 'vitest';
import { isOnGlobe } from '../systems/coordinateSystem';
import { describeCorner } from './ringVertex';
import { buildLocalSurvey, buildParsedDataFromLatLon } from './surveyFromRing';

/**
 * It starts at the northwest corner, so other corners have smaller northings than the first.
 */
const square = [
  { lat: -15, lon: -51 },
  { lat: -15, lon: -50.99 },
  { lat: -15.01, lon: -50.99 },
  { lat: -15.01, lon: -51 },
];

test('a traced ring becomes a survey in the zone of its first vertex', () => {
  const survey = buildParsedDataFromLatLon(
    [
      { lat: -2.4, lon: -48.01, name: 'M1' },
      { lat: -2.4, lon: -47.99 },
      { lat: -2.5, lon: -48.01, name: '' },
    ],
    [12.5, null],
  );
  expect(survey.info.coordinateSystem).toBe('SIRGAS 2000 / UTM zone 22S');
  // Only a missing name is filled in; an empty one stays empty. A null elevation and one beyond
  // the end of the list both give 0.
  expect(survey.points.map(({ id, name, h }) => [id, name, h])).toEqual([
    ['sat_0', 'M1', 12.5],
    ['sat_1', 'P2', 0],
    ['sat_2', '', 0],
  ]);
  // The second vertex lies in zone 23 but keeps the plane of the first.
  expect(survey.points[1]!.e - survey.points[0]!.e).toBeCloseTo(2225, -1);
  expect(() => buildParsedDataFromLatLon(square.slice(0, 2))).toThrow(
    'São necessários pelo menos 3 vértices para criar um projeto.',
  );
});

test('a measured vertex brings its heights back from the map, and none where it had none', () => {
  const measured = { id: 'csv_0', e: 0, n: 0, solution: 'Fixo', pdop: 1, hrms: 0.01, vrms: 0.02 };
  const corners = [
    describeCorner({ ...measured, name: 'M1', h: 830.112, ellipsoidalH: 823.902 }),
    describeCorner({ ...measured, name: 'M2', h: 0, lacksHeight: true }),
    { source: 'file' as const },
    {},
  ];
  const { points } = buildParsedDataFromLatLon(
    corners.map((corner, index) => ({ ...square[index]!, ...corner })),
    [801, 802, 803, 804],
  );
  // M1 keeps its own height over the model's 801. M2 and the corner from a file may be surveyed,
  // so 802 and 803 are ignored. Only the last, traced by default, takes its 804.
  expect(points.map(({ h, lacksHeight, ellipsoidalH }) => [h, lacksHeight, ellipsoidalH])).toEqual([
    [830.112, undefined, 823.902],
    [0, true, undefined],
    [0, undefined, undefined],
    [804, undefined, undefined],
  ]);
});

test('a corner that was moved takes the name of no other one', () => {
  const ring = ['BASE', undefined, 'P2', undefined, 'P5'].map((name, i) => ({
    lat: -15 - i / 100,
    lon: -51,
    name,
  }));
  const names = buildParsedDataFromLatLon(ring).points.map(({ name }) => name);
  // The second corner would be P2, but the third has that name, so counting goes on from the
  // ring's length of 5 to P6. P4 is free for the fourth.
  expect(names).toEqual(['BASE', 'P6', 'P2', 'P4', 'P5']);
});

test('a ring that lies nowhere keeps its measures on a grid of its own', () => {
  const typed = square.map((corner) => ({ ...corner, source: 'typed' as const }));
  const { info, points } = buildLocalSurvey([{ ...square[0]!, source: 'sketched' }, ...typed.slice(1)]);
  const onEarth = buildParsedDataFromLatLon(square).points;
  expect(info.coordinateSystem).toBe('');
  expect(isOnGlobe({ centroid: points[2]! }, info.coordinateSystem)).toBe(false);
  // No corner lies west of the first, so its easting is 1000. The southern ones lie about 1106 m
  // below it, which takes one more step of 1000: 2000. Its source comes from the second corner,
  // not from its own "sketched".
  expect(points[0]).toMatchObject({ e: 1000, n: 2000, source: 'typed' });
  for (const [i, { e, n }] of points.entries()) {
    expect(Math.min(e, n)).toBeGreaterThan(0);
    // The grid is only shifted, so differences from the first corner must match those in UTM.
    expect(e - 1000).toBeCloseTo(onEarth[i]!.e - onEarth[0]!.e, 6);
    expect(n - 2000).toBeCloseTo(onEarth[i]!.n - onEarth[0]!.n, 6);
  }
});
