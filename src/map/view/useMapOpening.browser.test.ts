/*
 * Checks that a requested place is taken once and expires, and that the hook frames the drawn
 * ground again once a late bar covers it. The framing test holds back openFieldTools and keeps its
 * own view, so the order of events is fixed.
 */
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { mapFlyToKey, requestMapFlyTo } from '../../farm/mapFlyTo';
import { openFieldTools } from '../../field/track/openFieldTools';
import type { Surface } from '../../surface/surface';
import { pixelOf, type SurfaceView } from '../../surface/view';
import { takeFlyToRequest, useMapOpening } from './useMapOpening';

vi.mock('../../field/track/openFieldTools', { spy: true });

afterEach(() => vi.useRealTimers());

test('a place that another screen asks for is shown once, and only within a minute', () => {
  // Also fakes Date, against which the age of a request is measured: 61 seconds exceed the limit
  // of 60.
  vi.useFakeTimers();
  requestMapFlyTo({ lat: -2, lon: -48 }, 16);
  expect(takeFlyToRequest()).toEqual({ lat: -2, lon: -48, zoom: 16 });
  expect(takeFlyToRequest()).toBeUndefined();
  requestMapFlyTo({ lat: -2, lon: -48 });
  vi.advanceTimersByTime(61_000);
  expect(takeFlyToRequest()).toBeUndefined();
});

test.each(['{', 'null', '{"lat":"x","lon":-48}'])('a damaged request, %s, moves nothing', (text) => {
  localStorage.setItem(mapFlyToKey, text);
  expect(takeFlyToRequest()).toBeUndefined();
});

test.each([
  ['lies free of the bar that a kept track brings later', 0, true],
  ['stays where the user has moved it meanwhile', 0.001, false],
])('the ground that the map opens with %s', async (_, movedDeg, isFree) => {
  // Held open, so that the second framing can't run before the bar is in the page.
  const { promise: opened, resolve: openTools } = Promise.withResolvers<void>();
  vi.mocked(openFieldTools).mockReturnValue(opened);
  const bar = document.createElement('div');
  bar.dataset.mapControl = '';
  bar.style.cssText = 'position: fixed; top: 0; left: 0; width: 360px; height: 300px';
  onTestFinished(() => bar.remove());
  let view = { lat: -2, lon: -48, zoom: 15, width: 360, height: 640 } as SurfaceView;
  const surface = {
    latest: () => view,
    show: (place: SurfaceView, zoom: number) => {
      view = { ...view, lat: place.lat, lon: place.lon, zoom };
    },
  } as unknown as Surface;
  const corners = [-2, -2.02].flatMap((lat) => [-48, -47.99].map((lon) => ({ lat, lon })));
  await renderHook(() => useMapOpening(surface, {}, corners));
  const topOf = () => Math.min(...corners.map((corner) => pixelOf(view, corner).y));
  // Without the bar the ground reaches into its 300 pixels, otherwise the last check would prove
  // nothing.
  expect(topOf()).toBeLessThan(300);
  view = { ...view, lat: view.lat + movedDeg };
  document.body.append(bar);
  openTools();
  // The timeout lets the promise callbacks run first, so the hook has requested its animation
  // frame before the test requests one.
  await new Promise((resolve) => setTimeout(() => requestAnimationFrame(resolve)));
  expect(topOf() > 300).toBe(isFree);
});
