import { expect, test } from 'vitest';
import { computeBearing, normalizeDegrees } from './greatCircle';

test.each([
  ['north', { lat: -15, lon: -47 }, 0],
  ['east', { lat: -16, lon: -46 }, 90],
  ['south', { lat: -17, lon: -47 }, 180],
  ['west', { lat: -16, lon: -48 }, 270],
])('a bearing to the %s', (_, to, expected) => {
  expect(Math.abs(computeBearing({ lat: -16, lon: -47 }, to) - expected)).toBeLessThan(0.15);
});

test('directions a hair west of north stay below the full circle', () => {
  expect(normalizeDegrees(-1e-15)).toBe(0);
  expect(normalizeDegrees(725)).toBe(5);
});
