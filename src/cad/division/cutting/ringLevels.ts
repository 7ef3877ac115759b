import { type PlanePoint, sidesOf, signedRingArea } from '../../../core/geometry/ring';
import { distanceBetween } from '../../../core/geometry/segment';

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
