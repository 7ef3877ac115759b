/*
 * Checks which places the map is framed on when it opens, and which corners are left out of the
 * box. Features, alerts, surveys and long drawings each have their own case, run on plain data
 * without a rendered map.
 */
import { expect, test } from 'vitest';
import type { LonLatRing, PublicFeature } from '../../core/earth/publicFeature';
import { pixelOf } from '../../surface/view';
import { featuresBounds } from './featuresBounds';
import { findFirstView } from './firstView';

const window = { width: 390, height: 844 };

function feature(...rings: LonLatRing[]): PublicFeature {
  return { id: '1', geometry: { type: 'Polygon', coordinates: rings } } as PublicFeature;
}

test('the map opens on its features, else on the drawing, else on the country', () => {
  const field = feature([
    [-48, -15],
    [-47.99, -15],
    [-47.99, -15.02],
  ]);
  const first = { lat: -20, lon: -50 };
  const open = (features: PublicFeature[], vertices = [first]) =>
    findFirstView({ features, vertices, ...window });
  // Zoom 16 would be too near: 0.01 degrees of longitude would take some 466 pixels of a window
  // 390 wide.
  expect(open([field, feature()])).toMatchObject({ lat: -15.01, lon: expect.closeTo(-47.995, 9), zoom: 15 });
  expect(open([feature()])).toEqual({ ...first, zoom: 18 });
  expect(open([], [first, { lat: -20.002, lon: -50 }])).toMatchObject({ lon: -50, zoom: 17 });
  expect(open([], [first, { lat: -20.02, lon: -50 }])).toMatchObject({ zoom: 15 });
  expect(open([], [])).toEqual({ lat: -14.2, lon: -51.9, zoom: 4 });
  const last = { lat: -2.5, lon: -48.5, zoom: 15 };
  expect(findFirstView({ features: [], vertices: [], ...window, last })).toEqual(last);
  expect(featuresBounds([])).toBeUndefined();
});

test('all fires of an alert are framed, but of a parcel in parts only the largest', () => {
  const fireAt = (lon: number, size: number): LonLatRing[] => [
    [
      [lon, -2],
      [lon + size, -2],
      [lon + size, -2.25],
    ],
  ];
  const geometry = { type: 'MultiPolygon', coordinates: [fireAt(-48, 0.25), fireAt(-47, 0.5)] };
  const boxOf = (sourceId: string) => featuresBounds([{ id: '1', sourceId, geometry } as PublicFeature]);
  // The box reaches from the first fire's west edge at -48 to the second one's east edge, -47 +
  // 0.5.
  expect(boxOf('farm-alert')).toEqual([-48, -2.25, -46.5, -2]);
  // The same geometry from another source: only the part 0.5 degrees wide counts.
  expect(boxOf('car')).toEqual([-47, -2.25, -46.5, -2]);
});

test.each([
  ['at a pole', [-47.98, -83.2]],
  ['far beside its zone', [-51.4, -15.01]],
] as const)('a survey is framed without a mistyped corner %s', (_, [lon, lat]) => {
  // The mistyped corner both opens and closes the ring. The middle values still come from the
  // others: with the corner at the pole the middle latitude is -15.02, some 68 degrees away from
  // it.
  const corners: LonLatRing = [
    [lon, lat],
    [-48, -15],
    [-47.99, -15.02],
    [lon, lat],
  ];
  // Having a survey is what makes the stray corners drop out; other outlines keep all of theirs.
  const survey = { points: [] };
  expect(featuresBounds([{ ...feature(corners), survey }])).toEqual([-48, -15.02, -47.99, -15]);
});

test('the whole drawing is in view, also with nearly all of its corners along a river', () => {
  // 200 of the 202 corners lie at -48, so their mean would be about -47.9995. The view has to be
  // centred on the box instead, near -47.975, to show the two corners at -47.95.
  const river = Array.from({ length: 200 }, (_, index) => ({ lat: -15 - index / 10_000, lon: -48 }));
  const vertices = [...river, { lat: -15.02, lon: -47.95 }, { lat: -15, lon: -47.95 }];
  const view = { ...findFirstView({ features: [], vertices, ...window }), ...window };
  const places = vertices.map((vertex) => pixelOf(view, vertex).x);
  expect(Math.min(...places)).toBeGreaterThan(0);
  expect(Math.max(...places)).toBeLessThan(window.width);
});
