import { sidesOf } from '../../core/geometry/ring';
import { squaredDistanceToSegment } from '../../core/geometry/segment';
import type { SurveyPoint } from '../../core/records';

export type PlaneCorner = Pick<SurveyPoint, 'e' | 'n'>;

/** Earlier versions put the ends of a cut up to some centimetres elsewhere. */
const movedCornerM = 0.03;
/** So far beside a side a corner still stands on it. */
const besideM = 0.1;

export function isSameCorner(a: PlaneCorner, b: PlaneCorner): boolean {
  return Math.abs(a.e - b.e) < movedCornerM && Math.abs(a.n - b.n) < movedCornerM;
}

export function isAmong(corners: readonly PlaneCorner[], corner: PlaneCorner): boolean {
  return corners.some((other) => isSameCorner(other, corner));
}

/** The side of the ring on which a corner stands, as the index of its first end; -1 when it stands on none. */
export function findSideOf(ring: readonly PlaneCorner[], { e, n }: PlaneCorner): number {
  const places = ring.map((corner) => ({ x: corner.e, y: corner.n }));
  const squared = sidesOf(places).map((side) => squaredDistanceToSegment(e, n, ...side));
  const nearest = Math.min(...squared);
  return nearest < besideM ** 2 ? squared.indexOf(nearest) : -1;
}

/** The corners as documents print them, in an order that doesn't depend on where the ring begins. */
export function describeGround(points: readonly PlaneCorner[]): string {
  return points
    .map(({ e, n }) => `${e.toFixed(3)} ${n.toFixed(3)}`)
    .sort()
    .join('; ');
}

export function readGround(description: string): PlaneCorner[] {
  return description.split('; ').map((corner) => {
    const [e = Number.NaN, n = Number.NaN] = corner.split(' ').map(Number);
    return { e, n };
  });
}

/**
 * Whether these are the corners of the ring. A lot keeps its ground when a neighbour that is divided again gives it a corner
 * on a side, or takes one back.
 */
export function isGroundOf(ring: readonly PlaneCorner[], corners: readonly PlaneCorner[]): boolean {
  const shared = ring.filter((corner) => isAmong(corners, corner));
  const standsOn = (outline: readonly PlaneCorner[]) => (corner: PlaneCorner) =>
    findSideOf(outline, corner) >= 0;
  return shared.length >= 3 && ring.every(standsOn(shared)) && corners.every(standsOn(ring));
}
