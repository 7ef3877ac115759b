import type { LatLon } from '../records';
import { findBox, type PlanePoint, sidesOf } from './ring';

type Ring = readonly PlanePoint[];

/**
 * Whether the smaller of two outlines lies mostly in the other: neighbours have a side in common, but no ground. What
 * lies in a hole of the second is no part of it.
 */
export const haveCommonGround = (a: Ring, b: Ring, holesOfB: readonly Ring[] = []): boolean =>
  sharedPart([a], [b, ...holesOfB]) > 0.5 || sharedPart([b, ...holesOfB], [a]) > 0.5;

const toPlanePoint = ({ lat, lon }: LatLon): PlanePoint => ({ x: lon, y: lat });

/** The same for outlines on a map. */
export const haveCommonLand = (a: readonly LatLon[], b: readonly LatLon[]): boolean =>
  haveCommonGround(a.map(toPlanePoint), b.map(toPlanePoint));

/** Whether an outline lies in another one, but for a corner that was corrected. */
export const liesInGround = (part: Ring, whole: Ring): boolean =>
  part.length >= 3 && sharedPart([part], [whole]) > 0.9;

export const liesInLand = (part: readonly LatLon[], whole: readonly LatLon[]): boolean =>
  liesInGround(part.map(toPlanePoint), whole.map(toPlanePoint));

/** How much of the larger of two outlines on a map they have in common: 1 for the same land, 0 for neighbours. */
export const likenessOfLand = (a: readonly LatLon[], b: readonly LatLon[]): number =>
  likenessOfGround(a.map(toPlanePoint), b.map(toPlanePoint));

export const likenessOfGround = (a: Ring, b: Ring): number =>
  Math.min(sharedPart([a], [b]), sharedPart([b], [a]));

/** Measured along so many lines across the ring, which meet the narrowest strip too: exact areas would tell no more. */
const lineCount = 32;

/** How much of one polygon lies in the other; of each, the rings after the first are its holes. */
function sharedPart(polygon: readonly Ring[], other: readonly Ring[]): number {
  const { minY, maxY } = findBox(polygon[0]!);
  const [sides, otherSides] = [polygon.flatMap(sidesOf), other.flatMap(sidesOf)];
  let [whole, shared] = [0, 0];
  for (let line = 0; line < lineCount; line += 1) {
    const y = minY + ((line + 0.5) / lineCount) * (maxY - minY);
    const otherSpans = listSpans(otherSides, y);
    for (const [from, to] of listSpans(sides, y)) {
      whole += to - from;
      for (const [start, end] of otherSpans) shared += Math.max(0, Math.min(to, end) - Math.max(from, start));
    }
  }
  return whole === 0 ? 0 : shared / whole;
}

/** The parts of a horizontal line that lie between the sides of a polygon. */
export function listSpans(
  sides: readonly [PlanePoint, PlanePoint][],
  y: number,
): [from: number, to: number][] {
  const crossings = sides
    .filter(([from, to]) => from.y > y !== to.y > y)
    .map(([from, to]) => from.x + ((y - from.y) / (to.y - from.y)) * (to.x - from.x))
    .sort((a, b) => a - b);
  return crossings.flatMap((from, index) => (index % 2 === 0 ? [[from, crossings[index + 1]!]] : []));
}
