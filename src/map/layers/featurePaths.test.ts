/*
 * Checks the direction in which `buildPolygonPath` writes each ring, read back from the path text
 * as the sign of its area.
 */
import { expect, test } from 'vitest';
import { signedRingArea } from '../../core/geometry/ring';
import type { LonLat } from '../../core/records';
import { buildPolygonPath } from './featurePaths';

// The outline must come out as 1 and islands as -1, whether a ring was given in its own order or
// reversed.
test('islands run against the shore, however their file turns them, so that water isn’t painted over them', () => {
  const board = { zoom: 12, column: 2048, row: 2048 };
  const square = (size: number): LonLat[] => [
    [0, 0],
    [size, 0],
    [size, -size],
    [0, -size],
    [0, 0],
  ];
  const readPlace = (text: string) => {
    const [x, y] = text.split(' ').map(Number);
    return { x: x!, y: y! };
  };
  // Without M and Z each ring is left as "x y" pairs joined by L.
  const directionsOf = (polygon: LonLat[][]) =>
    buildPolygonPath(polygon, board)
      .match(/[^MZ]+/g)!
      .map((ring) => Math.sign(signedRingArea(ring.split('L').map(readPlace))));
  expect(directionsOf([square(0.2), square(0.1), square(0.05).reverse()])).toEqual([1, -1, -1]);
  expect(directionsOf([square(0.2).reverse(), square(0.1)])).toEqual([1, -1]);
});
