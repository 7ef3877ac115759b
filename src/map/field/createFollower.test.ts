/*
 * Checks when the follower moves the map and when it leaves it alone, on a real surface with a
 * simulated clock. `followWalk` builds the surface and the follower, and the tests alternate steps
 * of the surveyor with drags, turns and holds of the map.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { createSurface } from '../../surface/surface';
import { panBy } from '../../surface/view';
import { createFollower } from './createFollower';

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

/** A map that follows a surveyor who walks east and west. */
function followWalk() {
  vi.useFakeTimers();
  vi.stubGlobal('requestAnimationFrame', (tell: () => void) => setTimeout(tell, 16));
  // `clearTimeout` is taken here by value, so the fake timers must be installed before. Otherwise
  // the real function would be kept and could not cancel a simulated frame.
  vi.stubGlobal('cancelAnimationFrame', clearTimeout);
  const surface = createSurface(
    { lat: -10, lon: -50, zoom: 17, width: 390, height: 844 },
    { min: 4, max: 20 },
  );
  // The whole view counts as free ground, so the position belongs in its very middle, which
  // `walkTo` relies on.
  const { follow, stop } = createFollower(surface, () => {
    const { width, height } = surface.latest();
    return { left: 0, top: 0, right: width, bottom: height };
  });
  /** Returns whether the map went along. */
  const walkTo = (lon: number, leastZoom = 0) => {
    follow({ center: { lat: -10, lon }, leastZoom });
    // Enough for the frame of 16 ms in which the follower moves the map.
    vi.advanceTimersByTime(1000);
    return Math.abs(surface.latest().lon - lon) < 1e-6;
  };
  return { surface, follow, stop, walkTo };
}

test('the map follows the surveyor, but not for a while after he looked elsewhere', () => {
  const { surface, walkTo } = followWalk();
  const look = () => {
    surface.move(panBy(surface.latest(), 200, 0));
    vi.advanceTimersByTime(1000);
  };
  look();
  // Asked for: at once, and from then on.
  expect(walkTo(-50.001, 16)).toBe(true);
  expect(walkTo(-50.002)).toBe(true);
  look();
  // Little more than a second has passed since the drag, less than the 12 seconds for looking
  // around.
  expect(walkTo(-50.003)).toBe(false);
  look();
  // Long after the map was moved.
  vi.advanceTimersByTime(60_000);
  expect(walkTo(-50.004)).toBe(true);
});

test('the map goes on following when the phone is turned', () => {
  const { surface, walkTo } = followWalk();
  expect(walkTo(-50.001, 16)).toBe(true);
  surface.resize(844, 390);
  vi.advanceTimersByTime(1000);
  expect(walkTo(-50.002)).toBe(true);
});

test('the map stays where it is under fingers that zoom or drag a corner', () => {
  const { surface, walkTo } = followWalk();
  expect(walkTo(-50.001, 16)).toBe(true);
  surface.hold(true);
  vi.advanceTimersByTime(60_000);
  // The minute alone would be long enough, but a request that meets a held map starts the wait
  // anew.
  expect(walkTo(-50.002)).toBe(false);
});

test('a closed map is moved no more', () => {
  const { surface, follow, stop } = followWalk();
  const before = surface.latest();
  follow({ center: { lat: -10, lon: -50.001 }, leastZoom: 16 });
  stop();
  // Past both the requested frame and the rest after 3 seconds.
  vi.advanceTimersByTime(10_000);
  expect(surface.latest()).toBe(before);
});
