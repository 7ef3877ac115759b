import { boxOfPlaces } from '../../core/lonLatBox';
import type { LatLon } from '../../core/records';

/** Some 5 km: further apart lie other properties. */
const nearDeg = 0.05;

/** Tells whether a place lies within or near what the points span. */
export function nearTestOf(points: readonly LatLon[], reachDeg = nearDeg): (place: LatLon) => boolean {
  const [west, south, east, north] = boxOfPlaces(points);
  return ({ lat, lon }) =>
    lat > south - reachDeg && lat < north + reachDeg && lon > west - reachDeg && lon < east + reachDeg;
}
