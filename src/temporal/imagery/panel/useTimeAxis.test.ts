/*
 * Checks how the window halves and stays within the dates.
 */
import { expect, test } from 'vitest';
import { findTimeWindow } from './useTimeAxis';

const times = [0, 10, 80];

// At zoom 2 the width is 80 / 4 = 20; centred on 80 it would start at 70, so it moves back to 60.
test.each([
  ['everything at first', 1, 0, 0, 80],
  ['half of it about the selected picture', 1, 1, 0, 40],
  ['nothing after the last picture', 2, 2, 60, 80],
  ['its middle while none is selected', -1, 1, 20, 60],
])('the scale of time shows %s', (_, selectedIndex, zoom, start, end) => {
  expect(findTimeWindow({ times, selectedIndex, zoom })).toEqual({ start, end });
});
