/*
 * Checks `listSideLabels` with three corners, read as a closed ring and as an open line of two,
 * with nothing in the way of the labels.
 */
import { expect, test } from 'vitest';
import { listSideLabels } from './areaSideLabels';

test('sides tell their length and azimuth, none of them upside down, and an open line has no last side', () => {
  const corners = [
    { x: 0, y: 0 },
    { x: 200, y: 0 },
    { x: 200, y: 100 },
  ];
  const positions = [
    { e: 1000, n: 5000 },
    { e: 1400, n: 5000 },
    { e: 1400, n: 4800 },
  ];
  const seen = { left: 0, right: 300, top: -10, bottom: 300 };
  const read = (count: number, area = seen) =>
    listSideLabels({ corners: corners.slice(0, count), positions: positions.slice(0, count) }, area, {
      pins: [],
      boxes: [],
    }).map(({ length, azimuth, angleDeg }) => [length, azimuth, Math.round(angleDeg)]);
  const first = ['400,00 m', `090°00'00"`, 0];
  // The closing side goes 400 m west and 200 m north: √(400² + 200²) = 447.21 m.
  expect(read(3)).toEqual([first, ['200,00 m', `180°00'00"`, 90], ['447,21 m', `296°33'54"`, 27]]);
  expect(read(2)).toEqual([first]);
  // Of the middles (100, 0), (200, 50) and (100, 50) this smaller area holds the second alone.
  expect(read(3, { ...seen, top: 20, left: 150 })).toEqual([['200,00 m', `180°00'00"`, 90]]);
});
