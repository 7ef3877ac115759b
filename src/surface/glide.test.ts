/*
 * Pins down by numbers which releases set the ground gliding, and how far and how long.
 */
import { expect, test } from 'vitest';
import { planGlide } from './glide';

test('a slow release leaves the ground where it is', () => {
  expect(planGlide(undefined)).toBeUndefined();
  // The speed is 224, of which 0.3 is left: 67 pixels a second, below the 80 that a glide needs.
  expect(planGlide({ vx: 200, vy: 100 })).toBeUndefined();
});

test('the ground slows down evenly in the finger’s direction, however fast that was', () => {
  const { seconds, travelAfter } = planGlide({ vx: -600, vy: 800 })!;
  expect(seconds).toBeCloseTo(0.4);
  // Three quarters of the way lie in the first half of the time.
  expect(travelAfter(seconds / 2).dy / travelAfter(seconds).dy).toBeCloseTo(0.75);
  expect(travelAfter(seconds)).toEqual({ dx: expect.closeTo(-36), dy: expect.closeTo(48) });
  expect(planGlide({ vx: 0, vy: 90_000 })!.seconds).toBeCloseTo(1400 / 750);
});
