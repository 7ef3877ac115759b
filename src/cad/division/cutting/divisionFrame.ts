import { extentDiagonal, type PlanePoint, valueAround } from '../../../core/geometry/ring';
import type { LatLon } from '../../../core/records';
import type { PlaneVertex } from '../../../core/ringGeometry';
import { zoneOfRing } from '../../../core/ringMeasures';
import type { RingVertex } from '../../../core/ringVertex';
import { latLonToUtm, utmToLatLon } from '../../../core/utmCoordinates';
import { roundPoint } from './printedPlaces';
import { areaOf, type Directions, dot, findExtent, findLevel } from './ringLevels';

/** Plane metres, x east and y north. */
interface LocalProjection {
  fwd: (position: LatLon) => PlanePoint;
  inv: (point: PlanePoint) => LatLon;
}

/** A tract laid out for parallel cuts. Positions across it are fractions: 0 at `sMin`, 1 at `sMax`. */
export interface DivisionFrame {
  proj: LocalProjection;
  poly: readonly PlanePoint[];
  /** Square metres. */
  total: number;
  /** Unit vectors along the cuts and across them. */
  u: PlanePoint;
  nrm: PlanePoint;
  sMin: number;
  sMax: number;
}

/**
 * The plane in which memorials and plans measure: UTM in the zone of the reference, counted from it. In any other
 * plane a lot of exactly two hectares would have some square metres less in its own memorial.
 */
export function localProjection(reference: RingVertex): LocalProjection {
  const zone = zoneOfRing([reference])!;
  return countFrom(latLonToUtm(reference.lat, reference.lon, zone), zone);
}

/** The same, counted from a whole metre: millimetres of the plane are millimetres of the documents. */
function printedProjection({ lat, lon }: RingVertex, zone: string): LocalProjection {
  const { e, n } = latLonToUtm(lat, lon, zone);
  return countFrom({ e: Math.round(e), n: Math.round(n) }, zone);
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

/**
 * A tract with a smaller share of its diagonal's square is a line. A road 5 m wide and 100 km long has five times as
 * much.
 */
const leastAreaShare = 1e-5;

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
