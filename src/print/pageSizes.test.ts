/*
 * Checks page width less both margins: 595.28 − 2 × 42 = 511.28 upright, 841.89 − 84 = 757.89
 * landscape.
 */
import { expect, test } from 'vitest';
import { computeContentWidth } from './pageSizes';

test('the content is as wide as the margins leave it', () => {
  expect(computeContentWidth()).toBeCloseTo(511.28);
  expect(computeContentWidth(44)).toBeCloseTo(507.28);
  expect(computeContentWidth('landscape')).toBeCloseTo(757.89);
});
