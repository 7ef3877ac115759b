/*
 * Checks the numbers behind the compass sheet: the sun's place and times, the heading taken from
 * an orientation event, and its correction to true north. The functions get plain values, so no
 * sensor is needed, and the instants are fixed in UTC.
 */
import { expect, test } from 'vitest';
import { headingFromOrientation } from '../../platform/device/deviceHeading';
import { computeSunPosition, computeSunTimes } from './sun';
import { toTrueHeading } from './useTrueHeading';

test('the sun over Brasília and over the equator', () => {
  const brasilia = [-15.78, -47.93] as const;
  // Noon by the clock in Brasília. The sun transits only at 15:14:51 UTC, so it still stands 5.0°
  // east of north.
  const noon = new Date('2024-06-21T15:00:00Z');
  const sun = computeSunPosition(noon, ...brasilia);
  expect([sun.azimuth, sun.altitude].map((angle) => angle.toFixed(1))).toEqual(['5.0', '50.6']);
  const equator = computeSunPosition(new Date('2024-03-20T12:00:00Z'), 0, 0);
  expect(equator.azimuth).toBeCloseTo(90.45, 1);
  expect(equator.altitude).toBeCloseTo(88.04, 1);
  const { solarNoon, sunrise, sunset } = computeSunTimes(noon, ...brasilia);
  expect(Math.round(solarNoon.getTime() / 1000)).toBe(Date.UTC(2024, 5, 21, 15, 14, 51) / 1000);
  // The almanac of that day: 6:38 and 17:49 in Brasília.
  expect(sunrise!.toISOString().slice(11, 16)).toMatch(/^09:3\d$/);
  expect(sunset!.toISOString().slice(11, 16)).toMatch(/^20:(49|5\d)$/);
  expect(computeSunTimes(noon, 80, 0)).toMatchObject({ sunrise: null, sunset: null });
});

// Alpha grows anticlockwise, so 90 becomes 360 − 90 = 270. A webkitCompassHeading is clockwise
// already and is only brought into range; when it is NaN, alpha is used.
test.each([
  [{ absolute: true, alpha: 90 }, 270],
  [{ webkitCompassHeading: -10 }, 350],
  [{ webkitCompassHeading: Number.NaN, absolute: true, alpha: 0 }, 0],
  [{ absolute: false, alpha: 90 }, null],
])('orientation %o is heading %s', (event, heading) => {
  expect(headingFromOrientation(event)).toBe(heading);
});

test('on a phone that lies on its left side the picture faces right of where the phone points', () => {
  // 360 − 30 + 90 = 420, which wraps to 60.
  expect(headingFromOrientation({ absolute: true, alpha: 30 }, 90)).toBe(60);
  expect(headingFromOrientation({ webkitCompassHeading: 45 }, 270)).toBe(315);
});

test('a compass is corrected for the place: true north lies right of the needle in Brazil', () => {
  // The published declinations for 2027 are about 22° west in Recife's south and 15° west in Rio Grande do Sul.
  const recife = toTrueHeading(0, { lat: -8.05, lon: -34.9 });
  const portoAlegre = toTrueHeading(0, { lat: -30.03, lon: -51.22 });
  // A declination to the west is negative, so a needle at 0 wraps to about 338, not −22.
  expect(recife).toBeGreaterThan(336);
  expect(recife).toBeLessThan(340);
  expect(portoAlegre).toBeGreaterThan(340);
  expect(portoAlegre).toBeLessThan(346);
});
