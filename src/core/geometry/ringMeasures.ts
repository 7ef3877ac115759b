import { roundToMillimetre } from '../numbers';
import type { LatLon } from '../records';
import type { RingVertex } from '../survey/ringVertex';
import { inferUtmZone, latLonToUtm } from '../systems/utmCoordinates';
import { computeHaversineDistance } from './greatCircle';
import { sidesOf } from './ring';
import { computeRingAreaEn } from './ringGeometry';

/** Measures of rings on a map, and the UTM zone in which they are taken. */

/** Length of the closed ring in metres. */
export function computeRingPerimeter(ring: readonly LatLon[]): number {
  if (ring.length < 2) return 0;
  return sidesOf(ring).reduce((length, [from, to]) => length + computeHaversineDistance(from, to), 0);
}

/** Square metres, in the given UTM zone or that of the first point. */
export function computeRingArea(ring: readonly RingVertex[], zone?: string): number {
  return computeRingAreaEn(projectRing(ring, zone));
}

/** The UTM zone of the survey that a ring comes from; none when it was traced. */
export function surveyZoneOfRing(ring: readonly RingVertex[]): string | undefined {
  return ring.find(({ zone }) => zone)?.zone;
}

/** The UTM zone in which a ring's documents measure; land on the edge of two is often surveyed in the other one. */
export function zoneOfRing(ring: readonly RingVertex[]): string | undefined {
  const [first] = ring;
  if (!first) return undefined;
  // Land on the equator is surveyed whole with southern northings: northern ones are negative beyond it.
  const southern = ring.find(({ lat }) => lat < 0) ?? first;
  return surveyZoneOfRing(ring) ?? inferUtmZone(first.lon, southern.lat);
}

/** Plane positions, all in one UTM zone, and to the millimetre: as in the documents made from them. */
export function projectRing(ring: readonly RingVertex[], zone = zoneOfRing(ring)) {
  return ring.map(({ lat, lon }) => roundToMillimetre(latLonToUtm(lat, lon, zone)));
}
