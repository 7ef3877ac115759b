import {
  extentDiagonal,
  type PlanePoint,
  sidesOf,
  signedRingArea,
  valueAround,
} from '../../../core/geometry/ring';
import { zoneOfRing } from '../../../core/geometry/ringMeasures';
import type { LatLon, PlaneVertex } from '../../../core/records';
import type { RingVertex } from '../../../core/survey/ringVertex';
import { latLonToUtm, utmToLatLon } from '../../../core/systems/utmCoordinates';

/** Plane metres, x east and y north. */
interface LocalProjection {
  fwd: (position: LatLon) => PlanePoint;
  inv: (point: PlanePoint) => LatLon;
}

/** A tract laid out for parallel cuts. Positions across it are fractions: 0 at `sMin`, 1 at `sMax`. */
export interface DivisionFrame extends Directions {
  proj: LocalProjection;
  poly: readonly PlanePoint[];
  /** Square metres. */
  total: number;
  sMin: number;
  sMax: number;
}

/** Unit vectors along the cuts and across them. */
export interface Directions {
  u: PlanePoint;
  nrm: PlanePoint;
}

export type Side = readonly [from: PlanePoint, to: PlanePoint];

type LaidTract = Pick<DivisionFrame, 'proj' | 'poly' | 'total'>;

/** A dragged cut asks for the same ring several times a frame. */
const laidTracts = new WeakMap<readonly LatLon[], LaidTract>();

export function sweepFrame(ring: readonly LatLon[], azimuthDeg: number): DivisionFrame | undefined {
  const tract = laidTracts.get(ring) ?? layTract(ring);
  if (!tract) return undefined;
  laidTracts.set(ring, tract);
  const directions = directionsOf(azimuthDeg);
  return { ...tract, ...directions, ...findExtent(tract.poly, directions) };
}

/**
 * A tract with a smaller share of its diagonal's square is a line. A road 5 m wide and 100 km long has five times as
 * much.
 */
const leastAreaShare = 1e-5;

function layTract(ring: readonly LatLon[]): LaidTract | undefined {
  const [first] = ring;
  const zone = zoneOfRing(ring);
  if (!first || !zone || ring.length < 3) return undefined;
  const proj = printedProjection(first, zone);
  const poly = toPlane(proj, ring);
  const total = areaOf(poly);
  // Vertices in line on the earth bend a little in the plane.
  return total > leastAreaShare * extentDiagonal(poly) ** 2 ? { proj, poly, total } : undefined;
}

/**
 * The plane in which memorials and plans measure: UTM in the zone of the reference, counted from it. In any other
 * plane a lot of exactly two hectares would have some square metres less in its own memorial.
 */
export function localProjection(reference: RingVertex): LocalProjection {
  const zone = zoneOfRing([reference])!;
  return countFrom(latLonToUtm(reference.lat, reference.lon, zone), zone);
}

function countFrom(origin: PlaneVertex, zone: string): LocalProjection {
  return {
    fwd: ({ lat, lon }) => {
      const { e, n } = latLonToUtm(lat, lon, zone);
      return { x: e - origin.e, y: n - origin.n };
    },
    inv: ({ x, y }) => utmToLatLon(x + origin.e, y + origin.n, zone),
  };
}

/** The same, counted from a whole metre: millimetres of the plane are millimetres of the documents. */
function printedProjection({ lat, lon }: RingVertex, zone: string): LocalProjection {
  const { e, n } = latLonToUtm(lat, lon, zone);
  return countFrom({ e: Math.round(e), n: Math.round(n) }, zone);
}

/** Without corners repeated one after the other. One that the ring comes back to later is the same object both times. */
export function toPlane({ fwd }: LocalProjection, ring: readonly LatLon[]): PlanePoint[] {
  const known = new Map<string, PlanePoint>();
  const points = ring.map((vertex) => {
    const point = roundPoint(fwd(vertex));
    const key = `${point.x} ${point.y}`;
    if (!known.has(key)) known.set(key, point);
    return known.get(key)!;
  });
  return points.filter((point, i) => point !== valueAround(points, i - 1));
}

export function directionsOf(azimuthDeg: number): Directions {
  const azimuth = (azimuthDeg * Math.PI) / 180;
  const u = { x: Math.sin(azimuth), y: Math.cos(azimuth) };
  return { u, nrm: { x: u.y, y: -u.x } };
}

/** Where a fraction across the tract lies in its plane. */
export const levelAt = ({ sMin, sMax }: DivisionFrame, fraction: number) => sMin + fraction * (sMax - sMin);

const fractionAt = ({ sMin, sMax }: DivisionFrame, level: number) => (level - sMin) / (sMax - sMin);

/** How far across the tract a point lies, as a fraction. */
export function sweepPosition(ring: readonly LatLon[], azimuthDeg: number, position: LatLon): number {
  const frame = sweepFrame(ring, azimuthDeg);
  if (!frame) return 0.5;
  return Math.min(1, Math.max(0, fractionAt(frame, dot(frame.proj.fwd(position), frame.nrm))));
}

const nextToEdge = 1e-12;

/** The fraction at which the low side of the tract has the wanted area. */
export function offsetForArea(frame: DivisionFrame, targetM2: number): number {
  const fraction = fractionAt(frame, findLevel(frame.poly, frame, targetM2));
  // A lot without area keeps its cut, or the lots behind it would have wrong numbers.
  return Math.min(1 - nextToEdge, Math.max(nextToEdge, fraction));
}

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

/** Documents print coordinates to the millimetre, and compute areas from what they print. */
export const toPrinted = (metres: number) => Math.round(metres * 1000) / 1000;

export const roundPoint = ({ x, y }: PlanePoint): PlanePoint => ({ x: toPrinted(x), y: toPrinted(y) });
