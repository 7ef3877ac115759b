import { expect, it } from 'vitest';
import { formatLotArea } from '../../core/format';
import { cleanLotRing } from './lots';

it('drops repeated vertices and the closing one', () => {
  const [a, b, c] = [
    { lat: -15, lon: -50 },
    { lat: -15, lon: -49.9 },
    { lat: -15.1, lon: -49.9 },
  ];
  const near = { lat: -15.00000005, lon: -49.9 };
  expect(cleanLotRing([a!, b!, near, c!, a!])).toEqual([a, b, c]);
  expect(cleanLotRing([a!, a!, a!])).toEqual([a]);
});

it('writes the area of a lot, or nothing', () => {
  expect(formatLotArea(12_345.4)).toBe('1,23 ha · 12.345 m²');
  expect([formatLotArea(0), formatLotArea(undefined), formatLotArea(Number.NaN)]).toEqual(['', '', '']);
});
