/*
 * Pins the sun calculations to known instants in Brasília, on the equator near an equinox, and at
 * latitude 80 in June, where the sun doesn't set and both times are null.
 */
import { expect, test } from 'vitest';
import { computeSunPosition, computeSunTimes } from './sun';

test('the sun over Brasília and over the equator', () => {
  const brasilia = [-15.78, -47.93] as const;
  const noon = new Date('2024-06-21T15:00:00Z');
  const sun = computeSunPosition(noon, ...brasilia);
  expect([sun.azimuth, sun.altitude].map((angle) => angle.toFixed(1))).toEqual(['5.0', '50.6']);
  const equator = computeSunPosition(new Date('2024-03-20T12:00:00Z'), 0, 0);
  expect(equator.azimuth).toBeCloseTo(90.45, 1);
  expect(equator.altitude).toBeCloseTo(88.04, 1);
  const { solarNoon, sunrise, sunset } = computeSunTimes(noon, ...brasilia);
  // Compared in whole seconds, since the day arithmetic in floating point leaves stray
  // milliseconds.
  expect(Math.round(solarNoon.getTime() / 1000)).toBe(Date.UTC(2024, 5, 21, 15, 14, 51) / 1000);
  // The almanac of that day: 6:38 and 17:49 in Brasília.
  expect(sunrise!.toISOString().slice(11, 16)).toMatch(/^09:3\d$/);
  expect(sunset!.toISOString().slice(11, 16)).toMatch(/^20:(49|5\d)$/);
  expect(computeSunTimes(noon, 80, 0)).toMatchObject({ sunrise: null, sunset: null });
});
