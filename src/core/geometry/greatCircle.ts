import type { LatLon } from '../records';

const meanEarthRadiusM = 6_371_000;
const radians = Math.PI / 180;

/** Great-circle distance in metres. */
export function computeHaversineDistance(from: LatLon, to: LatLon): number {
  const h =
    Math.sin(((to.lat - from.lat) * radians) / 2) ** 2 +
    Math.cos(from.lat * radians) *
      Math.cos(to.lat * radians) *
      Math.sin(((to.lon - from.lon) * radians) / 2) ** 2;
  return 2 * meanEarthRadiusM * Math.asin(Math.min(1, Math.sqrt(h)));
}

/** Initial great-circle azimuth from true north, clockwise, in [0, 360). */
export function computeBearing(from: LatLon, to: LatLon): number {
  const deltaLon = (to.lon - from.lon) * radians;
  const y = Math.sin(deltaLon) * Math.cos(to.lat * radians);
  const x =
    Math.cos(from.lat * radians) * Math.sin(to.lat * radians) -
    Math.sin(from.lat * radians) * Math.cos(to.lat * radians) * Math.cos(deltaLon);
  return normalizeDegrees(Math.atan2(y, x) / radians);
}

/** The same direction in [0, 360). */
export function normalizeDegrees(degrees: number): number {
  const turned = ((degrees % 360) + 360) % 360;
  return turned === 360 ? 0 : turned;
}
