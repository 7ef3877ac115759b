import type { LatLon, LonLat, LonLatBox } from '../records';

/** Extents on the earth, without the map projections that most of its geometry needs. */

/** Turned inside out (infinite) for none. */
export function boxOfRings(rings: readonly (readonly LonLat[])[]): LonLatBox {
  let [west, south, east, north] = [Infinity, Infinity, -Infinity, -Infinity];
  for (const ring of rings) {
    // Read by index: destructuring costs ten times as much as the comparisons.
    for (const position of ring) {
      const lon = position[0];
      const lat = position[1];
      if (lon < west) west = lon;
      if (lon > east) east = lon;
      if (lat < south) south = lat;
      if (lat > north) north = lat;
    }
  }
  return [west, south, east, north];
}

/**
 * The same for records of latitude and longitude: making days of track into rings first would take five times as
 * long.
 */
export function boxOfPlaces(places: readonly LatLon[]): LonLatBox {
  let [west, south, east, north] = [Infinity, Infinity, -Infinity, -Infinity];
  for (const { lat, lon } of places) {
    if (lon < west) west = lon;
    if (lon > east) east = lon;
    if (lat < south) south = lat;
    if (lat > north) north = lat;
  }
  return [west, south, east, north];
}

/** Boxes that touch meet. */
export function bboxesOverlap(a: LonLatBox, b: LonLatBox): boolean {
  return a[0] <= b[2] && a[2] >= b[0] && a[1] <= b[3] && a[3] >= b[1];
}
