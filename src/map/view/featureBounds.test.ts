/*
 * Checks the geometry that decides what part of the ground a map shows: the first view, the ground
 * left free by bars and panels, and the moves and zooms that bring a box into it. The expected
 * numbers are pixels of a phone's window, upright or turned.
 */
import { expect, test } from 'vitest';
import type { LonLatRing, PublicFeature } from '../../core/publicFeature';
import {
  findFreeGround,
  fitZoomForSpan,
  frameInGround,
  frameOrKeepDetail,
  leaveEdges,
} from '../../surface/frameGround';
import { groundAt, pixelOf } from '../../surface/view';
import { featuresBounds } from './featureBounds';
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
  // The feature without rings adds no place. The centre is that of the box: -15.01 lies halfway
  // between -15 and -15.02.
  expect(open([field, feature()])).toMatchObject({ lat: -15.01, lon: expect.closeTo(-47.995, 9), zoom: 15 });
  // With no place in the features the drawing counts. A single corner has no span, so the zoom is
  // the nearest one, 18.
  expect(open([feature()])).toEqual({ ...first, zoom: 18 });
  expect(open([], [first, { lat: -20.002, lon: -50 }])).toMatchObject({ lon: -50, zoom: 17 });
  expect(open([], [first, { lat: -20.02, lon: -50 }])).toMatchObject({ zoom: 15 });
  expect(open([], [])).toEqual({ lat: -14.2, lon: -51.9, zoom: 4 });
  const last = { lat: -2.5, lon: -48.5, zoom: 15 };
  expect(findFirstView({ features: [], vertices: [], ...window, last })).toEqual(last);
  expect(featuresBounds([])).toBeUndefined();
});

test('the free ground lies between the bars and the panel, and beside it on a turned phone', () => {
  const box = (left: number, top: number, right: number, bottom: number) => ({ left, top, right, bottom });
  // The bar ends at 110 and the panel begins at 500. The bar's margins of 10 pixels at the sides
  // don't narrow the ground.
  expect(findFreeGround(window, [box(10, 10, 380, 110), box(0, 500, 390, 844)])).toEqual(
    box(0, 110, 390, 500),
  );
  const turned = { width: 844, height: 390 };
  // Here the panel leaves more room at its left, 434 pixels, than above or below it.
  expect(findFreeGround(turned, [box(10, 10, 834, 60), box(434, 70, 834, 380)])).toEqual(
    box(0, 60, 434, 390),
  );
  expect(findFreeGround(window, [])).toEqual(box(0, 0, 390, 844));
  // Nothing is left free, so the whole window is taken instead of an empty box.
  expect(findFreeGround(window, [box(0, 0, 390, 844)])).toEqual(box(0, 0, 390, 844));
});

test('a property lies beside the columns of buttons, as long as it stays large', () => {
  const ground = { left: 0, top: 110, right: 390, bottom: 600 };
  const column = (left: number, right: number) => ({ left, right, top: 400, bottom: 600 });
  const left = column(10, 68);
  // Between the columns 254 pixels remain, from 68 to 322.
  expect(leaveEdges(ground, [column(322, 380), left])).toMatchObject({ left: 68, right: 322 });
  // Leaving out both columns would keep just 132 pixels, from 68 to 200, so the ground reaches
  // under the left one.
  expect(leaveEdges(ground, [left, column(200, 380)])).toMatchObject({ left: 0, right: 200 });
});

test('a tract comes into the free ground, and stays where it can be seen', () => {
  const view = { ...window, lat: -15, lon: -48, zoom: 16 };
  const squareAt = (x: number, y: number) =>
    [
      [x, y],
      [x + 200, y],
      [x + 200, y + 200],
    ].map(([px, py]) => groundAt(view, px!, py!));
  const free = { left: 0, top: 120, right: 390, bottom: 450 };
  // The square spans 150 to 350 from the top, within the free 120 to 450: undefined means that the
  // map needn't move.
  expect(frameInGround(view, squareAt(100, 150), free)).toBeUndefined();
  const hidden = squareAt(100, 500);
  const shown = frameInGround(view, hidden, free)!;
  for (const { x, y } of hidden.map((place) => pixelOf(shown, place))) {
    expect(x > 0 && x < 390 && y > 120 && y < 450).toBe(true);
  }
});

test('who looks at a detail of a property goes on looking at it beside a panel', () => {
  const view = { ...window, lat: -15, lon: -48, zoom: 18 };
  const places = [
    { lat: -15.01, lon: -48.01 },
    { lat: -14.99, lon: -47.99 },
  ];
  const free = { left: 0, top: 60, right: 390, bottom: 360 };
  const detail = frameOrKeepDetail(view, places, free);
  expect(detail.zoom).toBe(18);
  // The former centre moves to the middle of the free ground: 195 is half of 390, and 210 lies
  // halfway between 60 and 360.
  expect(pixelOf(detail, view)).toMatchObject({ x: expect.closeTo(195, 3), y: expect.closeTo(210, 3) });
  // At zoom 14 the box is some 233 pixels wide and was wholly in view, so it is framed as a whole.
  const whole = frameOrKeepDetail({ ...view, zoom: 14 }, places, free);
  for (const { x, y } of places.map((place) => pixelOf(whole, place))) {
    expect(x > 0 && x < 390 && y > 60 && y < 360).toBe(true);
  }
  // All of it was in sight: no detail, however little ground a large panel leaves.
  expect(frameOrKeepDetail({ ...view, zoom: 14 }, places, { ...free, bottom: 150 }).zoom).toBe(12);
});

test('a box is shown whole, never nearer than 18 and never farther than 11', () => {
  // A span of zero would fit at any zoom, so the upper limit decides; nine degrees would need a
  // zoom below the lower one.
  expect(fitZoomForSpan(0, 0, -15, 390, 844)).toBe(18);
  expect(fitZoomForSpan(9, 9, -15, 390, 844)).toBe(11);
  // 80 % of the width at zoom 13 is 0.0535 degrees.
  expect(fitZoomForSpan(0.0535, 0, -15, 390, 844)).toBe(13);
  // Zooms are whole steps: the limit is about 0.05356 degrees, so this slightly wider box drops to
  // 12.
  expect(fitZoomForSpan(0.0536, 0, -15, 390, 844)).toBe(12);
});
