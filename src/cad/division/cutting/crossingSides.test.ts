/*
 * Checks on small rings, given in metres, that only sides which truly pass through each other
 * count as crossing, not those that touch or coincide.
 */
import { expect, it } from 'vitest';
import { utmToLatLon } from '../../../core/systems/utmCoordinates';
import { hasCrossingSides } from './crossingSides';

// The lot over a bay has the side from (20, 9) to (10, 9) twice. Corners on another side's line
// have no hand, so the product of hands is 0 and not negative.
it.each<[string, boolean, [x: number, y: number][]]>([
  [
    'a triangle',
    false,
    [
      [0, 0],
      [9, 0],
      [0, 9],
    ],
  ],
  [
    'a square',
    false,
    [
      [0, 0],
      [9, 0],
      [9, 9],
      [0, 9],
    ],
  ],
  [
    'corners in a wrong order',
    true,
    [
      [0, 0],
      [9, 9],
      [9, 0],
      [0, 9],
    ],
  ],
  [
    'a long side through a far one',
    true,
    [
      [0, 0],
      [50, 0],
      [50, 20],
      [40, 20],
      [40, -5],
      [30, 30],
      [0, 30],
    ],
  ],
  [
    'a lot over a bay, there and back',
    false,
    [
      [0, 0],
      [30, 0],
      [30, 9],
      [20, 9],
      [10, 9],
      [10, 5],
      [20, 5],
      [20, 9],
      [10, 9],
      [0, 9],
    ],
  ],
])('%s', (_, isCrossing, corners) => {
  // The function takes geographic places, so the metres are laid out around a UTM point first.
  const ring = corners.map(([x, y]) => utmToLatLon(500_000 + x, 8_000_000 + y, '22S'));
  expect(hasCrossingSides(ring)).toBe(isCrossing);
});
