import { type PlanePoint, signedRingArea } from '../../core/geometry/ring';

/** Unit vectors along the cuts and across them. */
export interface Directions {
  u: PlanePoint;
  nrm: PlanePoint;
}

export type Side = readonly [from: PlanePoint, to: PlanePoint];

export const dot = (a: PlanePoint, b: PlanePoint) => a.x * b.x + a.y * b.y;
export const areaOf = (ring: readonly PlanePoint[]) => Math.abs(signedRingArea(ring));
export const distance = (a: PlanePoint, b: PlanePoint) => Math.hypot(a.x - b.x, a.y - b.y);
export const isSamePoint = (a: PlanePoint, b: PlanePoint) => a.x === b.x && a.y === b.y;

export function sidesOf(ring: readonly PlanePoint[]): Side[] {
  return ring.map((from, i) => [from, ring[(i + 1) % ring.length]!]);
}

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
  let area = 0;
  const last = ring.at(-1)!;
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
  { nrm }: Directions,
  level: number,
  cornerM: number,
): PartedRing {
  const heights = ring.map((point) => dot(point, nrm) - level);
  /** The share of the side behind a corner at which the line crosses it. */
  const crossingOf = (i: number) => {
    const [from, to] = [heights[i]!, heights[(i + 1) % ring.length]!];
    return from * to < 0 ? from / (from - to) : undefined;
  };
  const sides = sidesOf(ring);
  sides.forEach(([from, to], i) => {
    const share = crossingOf(i);
    if (share === undefined) return;
    const lengthM = Math.hypot(to.x - from.x, to.y - from.y);
    if (share * lengthM < cornerM) heights[i] = 0;
    else if ((1 - share) * lengthM < cornerM) heights[(i + 1) % ring.length] = 0;
  });
  const parted: PartedRing = { below: [], above: [], crossings: [], met: [] };
  sides.forEach((side, i) => {
    const [from, to] = side;
    if (heights[i]! <= 0) parted.below.push(from);
    if (heights[i]! >= 0) parted.above.push(from);
    if (heights[i] === 0) parted.met.push(from);
    const share = crossingOf(i);
    if (share === undefined) return;
    const at = { x: from.x + share * (to.x - from.x), y: from.y + share * (to.y - from.y) };
    parted.below.push(at);
    parted.above.push(at);
    parted.crossings.push({ at, side });
  });
  return parted;
}
