import { normalizeDegrees } from '../numbers';
import type { LatLon } from '../records';
import { curvatureAt } from './localPlane';

const radians = Math.PI / 180;

/**
 * How far one place lies to the north and to the east of another, in metres on the ellipsoid: on a sphere a way to
 * the north would be half a percent too long in Brazil, and one to the northeast would point up to 11' beside.
 */
function measureWay(from: LatLon, to: LatLon): { northM: number; eastM: number } {
  const [lat1, lat2] = [from.lat * radians, to.lat * radians];
  const deltaLon = (to.lon - from.lon) * radians;
  const h = Math.sin((lat2 - lat1) / 2) ** 2 + Math.cos(lat1) * Math.cos(lat2) * Math.sin(deltaLon / 2) ** 2;
  const arc = 2 * Math.asin(Math.min(1, Math.sqrt(h)));
  const direction = Math.atan2(
    Math.sin(deltaLon) * Math.cos(lat2),
    Math.cos(lat1) * Math.sin(lat2) - Math.sin(lat1) * Math.cos(lat2) * Math.cos(deltaLon),
  );
  const { radiusEastM, radiusNorthM } = curvatureAt((lat1 + lat2) / 2);
  return { northM: radiusNorthM * arc * Math.cos(direction), eastM: radiusEastM * arc * Math.sin(direction) };
}

/** Great-circle distance in metres. */
export function computeHaversineDistance(from: LatLon, to: LatLon): number {
  const { northM, eastM } = measureWay(from, to);
  return Math.hypot(northM, eastM);
}

/** Whether two places differ by less than this in latitude and in longitude. */
export const arePlacesNear = (a: LatLon, b: LatLon, mostDeg: number): boolean =>
  Math.abs(a.lat - b.lat) < mostDeg && Math.abs(a.lon - b.lon) < mostDeg;

/** Initial azimuth from true north, clockwise, in [0, 360). */
export function computeBearing(from: LatLon, to: LatLon): number {
  const { northM, eastM } = measureWay(from, to);
  return normalizeDegrees(Math.atan2(eastM, northM) / radians);
}
