import type { PlaneVertex } from '../records';
import { type PlanePoint, sidesOf, signedRingArea, valueAround } from './ring';

/**
 * In millimetres, where surveyed coordinates differ by whole numbers and all that follows is exact. In metres the
 * difference of two northings of millions ends in binary noise, which decides printed digits.
 */
export function offsetMm(from: PlaneVertex, to: PlaneVertex): PlanePoint {
  // Adding 0 turns -0 into 0, which would point south.
  const subtract = (a: number, b: number) => Math.round((a - b) * 1e6) / 1000 + 0;
  return { x: subtract(to.e, from.e), y: subtract(to.n, from.n) };
}

function sideLengthMm(from: PlaneVertex, to: PlaneVertex): number {
  const { x, y } = offsetMm(from, to);
  return Math.sqrt(x * x + y * y);
}

export function computeSideDistance(from: PlaneVertex, to: PlaneVertex): number {
  return sideLengthMm(from, to) / 1000;
}

/** The index of the first side that is shorter, the closing one included. */
export function findShortSide(ring: readonly PlaneVertex[], leastLengthM: number): number | undefined {
  if (ring.length < 2) return undefined;
  const index = sidesOf(ring).findIndex(([from, to]) => computeSideDistance(from, to) < leastLengthM);
  return index < 0 ? undefined : index;
}

/** Grid azimuth in degrees, clockwise from grid north, in [0, 360). */
export function computeSideAzimuth(from: PlaneVertex, to: PlaneVertex): number {
  const { x, y } = offsetMm(from, to);
  const degrees = (Math.atan2(x, y) * 180) / Math.PI;
  if (degrees >= 0) return degrees;
  const turned = degrees + 360;
  // An angle of less than half a unit below zero would be rounded up to the full circle.
  return turned < 360 ? turned : 0;
}

/** Square metres, never negative. */
export function computeRingAreaEn(ring: readonly PlaneVertex[]): number {
  return Math.abs(signedRingAreaEn(ring));
}

/** Length of the closed ring; two vertices count their segment there and back. */
export function computeRingPerimeterEn(ring: readonly PlaneVertex[]): number {
  if (ring.length < 2) return 0;
  let lengthMm = 0;
  for (const [from, to] of sidesOf(ring)) lengthMm += sideLengthMm(from, to);
  return lengthMm / 1000;
}

/** The sides from vertex to vertex; from three vertices on, the closing one too. */
export function computePathLength(vertices: readonly PlaneVertex[]): number {
  const sides = sidesOf(vertices);
  if (vertices.length < 3) sides.pop();
  return sides.reduce((length, [from, to]) => length + computeSideDistance(from, to), 0);
}

/** The angle inside the ring at each vertex, in degrees, whichever way the ring runs. */
export function computeInternalAngles(ring: readonly PlaneVertex[]): number[] {
  if (ring.length < 3) return [];
  const turn = signedRingArea(ring.map(({ e, n }) => ({ x: e, y: n }))) >= 0 ? 1 : -1;
  return ring.map((vertex, index) => {
    const before = valueAround(ring, index - 1);
    const after = valueAround(ring, index + 1);
    const inE = vertex.e - before.e;
    const inN = vertex.n - before.n;
    const outE = after.e - vertex.e;
    const outN = after.n - vertex.n;
    const deflection = Math.atan2(inE * outN - inN * outE, inE * outE + inN * outN) * (180 / Math.PI);
    return (((180 - turn * deflection) % 360) + 360) % 360;
  });
}

/** The mean of the vertices, not the centroid of the area. */
export function computeVertexCentroid(ring: readonly PlaneVertex[]): PlaneVertex {
  const meanOf = (axis: 'e' | 'n') => ring.reduce((sum, vertex) => sum + vertex[axis], 0) / ring.length;
  return { n: meanOf('n'), e: meanOf('e') };
}

/** Positive when counter-clockwise. */
export function signedRingAreaEn(ring: readonly PlaneVertex[]): number {
  const origin = ring[0];
  return origin ? signedRingArea(ring.map((vertex) => offsetMm(origin, vertex))) / 1e6 : 0;
}

export const wayBetween = (from: PlaneVertex, to: PlaneVertex): PlaneVertex => ({
  e: to.e - from.e,
  n: to.n - from.n,
});

/** Of two ways: positive when the second turns to the left, 0 when they run alongside each other. */
export const crossProduct = (one: PlaneVertex, other: PlaneVertex) => one.e * other.n - one.n * other.e;
