import { boxOfRings } from '../../src/core/earth/lonLatBox.ts';
import { closeRing, signedRingArea } from '../../src/core/geometry/ring.ts';
import type { LonLatBox } from '../../src/core/records';
import { type Position, toLonLat } from './plane.ts';

/** What all services know of a place: its ring, the box around it and how large it is. */

export interface Area {
  /** Closed and counter-clockwise, in degrees. */
  ring: Position[];
  box: LonLatBox;
  areaHa: number;
}

export const middleOf = ([west, south, east, north]: LonLatBox): Position => [
  (west + east) / 2,
  (south + north) / 2,
];

/** From the place's corners on the plane. */
export function describeArea(planeRing: Position[]): Area {
  const areaM2 = signedRingArea(planeRing.map(([x, y]) => ({ x, y })));
  const ring = closeRing(planeRing.map(toLonLat));
  if (areaM2 < 0) ring.reverse();
  return { ring, box: boxOfRings([ring]), areaHa: Math.round(Math.abs(areaM2)) / 10_000 };
}
