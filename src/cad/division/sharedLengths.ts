import { type PlanePoint, sidesOf } from '../../core/geometry/ring';
import { distanceBetween } from '../../core/geometry/segment';
import type { Side } from './ringLevels';

/** How many metres of each side of a ring lie along a line, at most so far beside it. */
export function listSharedLengths(ring: readonly PlanePoint[], [from, to]: Side, besideM: number): number[] {
  const lengthM = distanceBetween(from, to);
  if (!(lengthM > 0)) return [];
  const [ux, uy] = [(to.x - from.x) / lengthM, (to.y - from.y) / lengthM];
  const places = ring.map(({ x, y }) => {
    const along = (x - from.x) * ux + (y - from.y) * uy;
    return {
      isBeside: Math.abs((x - from.x) * uy - (y - from.y) * ux) <= besideM,
      alongM: Math.min(lengthM, Math.max(0, along)),
    };
  });
  return sidesOf(places).map(([start, end]) =>
    start.isBeside && end.isBeside ? Math.abs(end.alongM - start.alongM) : 0,
  );
}
