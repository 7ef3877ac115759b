/*
 * Checks which texts pass as vertex names and which read as measures, remarks or long numbers. The
 * padded last case has 25 characters, one over the limit.
 */
import { expect, test } from 'vitest';
import { isPlausibleVertexName } from './plausibleNames';

test.each(['M-01', 'P12', 'V7', '123', 'ABC', 'CFXT-M-0453'])('%s can be a vertex name', (text) => {
  expect(isPlausibleVertexName(text)).toBe(true);
});

test.each([
  '',
  'ABCD',
  'ÁÉ',
  '1234',
  '12,5',
  '-3.5',
  '25 m',
  'P3M',
  '3 ha',
  'A=3',
  "45°12'",
  '100 m²',
  'M-'.padEnd(25, '0'),
])('"%s" is no vertex name', (text) => {
  expect(isPlausibleVertexName(text)).toBe(false);
});
