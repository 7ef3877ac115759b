/*
 * Plays a browser that grants the compass only within a tap, and follows two watches through it.
 * The grant is kept in the module, so it outlasts the test that obtained it.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { askForCompass, watchDeviceHeading } from './deviceHeading';

afterEach(() => vi.unstubAllGlobals());

test('the compass turns as soon as a tap asked for it, also what was open before and what opens later', async () => {
  let isWithinTap = false;
  const requestPermission = async () => {
    if (isWithinTap) return 'granted';
    throw new DOMException('requires a user gesture to prompt', 'NotAllowedError');
  };
  vi.stubGlobal('DeviceOrientationEvent', { requestPermission });
  const pointTo = (webkitCompassHeading: number) =>
    window.dispatchEvent(Object.assign(new Event('deviceorientation'), { webkitCompassHeading }));

  const early: number[] = [];
  // Asks outside a tap and is refused without a word; the watch stays in the waiting set.
  const stopEarly = watchDeviceHeading((heading) => early.push(heading));
  pointTo(10);
  expect(early).toEqual([]);

  isWithinTap = true;
  askForCompass();
  // Can be reset at once, since requestPermission reads it before it first yields.
  isWithinTap = false;
  // The listeners are added only after the promise has settled, so the event is sent again until
  // one hears it.
  await vi.waitFor(() => {
    pointTo(20);
    expect(early).toContain(20);
  });

  const later: number[] = [];
  const stopLater = watchDeviceHeading((heading) => later.push(heading));
  stopEarly();
  early.length = 0;
  pointTo(30);
  stopLater();
  pointTo(40);
  expect([early, later]).toEqual([[], [30]]);
});
