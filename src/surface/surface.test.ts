/*
 * Drives a surface without a page: frames are timeouts on a fake clock, so a test decides how much
 * of a glide has passed. Views are compared by identity where it matters that the very same one is
 * still held.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createSurface, planGlide } from './surface';
import { groundAt, panBy, pixelOf } from './view';

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal('requestAnimationFrame', (tell: () => void) => setTimeout(tell, 16));
  // The function is handed over as it is at this moment, so the fake clock has to be installed
  // first.
  vi.stubGlobal('cancelAnimationFrame', clearTimeout);
});

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

const openSurface = () =>
  createSurface({ lat: -10, lon: -50, zoom: 17, width: 390, height: 844 }, { min: 4, max: 20 });

test('components hear of a drag only when it ends, or leaves what was drawn for it', () => {
  const surface = openSurface();
  const onRest = vi.fn();
  surface.onRest(onRest);
  const { stage, resting } = surface;
  const [drawn, before] = [stage(), resting()];
  surface.move(panBy(surface.latest(), 200, 0));
  expect(onRest).not.toHaveBeenCalled();
  // Together 700 pixels, past the 384 that are drawn beyond the view: a new stage is made and
  // listeners hear of it, though nothing has come to rest.
  surface.move(panBy(surface.latest(), 500, 0));
  expect(onRest).toHaveBeenCalledOnce();
  expect(stage()).not.toBe(drawn);
  expect(resting()).toBe(before);
  surface.rest();
  expect(resting()).toBe(surface.latest());
});

test('a pinch ends with the place between the fingers where it was, and within the zooms that there are', () => {
  const surface = openSurface();
  const fingers = { x: 40, y: 700 };
  const held = groundAt(surface.latest(), fingers.x, fingers.y);
  surface.previewPinch({ ...fingers, scale: 16 });
  // Scale 16 is four doublings, from 17 to 21, which the range cuts to 20.
  surface.zoomTo(21, fingers);
  expect(surface.pinch()).toBeUndefined();
  expect(surface.latest().zoom).toBe(20);
  expect(pixelOf(surface.latest(), held).x).toBeCloseTo(fingers.x, 6);
});

test('a released map glides on and comes to rest, unless a finger stops it', () => {
  const surface = openSurface();
  // Starts at 600 pixels a second and lasts 600 / 750 = 0.8 s, so 100 ms fall on the way and 5000
  // beyond its end.
  surface.glide({ vx: 2000, vy: 0 });
  vi.advanceTimersByTime(100);
  const onTheWay = surface.latest();
  expect(onTheWay.lon).toBeLessThan(-50);
  expect(surface.resting().lon).toBe(-50);
  vi.advanceTimersByTime(5000);
  expect(surface.latest().lon).toBeLessThan(onTheWay.lon);
  expect(surface.resting()).toBe(surface.latest());

  surface.glide({ vx: 2000, vy: 0 });
  vi.advanceTimersByTime(100);
  const held = surface.latest();
  // Even a move to the very same view ends the glide, whose next frame would replace it.
  surface.move(held);
  vi.advanceTimersByTime(5000);
  expect(surface.latest()).toBe(held);
});

test('a slow release leaves the ground where it is', () => {
  expect(planGlide(undefined)).toBeUndefined();
  expect(planGlide({ vx: 200, vy: 100 })).toBeUndefined();
});

test('the ground slows down evenly in the finger’s direction, however fast that was', () => {
  const { seconds, travelAfter } = planGlide({ vx: -600, vy: 800 })!;
  // A speed of 1000 leaves 300: 300 / 750 = 0.4 s, and 300 * 0.4 / 2 = 60 pixels, of which -36 go
  // across and 48 down.
  expect(seconds).toBeCloseTo(0.4);
  // Three quarters of the way lie in the first half of the time.
  expect(travelAfter(seconds / 2).dy / travelAfter(seconds).dy).toBeCloseTo(0.75);
  expect(travelAfter(seconds)).toEqual({ dx: expect.closeTo(-36), dy: expect.closeTo(48) });
  expect(planGlide({ vx: 0, vy: 90_000 })!.seconds).toBeCloseTo(1400 / 750);
});
