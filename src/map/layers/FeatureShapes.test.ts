/*
 * Checks `buildFeatureStyle` for a pale, a dark and a selected colour.
 */
import { expect, test } from 'vitest';
import { buildFeatureStyle } from './FeatureShapes';

test('pale outlines are darkened so that they show on bright ground', () => {
  // White counts as fully pale, so the fill's alpha is 0.32 × 255, about 82 or hex 52, and the
  // width 1.2 + 0.5.
  expect(buildFeatureStyle('#ffffff', { preview: true })).toEqual({
    fill: '#ffffff52',
    stroke: '#949494',
    strokeWidth: 1.7,
    strokeOpacity: 0.8600000000000001,
  });
  expect(buildFeatureStyle('#b45309')).toMatchObject({
    stroke: '#b45309',
    strokeWidth: 1.6,
    strokeOpacity: 0.92,
  });
  expect(buildFeatureStyle('#b45309', { selected: true })).toMatchObject({
    fill: '#b4530955',
    strokeWidth: 2.6,
  });
});
