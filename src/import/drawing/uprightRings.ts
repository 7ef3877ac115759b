import { type PlanePoint, sidesOf } from '../../core/geometry/ring';

/** How far a side may lean, as a share of its length, and still run along the sheet. */
const uprightLean = 0.001;

/** Whether a side runs along the sheet's edges, as those of frames, tables and grids do. */
export function isUpright(from: PlanePoint, to: PlanePoint): boolean {
  const dx = Math.abs(to.x - from.x);
  const dy = Math.abs(to.y - from.y);
  return Math.min(dx, dy) <= uprightLean * Math.max(dx, dy);
}

/** Whether a ring runs along the sheet's edges all around. */
export const isUprightRing = (ring: readonly PlanePoint[]) =>
  sidesOf(ring).every(([from, to]) => isUpright(from, to));

export const isUprightRectangle = (ring: readonly PlanePoint[]) => ring.length === 4 && isUprightRing(ring);
