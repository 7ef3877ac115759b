import { likenessOfGround } from '../../../core/geometry/commonGround';
import { areBoxesApart, beginRingAt, findBox, sidesOf, valueAround } from '../../../core/geometry/ring';
import { computeSideDistance, signedRingAreaEn } from '../../../core/geometry/ringGeometry';
import type { ImportedBoundary, SurveyPoint } from '../../../core/records';
import {
  type BoundaryFacts,
  boundaryPairKey,
  indexBoundaries,
  joinBoundaries,
} from '../../../core/survey/confrontantes';

/** Land that is divided anew, or whose outline was corrected: which of it is the same as before. */

export type PlaneCorner = Pick<SurveyPoint, 'e' | 'n'>;

/** Corners that were corrected change the ground by less, another number of lots by more. */
const leastLikeness = 0.95;

export const toPlanePoints = (corners: readonly PlaneCorner[]) => corners.map(({ e, n }) => ({ x: e, y: n }));

export function isSameGround(one: readonly PlaneCorner[], other: readonly PlaneCorner[]): boolean {
  const [a, b] = [toPlanePoints(one), toPlanePoints(other)];
  return !areBoxesApart(findBox(a), findBox(b)) && likenessOfGround(a, b) > leastLikeness;
}

/** The corners as documents print them, in an order that doesn't depend on where the ring begins. */
export function describeGround(points: readonly PlaneCorner[]): string {
  return points
    .map(({ e, n }) => `${e.toFixed(3)} ${n.toFixed(3)}`)
    .sort()
    .join('; ');
}

/** Metres. A corner that is corrected by more is another one; its sides are still the same. */
const mostCorrectedM = 2;

interface FollowedCorner<Corner> {
  /** The corner that it was before. */
  was?: Corner;
  /** The sides of the former outline that the side to the next corner runs along. */
  along: [from: Corner, to: Corner][];
}

/** The corners of an outline, with what they were in the one before. */
export function followCorners<Corner extends PlaneCorner>(
  former: readonly Corner[],
  now: readonly PlaneCorner[],
): FollowedCorner<Corner>[] {
  const ring = turnAlike(former, now);
  let next = 0;
  const same = now.map((corner, i) => {
    // Most follow one another where they were: a river has too many corners to compare each with all.
    const isNext = computeSideDistance(valueAround(ring, next), corner) === 0;
    const index = isNext ? next % ring.length : findNearest(ring, corner);
    const isNear = isNext || computeSideDistance(ring[index]!, corner) < mostCorrectedM;
    next = index + 1;
    return isNear && (isNext || findNearest(now, ring[index]!) === i) ? index : undefined;
  });
  const first = Math.max(
    0,
    same.findIndex((index) => index !== undefined),
  );
  // Between corners that stayed, others follow one another as before. What there are more of was added.
  const places = [same[first] ?? findNearest(ring, now[first]!)];
  const stayed = new Set([...same, places[0]]);
  for (let i = 1; i < now.length; i++) {
    const last = places.at(-1)!;
    const behind = (last + 1) % ring.length;
    places.push(valueAround(same, first + i) ?? (stayed.has(behind) ? last : behind));
  }
  const sides = sidesOf(ring);
  return sidesOf(beginRingAt(places, places.length - first)).map(([from, to], i) => {
    const count = Math.max(1, (to - from + ring.length) % ring.length);
    const along = Array.from({ length: count }, (_, k) => valueAround(sides, from + k));
    return { was: same[i] === undefined ? undefined : ring[same[i]], along };
  });
}

/** A ring in the direction of another one. */
export const turnAlike = <Corner extends PlaneCorner>(
  ring: readonly Corner[],
  other: readonly PlaneCorner[],
) => (signedRingAreaEn(ring) * signedRingAreaEn(other) < 0 ? ring.toReversed() : ring);

/** The index of the nearest corner. */
export function findNearest(corners: readonly PlaneCorner[], { e, n }: PlaneCorner): number {
  let [nearest, least] = [0, Number.POSITIVE_INFINITY];
  corners.forEach((corner, index) => {
    const squared = (corner.e - e) ** 2 + (corner.n - n) ** 2;
    if (squared < least) [nearest, least] = [index, squared];
  });
  return nearest;
}

/** What was known of a former outline's sides, by the sides of the present one; nothing where a part was unknown. */
export function carryBoundaries(
  former: readonly Pick<SurveyPoint, 'id' | 'e' | 'n'>[],
  boundaries: readonly ImportedBoundary[],
  now: readonly PlaneCorner[],
): (BoundaryFacts | undefined)[] {
  const known = indexBoundaries(boundaries);
  return followCorners(former, now).map(({ along }) => {
    const sides = along.flatMap(([from, to]) => known.get(boundaryPairKey(from.id, to.id) ?? '') ?? []);
    return sides.length === along.length ? joinBoundaries(sides) : undefined;
  });
}

/** What lies beyond the sides of a ring, by the ids of their ends. */
export const nameEnds = (
  sides: readonly (BoundaryFacts | undefined)[],
  ring: readonly Pick<SurveyPoint, 'id'>[],
): ImportedBoundary[] =>
  sidesOf(ring).map(([from, to], i) => ({ ...sides[i], fromPointId: from.id, toPointId: to.id }));
