/*
 * Pins that short notation doubles each digit and that a darkened 127.5 rounds to 128, hex 80.
 */
import { expect, test } from 'vitest';
import { darkenColor, hexToRgb } from './hexColor';

test('short and long notations are read alike', () => {
  expect(hexToRgb('#0f8')).toEqual([0, 255, 136]);
  expect(darkenColor('#fff', 0.5)).toBe('#808080');
  expect(darkenColor('#00ff88', 0.5)).toBe('#008044');
});
