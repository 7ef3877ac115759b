import { sidesOf } from '../../src/core/geometry/ring.ts';
import { metresPerLon, origin, type Position } from './plane.ts';

/** South America in rough outline, in degrees. */
// biome-ignore format: one vertex a line takes too much room
const continent: Position[] = [
  [-77.5, 8.5], [-75.5, 10.6], [-72, 12], [-70, 12], [-68, 10.8], [-64, 10.6], [-61.8, 10.7], [-60, 8.5], [-57, 6],
  [-54, 5.8], [-51.8, 4.6], [-49.9, 1.7], [-50.2, 0.3], [-48.3, -0.5], [-47.3, -0.6], [-44.3, -2.3], [-40, -2.8],
  [-37.2, -4.8], [-35.3, -5.2], [-34.8, -7.5], [-37.1, -11.3], [-39, -13.5], [-39.2, -17.8], [-40.9, -22],
  [-44.5, -23.2], [-48.5, -26], [-48.6, -28.3], [-52.1, -32.4], [-53.5, -34], [-56, -34.9], [-58.3, -34.5],
  [-57, -36.5], [-62, -39], [-65, -41], [-65.5, -45], [-67.5, -46.5], [-65.8, -48], [-69, -51], [-68.3, -52.8],
  [-65.2, -54.7], [-70, -55.2], [-74.5, -51], [-75.5, -46.8], [-73.8, -41.5], [-73.3, -37], [-71.5, -30],
  [-70.3, -18.5], [-76, -14], [-79.5, -7.5], [-81.3, -5], [-80, -2.5], [-80, 0.7], [-77.5, 4], [-77.8, 7.2],
];

const coasts = sidesOf(continent);

/** Where a parallel goes from sea to land and from land to sea, in metres east of the example farm. */
export function listShoresM(lat: number) {
  const shores: number[] = [];
  for (const [[fromLon, fromLat], [toLon, toLat]] of coasts) {
    if (fromLat > lat !== toLat > lat) {
      shores.push(fromLon + ((lat - fromLat) / (toLat - fromLat)) * (toLon - fromLon));
    }
  }
  return shores.sort((a, b) => a - b).map((lon) => (lon - origin.lon) * metresPerLon);
}

/** Each shore to the west of a place leads from sea to land or back. */
export function isLand(eastM: number, shoresM: number[]) {
  let isOnLand = false;
  for (const shoreM of shoresM) if (eastM >= shoreM) isOnLand = !isOnLand;
  return isOnLand;
}
