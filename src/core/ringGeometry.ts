import { boxAround, visitMeetingBoxes } from './geometry/meetingBoxes';
import { type PlanePoint, sidesOf, signedRingArea } from './geometry/ring';
import type { ImportedBoundary } from './records';

export interface PlaneVertex {
  e: number;
  n: number;
}

export type PolygonOrientation = 'clockwise' | 'counterclockwise' | 'indeterminate';

interface AzimuthParts {
  d: number;
  m: number;
  /** Four decimals, at least seven characters. */
  s: string;
}

/** Both are scaled by the extent of the ring. */
const lengthTolerance = 1e-10;
const areaTolerance = 1e-12;

/**
 * In millimetres, where surveyed coordinates differ by whole numbers and all that follows is exact. In metres the
 * difference of two northings of millions ends in binary noise, which decides printed digits.
 */
function offsetMm(from: PlaneVertex, to: PlaneVertex): PlanePoint {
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

/** The index of the first side that is shorter, the closing one included; -1 when none is. */
export function findShortSide(ring: readonly PlaneVertex[], leastLengthM: number): number {
  if (ring.length < 2) return -1;
  return sidesOf(ring).findIndex(([from, to]) => computeSideDistance(from, to) < leastLengthM);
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

export function splitAzimuthDms(azimuthDeg: number): AzimuthParts {
  let d = Math.floor(azimuthDeg);
  const exactMinutes = (azimuthDeg - d) * 60;
  let m = Math.floor(exactMinutes);
  let s = ((exactMinutes - m) * 60).toFixed(4);
  if (Number(s) >= 60) {
    s = '0.0000';
    m += 1;
  }
  if (m >= 60) {
    m = 0;
    d += 1;
  }
  return { d, m, s: s.padStart(7, '0') };
}

export function formatAzimuthDms(azimuthDeg: number): string {
  const { d, m, s } = splitAzimuthDms(azimuthDeg);
  return `${String(d).padStart(3, '0')}°${String(m).padStart(2, '0')}'${s}"`;
}

/** Square metres, never negative. */
export function computeRingAreaEn(ring: readonly PlaneVertex[]): number {
  return Math.abs(signedArea(ring));
}

/** Length of the closed ring; two vertices count their segment there and back. */
export function computeRingPerimeterEn(ring: readonly PlaneVertex[]): number {
  if (ring.length < 2) return 0;
  let lengthMm = 0;
  for (const [from, to] of sidesOf(ring)) lengthMm += sideLengthMm(from, to);
  return lengthMm / 1000;
}

/** The mean of the vertices, not the centroid of the area. */
export function computeVertexCentroid(ring: readonly PlaneVertex[]): PlaneVertex {
  let n = 0;
  let e = 0;
  for (const vertex of ring) {
    n += vertex.n;
    e += vertex.e;
  }
  return { n: n / ring.length, e: e / ring.length };
}

export function detectPolygonOrientation(ring: readonly PlaneVertex[]): PolygonOrientation {
  if (ring.length < 3 || ring.some(({ e, n }) => !Number.isFinite(e) || !Number.isFinite(n))) {
    return 'indeterminate';
  }
  let minE = Infinity;
  let maxE = -Infinity;
  let minN = Infinity;
  let maxN = -Infinity;
  for (const { e, n } of ring) {
    minE = Math.min(minE, e);
    maxE = Math.max(maxE, e);
    minN = Math.min(minN, n);
    maxN = Math.max(maxN, n);
  }
  const extent = Math.max(maxE - minE, maxN - minN, 1);
  const maxLength = extent * lengthTolerance;
  const maxArea = extent * extent * areaTolerance;
  if (hasRepeatedVertex(ring, maxLength) || hasMeetingSides(ring, maxLength, maxArea)) {
    return 'indeterminate';
  }
  const area = signedArea(ring);
  if (Math.abs(area) <= maxArea) return 'indeterminate';
  return area > 0 ? 'counterclockwise' : 'clockwise';
}

/** Positive when counter-clockwise. */
function signedArea(ring: readonly PlaneVertex[]): number {
  const origin = ring[0];
  return origin ? signedRingArea(ring.map((vertex) => offsetMm(origin, vertex))) / 1e6 : 0;
}

function hasRepeatedVertex(ring: readonly PlaneVertex[], maxLength: number): boolean {
  return visitMeetingBoxes(
    ring.map((vertex) => boxAround(vertex, vertex, maxLength)),
    (i, j) => computeSideDistance(ring[i]!, ring[j]!) <= maxLength,
  );
}

/** Whether sides that are no neighbours cross or touch. */
function hasMeetingSides(ring: readonly PlaneVertex[], maxLength: number, maxArea: number): boolean {
  const sides = sidesOf(ring);
  return visitMeetingBoxes(
    sides.map(([from, to]) => boxAround(from, to, maxLength)),
    (i, j) => {
      const isNeighbour = j === i + 1 || (i === 0 && j === sides.length - 1);
      return !isNeighbour && segmentsMeet(...sides[i]!, ...sides[j]!, maxLength, maxArea);
    },
  );
}

/**
 * Whether the segments p–q and r–s cross or touch. Up to `maxArea` three points count as lying on one line, and
 * up to `maxLength` beyond its end a segment is still touched.
 */
export function segmentsMeet(
  p: PlaneVertex,
  q: PlaneVertex,
  r: PlaneVertex,
  s: PlaneVertex,
  maxLength: number,
  maxArea: number,
): boolean {
  const c1 = cross(p, q, r);
  const c2 = cross(p, q, s);
  const c3 = cross(r, s, p);
  const c4 = cross(r, s, q);
  const areOpposite = (a: number, b: number) =>
    (a > maxArea && b < -maxArea) || (a < -maxArea && b > maxArea);
  return (
    (areOpposite(c1, c2) && areOpposite(c3, c4)) ||
    (Math.abs(c1) <= maxArea && isInBox(r, p, q, maxLength)) ||
    (Math.abs(c2) <= maxArea && isInBox(s, p, q, maxLength)) ||
    (Math.abs(c3) <= maxArea && isInBox(p, r, s, maxLength)) ||
    (Math.abs(c4) <= maxArea && isInBox(q, r, s, maxLength))
  );
}

function cross(p: PlaneVertex, q: PlaneVertex, r: PlaneVertex): number {
  const a = offsetMm(p, q);
  const b = offsetMm(p, r);
  return (a.x * b.y - a.y * b.x) / 1e6;
}

function isInBox(vertex: PlaneVertex, from: PlaneVertex, to: PlaneVertex, margin: number): boolean {
  return (
    vertex.e >= Math.min(from.e, to.e) - margin &&
    vertex.e <= Math.max(from.e, to.e) + margin &&
    vertex.n >= Math.min(from.n, to.n) - margin &&
    vertex.n <= Math.max(from.n, to.n) + margin
  );
}

/** The same ring in the wanted direction, still starting at its first vertex. */
export function orientPolygon<V extends PlaneVertex>(
  ring: readonly V[],
  wanted: 'clockwise' | 'counterclockwise',
): V[] {
  const current = detectPolygonOrientation(ring);
  if (current === 'indeterminate' || current === wanted) return [...ring];
  return [...ring.slice(0, 1), ...ring.slice(1).reverse()];
}

/** Takes the neighbour texts of the old ring, and under them those of the source file, to the sides of the new one. */
export function carryConfrontantes(
  oldRing: readonly { id: string }[],
  newRing: readonly { id: string }[],
  oldTexts: readonly string[],
  boundaries: readonly ImportedBoundary[] = [],
): string[] {
  const textBySide = new Map<string, string>();
  for (const { fromPointId, toPointId, confrontante } of boundaries) {
    textBySide.set(sideKey(fromPointId, toPointId), confrontante ?? '');
  }
  sideKeys(oldRing).forEach((key, i) => {
    const text = oldTexts[i];
    if (text !== undefined) textBySide.set(key, text);
  });
  return sideKeys(newRing).map((key) => textBySide.get(key) ?? '');
}

function sideKeys(ring: readonly { id: string }[]): string[] {
  if (ring.length < 2) return [];
  return sidesOf(ring).map(([from, to]) => sideKey(from.id, to.id));
}

/** The same for both directions; the length keeps apart ids that hold the separator. */
function sideKey(idA: string, idB: string): string {
  const [first, second] = idA < idB ? [idA, idB] : [idB, idA];
  return `${first.length}:${first}|${second}`;
}
