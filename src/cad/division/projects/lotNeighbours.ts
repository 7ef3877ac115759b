import { areBoxesApart, findBox, type PlanePoint, sidesOf } from '../../../core/geometry/ring';
import { distanceBetween } from '../../../core/geometry/segment';
import type { LatLon } from '../../../core/records';
import { type BoundaryFacts, joinBoundaries } from '../../../core/survey/confrontantes';
import { isSamePoint, localProjection, type Side } from '../cutting/divisionFrame';
import { listSharedLengths } from '../cutting/frontage';

/** The corners of a cut stand on whole millimetres, a little beside the sides that they end on. */
const besideM = 0.1;
/** Lots that touch for less only meet in a corner. */
const leastSharedM = 0.2;

/** Who lies beyond a side along the road that the lots open on. */
export const roadAsNeighbour = 'Estrada / via de acesso';

/** Tells which lots lie beyond a side of a lot: of one that was divided again there can be several. */
export function createNeighbourFinder(
  rings: readonly (readonly LatLon[])[],
): (lot: number, side: number) => number[] {
  const first = rings.flat()[0];
  if (!first) return () => [];
  const { fwd } = localProjection(first);
  const lots = rings.map((ring) => {
    const points = ring.map(fwd);
    const sides = sidesOf(points);
    return { sides, boundary: sides.filter((side) => !isWayBetweenParts(side, sides)), box: findBox(points) };
  });
  return (lot, side) => {
    const ends = lots[lot]?.sides[side];
    if (!ends) return [];
    const box = findBox(ends);
    return lots.flatMap((other, index) => {
      const isBeside =
        index !== lot && !areBoxesApart(other.box, box, besideM) && sharesSide(other.boundary, ...ends);
      return isBeside ? [index] : [];
    });
  };
}

/** A side of the tract and what lies beyond it. */
export interface TractSide extends BoundaryFacts {
  from: LatLon;
  to: LatLon;
}

/** Tells what lies beyond a lot's side that runs on the tract's own boundary; nothing where that is unknown. */
export function createOuterNeighbourFinder(
  sides: readonly TractSide[],
): (ends: readonly [from: LatLon, to: LatLon]) => BoundaryFacts {
  const [first] = sides;
  if (!first) return () => joinBoundaries([]);
  const { fwd } = localProjection(first.from);
  const known = sides.map((side) => ({ side, ends: [fwd(side.from), fwd(side.to)] as const }));
  return ([from, to]) => {
    const [start, end] = [fwd(from), fwd(to)];
    return joinBoundaries(known.flatMap(({ side, ends }) => (sharesSide([ends], start, end) ? side : [])));
  };
}

/** A lot in parts has land on neither side of the line that joins them, which its ring runs there and back. */
const isWayBetweenParts = ([from, to]: Side, sides: readonly Side[]) =>
  sides.some(([start, end]) => isSamePoint(start, to) && isSamePoint(end, from));

function sharesSide(sides: readonly Side[], from: PlanePoint, to: PlanePoint): boolean {
  const own: Side = [from, to];
  const lengthM = distanceBetween(from, to);
  const leastM = Math.min(leastSharedM, lengthM / 2);
  return sides.some((other) => {
    // Measured along the longer one: the line of a short side, drawn on, soon leaves the boundary that it is part of.
    const [short, long] = distanceBetween(...other) > lengthM ? [own, other] : [other, own];
    return listSharedLengths(short, long, besideM).some((sharedM) => sharedM > leastM);
  });
}
