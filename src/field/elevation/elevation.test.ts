/*
 * Checks the parts of the elevation profile that need no tile picture: sampling a path,
 * statistics, chart paths, corner names, and the decoding and addressing of tiles. The choice of
 * offline zooms is tested here too.
 */
import { expect, test } from 'vitest';
import { chooseOfflineZooms } from '../offlineSatellite';
import { stepTo } from '../track/track.testkit';
import { decodeTerrariumHeight, roundTenth, terrainTileUrlsForBounds } from './elevation';
import {
  buildProfilePaths,
  formatMetres,
  pickNamedCorners,
  placeOnChart,
  spreadAlong,
  summarizeElevationProfile,
} from './elevationProfile';

test('a path is sampled at even steps, a closed one back to its start', () => {
  // 100 / 15 rounds to 7 parts, and the end point makes 8.
  expect(spreadAlong([stepTo(0, 0, 0), stepTo(100, 0, 0)])).toHaveLength(8);
  const start = stepTo(0, 0, 0);
  const ring = [start, stepTo(2000, 0, 0), stepTo(2000, 2000, 0), stepTo(0, 2000, 0)];
  const samples = spreadAlong(ring, { closed: true });
  // 8000 m over at most 240 samples widens the step from 15 m to 33.3 m.
  expect(samples[1]?.distM).toBeCloseTo(8000 / 240, 0);
  expect(samples.at(-1)).toMatchObject({ lat: start.lat, lon: start.lon });
  expect(samples.at(-1)?.distM).toBeCloseTo(8000, 0);
  expect(spreadAlong([start, start])).toEqual([]);
});

const sample = (distM: number, elevM: number | null) => ({ lat: 0, lon: 0, distM, elevM });

test('rise, fall and slopes bridge places of unknown height', () => {
  // The rise of 3 m is measured over the whole 30 m, hence 10%. The unknown last sample still
  // counts towards the length.
  const profile = [sample(0, 100), sample(15, null), sample(30, 103), sample(60, 100), sample(75, null)];
  const stats = summarizeElevationProfile(profile);
  expect(stats).toEqual({
    minM: 100,
    maxM: 103,
    gainM: 3,
    lossM: 3,
    avgSlopePct: 10,
    maxSlopePct: 10,
    lengthM: 75,
  });
  const { line, area } = buildProfilePaths(placeOnChart(profile, stats));
  // 98 px over 3 m of height puts the top at 8 and the lowest ground at 106; 30 of 75 m lies at 4
  // + 0.4 × 312 = 128.8.
  expect(line).toBe('M4.0,106.0 L128.8,8.0 L253.6,106.0');
  expect(area).toBe(`${line} L253.6,106.0 L4.0,106.0 Z`);
  expect(summarizeElevationProfile([sample(0, null), sample(9, 7)])).toMatchObject({
    minM: 7,
    maxM: 7,
    gainM: 0,
  });
  expect(summarizeElevationProfile([])).toMatchObject({ minM: null, lengthM: 0 });
});

test('ground a hand below the sea lies at 0 m', () => {
  // Without the + 0 in roundTenth, −0.04 would become −0 and be written with a minus sign.
  expect([-0.04, -0.06].map((metres) => formatMetres(roundTenth(metres)))).toEqual(['0 m', '-0,1 m']);
});

test('a short side across a step of the terrain model is no cliff', () => {
  // The side of 1 m is too short for a slope, so the next one runs from 15 to 30 m: 4 / 15 =
  // 26.7%.
  const profile = [sample(0, 100), sample(15, 100), sample(16, 104), sample(30, 104)];
  expect(summarizeElevationProfile(profile)).toMatchObject({
    gainM: 4,
    avgSlopePct: 13.3,
    maxSlopePct: 26.7,
  });
});

test('of corners close to each other the first is named under the chart', () => {
  // Two letters take 0.052 of the width. P2 would begin at 0.024, before the 0.072 where room
  // starts again; P3 begins at 0.074 and fits.
  const corners = [0, 50, 100, 170, 200].map((distM, index) => ({ name: `P${index + 1}`, distM }));
  expect(pickNamedCorners(corners, 1000).map(({ name }) => name)).toEqual(['P1', 'P3', 'P5']);
  const long = [0, 200, 480, 610, 850].map((distM, index) => ({ name: `SBV-M-000${index + 1}`, distM }));
  expect(pickNamedCorners(long, 1000).map(({ distM }) => distM)).toEqual([0, 480, 850]);
});

test('heights and tiles of the terrain', () => {
  expect([decodeTerrariumHeight(128, 0, 0), decodeTerrariumHeight(127, 255, 128)]).toEqual([0, -0.5]);
  // The box crosses the 180th meridian, so the columns go from 8191 on to 0.
  const tiles = terrainTileUrlsForBounds([179.99, -0.01, 180.03, 0.01]);
  expect(tiles.map((address) => address.replace(/.*terrarium\//, ''))).toEqual([
    '13/8191/4095.png',
    '13/8191/4096.png',
    '13/0/4095.png',
    '13/0/4096.png',
  ]);
});

test.each([
  [20, 1, [3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15, 16, 17, 18, 19]],
  [4, 1, [3, 4, 5, 6]],
  [17, 2000, [17]],
])('offline zooms around %s with %s tiles each', (zoom, tilesEach, expected) => {
  expect(chooseOfflineZooms(zoom, (zooms) => zooms.length * tilesEach)).toEqual(expected);
});
