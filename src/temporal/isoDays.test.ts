/*
 * Checks that timestamps, day-first dates, compact dates and milliseconds all become one ISO day,
 * and words become empty.
 */
import { expect, test } from 'vitest';
import { readIsoDay } from './isoDays';

test.each([
  ['2024-03-07T10:00:00', '2024-03-07'],
  ['07/03/2024 10:00', '2024-03-07'],
  ['20240307', '2024-03-07'],
  ['2024/03/07', '2024-03-07'],
  ['1709805600000', '2024-03-07'],
  ['março de 2024', ''],
])('the day of %s is %s', (text, day) => {
  expect(readIsoDay(text)).toBe(day);
});
