import { computeBearing, computeHaversineDistance } from '../../core/geometry/greatCircle';
import type { LatLon } from '../../core/records';
import { formatLineDistance } from '../../field/stakeout';

/** How far and in which direction one place lies from another. */
export function describeWay(from: LatLon, to: LatLon): string {
  const distance = formatLineDistance(computeHaversineDistance(from, to));
  // Just west of north is 0°, not 360°.
  return `${distance} · ${Math.round(computeBearing(from, to)) % 360}°`;
}
