import { sidesOf } from '../geometry/ring';
import { computeSideAzimuth, computeSideDistance } from '../geometry/ringGeometry';
import { computeRingArea, surveyZoneOfRing, zoneOfRing } from '../geometry/ringMeasures';
import type { LatLon, PlaneVertex } from '../records';
import type { RingVertex } from '../survey/ringVertex';
import { latLonToUtm, utmToLatLon } from '../systems/utmCoordinates';
import type { CadEntity } from './drawing';

/** UTM metres in the zone in which the documents of these places measure, also for points beyond that zone. */
export function planeOf(places: readonly RingVertex[]) {
  const zone = zoneOfRing(places)!;
  const surveyZone = surveyZoneOfRing(places);
  const isTraced = places.every(({ source }) => !source);
  return {
    project: ({ lat, lon }: LatLon): PlaneVertex => latLonToUtm(lat, lon, zone),
    /**
     * A point constructed from surveyed ones lies in their zone. It counts as computed, but as traced when all the
     * others were traced.
     */
    locate: ({ e, n }: PlaneVertex): RingVertex => ({
      ...utmToLatLon(e, n, zone),
      ...(surveyZone && { zone: surveyZone }),
      ...(!isTraced && { source: 'computed' }),
    }),
  };
}

interface DistanceAzimuth {
  distM: number;
  /** From grid north, clockwise, in [0, 360). */
  azimuthDeg: number;
  dN: number;
  dE: number;
}

/** Measured as in the documents: in the plane of the first point's UTM zone, or that of the survey. */
export function utmDistanceAzimuth(
  from: RingVertex,
  to: RingVertex,
  { project } = planeOf([from, to]),
): DistanceAzimuth {
  const a = project(from);
  const b = project(to);
  return {
    distM: computeSideDistance(a, b),
    azimuthDeg: computeSideAzimuth(a, b),
    dN: b.n - a.n,
    dE: b.e - a.e,
  };
}

interface DrawingSegment {
  from: LatLon;
  to: LatLon;
  distM: number;
  azimuthDeg: number;
}

/** The sides of an entity; of a closed one also the side back to its first vertex. */
export function drawingSegments({
  vertices,
  closed,
}: Pick<CadEntity, 'vertices' | 'closed'>): DrawingSegment[] {
  const plane = planeOf(vertices);
  return listSides(vertices, closed === true).map(([from, to]) => {
    const { distM, azimuthDeg } = utmDistanceAzimuth(from, to, plane);
    return { from, to, distM, azimuthDeg };
  });
}

export function listSides<Point>(points: readonly Point[], isClosed: boolean): [Point, Point][] {
  const sides = sidesOf(points);
  return isClosed && points.length > 1 ? sides : sides.slice(0, -1);
}

/** Square metres; 0 for anything but a polygon. */
export function entityAreaM2({ type, vertices }: Pick<CadEntity, 'type' | 'vertices'>): number {
  return type === 'polygon' && vertices.length >= 3 ? computeRingArea(vertices) : 0;
}

export function entityLengthM(entity: Pick<CadEntity, 'vertices' | 'closed'>): number {
  return drawingSegments(entity).reduce((sum, { distM }) => sum + distM, 0);
}
