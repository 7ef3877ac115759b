/*
 * Checks near-duplicates, a closed ring and one that shrinks to a point.
 */
import { expect, it } from 'vitest';
import { cleanLotRing } from './cleanLotRing';

it('drops repeated vertices and the closing one', () => {
  const [a, b, c] = [
    { lat: -15, lon: -50 },
    { lat: -15, lon: -49.9 },
    { lat: -15.1, lon: -49.9 },
  ];
  // Half the tolerance south of b, so b stands for both.
  const near = { lat: -15.00000005, lon: -49.9 };
  expect(cleanLotRing([a!, b!, near, c!, a!])).toEqual([a, b, c]);
  expect(cleanLotRing([a!, a!, a!])).toEqual([a]);
});
