/*
 * Checks that the 'lots' layer is on without a survey feature and off with one, division.isOpen
 * being false both times.
 */
import { expect, test } from 'vitest';
import type { MapGroups } from './groups';
import { layers } from './layers';

test.each([
  ['stand on the map', undefined, true],
  ['take no taps from a review of the years', { id: 'farm' }, false],
])('applied lots %s', (_, feature, isShown) => {
  const map = { division: { layer: {}, isOpen: false }, survey: { feature } } as unknown as MapGroups;
  expect(layers.find(({ id }) => id === 'lots')?.isOn?.(map)).toBe(isShown);
});
