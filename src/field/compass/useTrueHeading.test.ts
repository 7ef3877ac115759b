/*
 * Checks how an orientation event becomes a heading clockwise from north, how the turn of the
 * screen is added, and how a place's declination shifts it to true north.
 */
import { expect, test } from 'vitest';
import { headingFromOrientation } from '../../platform/device/deviceHeading';
import { toTrueHeading } from './useTrueHeading';

// The last case is null because an alpha that isn't absolute has no fixed tie to north.
test.each([
  [{ absolute: true, alpha: 90 }, 270],
  [{ webkitCompassHeading: -10 }, 350],
  [{ webkitCompassHeading: Number.NaN, absolute: true, alpha: 0 }, 0],
  [{ absolute: false, alpha: 90 }, null],
])('orientation %o is heading %s', (event, heading) => {
  expect(headingFromOrientation(event)).toBe(heading);
});

test('on a phone that lies on its left side the picture faces right of where the phone points', () => {
  expect(headingFromOrientation({ absolute: true, alpha: 30 }, 90)).toBe(60);
  // 45 + 270 = 315: the screen's angle is added, not subtracted.
  expect(headingFromOrientation({ webkitCompassHeading: 45 }, 270)).toBe(315);
});

test('a compass is corrected for the place: true north lies right of the needle in Brazil', () => {
  // The published declinations for 2027 are about 22° west in Recife's south and 15° west in Rio Grande do Sul.
  const recife = toTrueHeading(0, { lat: -8.05, lon: -34.9 });
  const portoAlegre = toTrueHeading(0, { lat: -30.03, lon: -51.22 });
  expect(recife).toBeGreaterThan(336);
  expect(recife).toBeLessThan(340);
  expect(portoAlegre).toBeGreaterThan(340);
  expect(portoAlegre).toBeLessThan(346);
});
