import { type PlanePoint, sidesOf, signedRingArea } from '../../core/geometry/ring';
import { distanceBetween } from '../../core/geometry/segment';

/** Unit vectors along the cuts and across them. */
export interface Directions {
  u: PlanePoint;
  nrm: PlanePoint;
}

export type Side = readonly [from: PlanePoint, to: PlanePoint];

export const dot = (a: PlanePoint, b: PlanePoint) => a.x * b.x + a.y * b.y;
export const areaOf = (ring: readonly PlanePoint[]) => Math.abs(signedRingArea(ring));
export const isSamePoint = (a: PlanePoint, b: PlanePoint) => a.x === b.x && a.y === b.y;

/** How far across the cuts the ring reaches. */
export function findExtent(ring: readonly PlanePoint[], { nrm }: Directions): { sMin: number; sMax: number } {
  let [sMin, sMax] = [Number.POSITIVE_INFINITY, Number.NEGATIVE_INFINITY];
  for (const point of ring) {
    const s = dot(point, nrm);
    if (s < sMin) sMin = s;
    if (s > sMax) sMax = s;
  }
  return { sMin, sMax };
}

/** The ring's area on the low side of a level, without building the clipped ring. */
export function areaBelow(ring: readonly PlanePoint[], { u, nrm }: Directions, level: number): number {
  const last = ring.at(-1);
  if (!last) return 0;
  let area = 0;
  let fromRawS = dot(last, nrm);
  let fromS = Math.min(level, fromRawS);
  let fromAlong = dot(last, u);
  for (const to of ring) {
    const toRawS = dot(to, nrm);
    const toS = Math.min(level, toRawS);
    const toAlong = dot(to, u);
    if (fromS !== toS) {
      // The width of the ring, summed over the part of the side that lies below the level.
      const slope = (toAlong - fromAlong) / (toRawS - fromRawS);
      const middle = fromAlong + ((fromS + toS) / 2 - fromRawS) * slope;
      area += middle * (toS - fromS);
    }
    fromS = toS;
    fromRawS = toRawS;
    fromAlong = toAlong;
  }
  return Math.abs(area);
}

/** The level below which the ring has the wanted area. */
export function findLevel(ring: readonly PlanePoint[], directions: Directions, wantedM2: number): number {
  const { sMin, sMax } = findExtent(ring, directions);
  let [low, high] = [sMin, sMax];
  // Halved down to the last digits: less than a thousandth of a square metre on any tract.
  for (let i = 0; i < 60; i++) {
    const middle = (low + high) / 2;
    if (middle === low || middle === high) break;
    if (areaBelow(ring, directions, middle) < wantedM2) low = middle;
    else high = middle;
  }
  return (low + high) / 2;
}

/** A ring parted along a line. Where the line crosses a side, both parts have a corner. */
export interface PartedRing {
  below: PlanePoint[];
  above: PlanePoint[];
  /** The new corners, and the sides on which they stand. */
  crossings: { at: PlanePoint; side: Side }[];
  /** Corners of the ring in which the line ends, or that it touches. */
  met: PlanePoint[];
}

/** Parts a ring at a level. The line ends in a corner that it comes as near to as `cornerM`. */
export function partRing(
  ring: readonly PlanePoint[],
  directions: Directions,
  level: number,
  cornerM: number,
): PartedRing {
  const parted: PartedRing = { below: [], above: [], crossings: [], met: [] };
  for (const [corner, next] of sidesOf(measureHeights(ring, directions, level, cornerM))) {
    const [from, to] = [corner.point, next.point];
    if (corner.height <= 0) parted.below.push(from);
    if (corner.height >= 0) parted.above.push(from);
    if (corner.height === 0) parted.met.push(from);
    const share = crossingShare(corner, next);
    if (share === undefined) continue;
    const at = { x: from.x + share * (to.x - from.x), y: from.y + share * (to.y - from.y) };
    parted.below.push(at);
    parted.above.push(at);
    parted.crossings.push({ at, side: [from, to] });
  }
  return parted;
}

/** A corner with how far it lies above the line. */
interface CornerHeight {
  point: PlanePoint;
  height: number;
}

/** The corners with their heights above a line, which are 0 where it crosses a side closer to them than `cornerM`. */
function measureHeights(
  ring: readonly PlanePoint[],
  { nrm }: Directions,
  level: number,
  cornerM: number,
): CornerHeight[] {
  const corners = ring.map((point): CornerHeight => ({ point, height: dot(point, nrm) - level }));
  for (const [from, to] of sidesOf(corners)) {
    const share = crossingShare(from, to);
    if (share === undefined) continue;
    const lengthM = distanceBetween(from.point, to.point);
    if (share * lengthM < cornerM) from.height = 0;
    else if ((1 - share) * lengthM < cornerM) to.height = 0;
  }
  return corners;
}

/** The share of a side at which the line crosses it; none where it only touches an end. */
const crossingShare = (from: CornerHeight, to: CornerHeight) =>
  from.height * to.height < 0 ? from.height / (from.height - to.height) : undefined;

/** The ends of the line at a level: its first and its last crossing with the ring, over the bays of a concave one. */
export function findLineEnds(ring: readonly PlanePoint[], { u, nrm }: Directions, level: number): Side {
  let [first, last] = [Number.POSITIVE_INFINITY, Number.NEGATIVE_INFINITY];
  for (const [from, to] of sidesOf(ring)) {
    const before = dot(from, nrm) - level;
    const after = dot(to, nrm) - level;
    if (before <= 0 === after <= 0) continue;
    const along = dot(from, u) + (before / (before - after)) * (dot(to, u) - dot(from, u));
    first = Math.min(first, along);
    last = Math.max(last, along);
  }
  const placeAt = (along: number) => ({ x: nrm.x * level + u.x * along, y: nrm.y * level + u.y * along });
  return [placeAt(first), placeAt(last)];
}

/** The ends of a cut stand up to some centimetres beside its line. */
const mostBesideM = 0.05;
const leastOverlapM = 0.02;

/** Whether two sides along the cuts lie on each other in opposite directions: there is no land between them. */
export function runsThereAndBack(ring: readonly PlanePoint[], unit: PlanePoint): boolean {
  const acrossOf = ({ x, y }: PlanePoint) => x * unit.y - y * unit.x;
  const sides = sidesOf(ring).flatMap(([from, to]) => {
    const across = acrossOf(to);
    if (Math.abs(acrossOf(from) - across) >= mostBesideM) return [];
    return { across, from: dot(from, unit), to: dot(to, unit) };
  });
  return sides.some((there) =>
    sides.some(
      (back) =>
        there.to > there.from &&
        back.to < back.from &&
        Math.abs(there.across - back.across) < mostBesideM &&
        Math.min(there.to, back.from) - Math.max(there.from, back.to) > leastOverlapM,
    ),
  );
}
