import { pairsOf } from './lists.ts';
import { type Position, toLonLat } from './plane.ts';
import { closeRing } from './rings.ts';

/** What all services know of a place: its ring, the box around it and how large it is. */

/** West, south, east and north end. */
export type Box = [number, number, number, number];

export interface Area {
  /** Closed and counter-clockwise, in degrees. */
  ring: Position[];
  box: Box;
  areaHa: number;
}

export function boxOf(positions: Position[]) {
  const box: Box = [Infinity, Infinity, -Infinity, -Infinity];
  for (const [x, y] of positions) {
    if (x < box[0]) box[0] = x;
    if (y < box[1]) box[1] = y;
    if (x > box[2]) box[2] = x;
    if (y > box[3]) box[3] = y;
  }
  return box;
}

export const middleOf = ([west, south, east, north]: Box): Position => [
  (west + east) / 2,
  (south + north) / 2,
];

export const boxesMeet = (a: Box, b: Box) => a[0] <= b[2] && a[2] >= b[0] && a[1] <= b[3] && a[3] >= b[1];

/** Positive for a ring that runs counter-clockwise. */
function signedAreaOf(ring: Position[]) {
  let doubled = 0;
  for (const [[x, y], [nextX, nextY]] of pairsOf(closeRing(ring))) doubled += x * nextY - nextX * y;
  return doubled / 2;
}

/** What the services know of a place. */
export function describeArea(planeRing: Position[]): Area {
  const areaM2 = signedAreaOf(planeRing);
  const ring = closeRing(planeRing.map(toLonLat));
  if (areaM2 < 0) ring.reverse();
  return { ring, box: boxOf(ring), areaHa: Math.round(Math.abs(areaM2)) / 10_000 };
}
