/*
 * Checks which vertices `listMarkedVertices` returns and which of them get a name plate.
 * `featureAt` turns board pixels into a geographic ring, so each case can be written in screen
 * pixels, and `show` reduces the result to index and name.
 */
import { expect, test } from 'vitest';
import type { PublicFeature } from '../../core/earth/publicFeature';
import { tileSize, tileToLatLon } from '../../core/earth/webMercator';
import type { LonLat } from '../../core/records';
import { listMarkedVertices } from './FeatureVerticesLayer';

const board = { zoom: 15, column: 12_000, row: 17_000 };
const screen = { left: 0, right: 390, top: 0, bottom: 844 };

/** A feature whose corners lie at these pixels of the board. */
function featureAt(corners: readonly [x: number, y: number][], vertices?: unknown): PublicFeature {
  // The first corner is repeated at the end, as a GeoJSON ring requires; the tested function opens
  // the ring again, so that corner isn't counted twice.
  const ring = [...corners, corners[0]!].map(([x, y]): LonLat => {
    const { lat, lon } = tileToLatLon(board.column + x / tileSize, board.row + y / tileSize, board.zoom);
    return [lon, lat];
  });
  return { geometry: { type: 'Polygon', coordinates: [ring] }, properties: { vertices } } as never;
}

const show = (feature: PublicFeature) =>
  listMarkedVertices(feature, { board, area: screen }).map(({ index, plate }) => [index, plate?.name]);

test('vertices have the names of their file, else their number', () => {
  const corners: [number, number][] = [
    [10, 50],
    [300, 50],
    [300, 300],
  ];
  expect(show(featureAt(corners, ['M1', null]))).toEqual([
    [0, 'M1'],
    [1, 'P2'],
    [2, 'P3'],
  ]);
});

test('a name that would cover another one is left out, and so is a vertex out of view', () => {
  const corners: [number, number][] = [
    [10, 50],
    [30, 55],
    [30, 300],
    [500, 300],
  ];
  // Both first plates are 24 px wide: the second vertex is 20 px across and 5 px down from the
  // first, so they would overlap. The fourth, at x 500, is beyond the right edge at 390.
  expect(show(featureAt(corners))).toEqual([
    [0, 'P1'],
    [1, undefined],
    [2, 'P3'],
  ]);
});

// Marks need an extent of 44 px and names 130 px: 100 lies between the two, 40 below both.
test.each([
  [
    'only marked in a small feature',
    100,
    [
      [0, undefined],
      [1, undefined],
      [2, undefined],
    ],
  ],
  ['left out of a speck', 40, []],
])('vertices are %s', (_, size, expected) => {
  expect(
    show(
      featureAt([
        [0, 0],
        [size, 0],
        [size, size],
      ]),
    ),
  ).toEqual(expected);
});

test('an outline with more than 80 vertices is a line without marks', () => {
  // One vertex over the limit, spread over 320 px so that the extent can't be the reason for the
  // empty list.
  const corners = Array.from({ length: 81 }, (_, i): [number, number] => [i * 4, i % 2 ? 300 : 100]);
  expect(show(featureAt(corners))).toEqual([]);
});
