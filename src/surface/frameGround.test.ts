/*
 * Builds places from pixels of a known view, has them framed, and projects them back through the
 * resulting view to see where they land. The cases cover a free part of the screen, buttons to be
 * avoided, a detail that is kept, and the limits of the zoom.
 */
import { expect, test } from 'vitest';
import { boxOfPlaces } from '../core/earth/lonLatBox';
import { fillBetweenButtons, fitZoomForSpan, frameInGround, frameOrKeepDetail } from './frameGround';
import { groundAt, pixelOf } from './view';

const window = { width: 390, height: 844 };

test('a tract comes into the free ground, and stays where it can be seen', () => {
  const view = { ...window, lat: -15, lon: -48, zoom: 16 };
  const squareAt = (x: number, y: number) =>
    [
      [x, y],
      [x + 200, y],
      [x + 200, y + 200],
    ].map(([px, py]) => groundAt(view, px!, py!));
  const free = { left: 0, top: 120, right: 390, bottom: 450 };
  expect(frameInGround(view, boxOfPlaces(squareAt(100, 150)), free)).toBeUndefined();
  // From 500 to 700 px down, this square lies wholly below the ground, which ends at 450.
  const hidden = squareAt(100, 500);
  const shown = frameInGround(view, boxOfPlaces(hidden), free)!;
  for (const { x, y } of hidden.map((place) => pixelOf(shown, place))) {
    expect(x > 0 && x < 390 && y > 120 && y < 450).toBe(true);
  }
});

test('no corner of a property lies under a button, though it is shown no smaller for that', () => {
  const view = { width: 360, height: 640, lat: -15, lon: -48, zoom: 16 };
  const button = (left: number, top: number) => ({ left, top, right: left + 58, bottom: top + 50 });
  const buttons = [button(10, 310), button(292, 198), button(292, 254), button(292, 310), button(228, 310)];
  const ground = { left: 0, top: 110, right: 360, bottom: 400 };
  const more = [button(10, 213), button(10, 251), button(164, 254), button(228, 198), button(228, 254)];
  const show = (widthPx: number, heightPx: number, others = buttons) => {
    const places = [0, widthPx].flatMap((x) => [0, heightPx].map((y) => groundAt(view, x, y)));
    const shown = fillBetweenButtons(view, places, ground, others);
    // Counts corners outside the buttons themselves; the code under test keeps 14 px more around
    // each button.
    const free = places
      .map((place) => pixelOf(shown, place))
      .filter(({ x, y }) => others.every((b) => x < b.left || x > b.right || y < b.top || y > b.bottom));
    return { zoom: shown.zoom, freeCorners: free.length };
  };
  // Centred, the box would run from 95 to 265 across and from 180 to 330 down, with its lower
  // right corner under the button at 228, 310. Moving it up by 40 px is the shortest step that
  // frees it, so the zoom can stay.
  expect(show(170, 150)).toEqual({ zoom: 16, freeCorners: 4 });
  // As high as the ground.
  expect(show(100, 273, [])).toEqual({ zoom: 16, freeCorners: 4 });
  // Only where no other place is left.
  expect(show(170, 150, [...buttons, ...more])).toEqual({ zoom: 15, freeCorners: 4 });
});

test('who looks at a detail of a property goes on looking at it beside a panel', () => {
  const view = { ...window, lat: -15, lon: -48, zoom: 18 };
  const places = [
    { lat: -15.01, lon: -48.01 },
    { lat: -14.99, lon: -47.99 },
  ];
  const box = boxOfPlaces(places);
  const free = { left: 0, top: 60, right: 390, bottom: 360 };
  const detail = frameOrKeepDetail(view, box, free);
  // The whole box would fit at zoom 14. A view more than one level nearer, centred within the box
  // and not showing all of it, keeps its zoom.
  expect(detail.zoom).toBe(18);
  expect(pixelOf(detail, view)).toMatchObject({ x: expect.closeTo(195, 3), y: expect.closeTo(210, 3) });
  const whole = frameOrKeepDetail({ ...view, zoom: 14 }, box, free);
  for (const { x, y } of places.map((place) => pixelOf(whole, place))) {
    expect(x > 0 && x < 390 && y > 60 && y < 360).toBe(true);
  }
  // All of it was in sight: no detail, however little ground a large panel leaves.
  expect(frameOrKeepDetail({ ...view, zoom: 14 }, box, { ...free, bottom: 150 }).zoom).toBe(12);
});

test('a box is shown whole, never nearer than 18 and never farther than 11', () => {
  // A span of zero is raised to a tiny least one, so a single place gets the nearest zoom.
  expect(fitZoomForSpan(0, 0, -15, 390, 844)).toBe(18);
  expect(fitZoomForSpan(9, 9, -15, 390, 844)).toBe(11);
  // 80 % of the width at zoom 13 is 0.0535 degrees.
  expect(fitZoomForSpan(0.0535, 0, -15, 390, 844)).toBe(13);
  expect(fitZoomForSpan(0.0536, 0, -15, 390, 844)).toBe(12);
});
