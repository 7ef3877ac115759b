import { expect } from 'vitest';
import type { LatLon } from '../records';
import { latLonToUtm, utmToLatLon } from '../systems/utmCoordinates';

/** Metres east and north of a corner in the zone 22S. */
export const at = (e: number, n: number): LatLon => utmToLatLon(600_000 + e, 9_000_000 + n, '22S');
/** The same back again. */
export const placeOf = ({ lat, lon }: LatLon) => {
  const { e, n } = latLonToUtm(lat, lon, '22S');
  return [e - 600_000, n - 9_000_000] as const;
};

export function expectAt(point: LatLon | undefined, e: number, n: number) {
  const [actualE, actualN] = placeOf(point!);
  expect(Math.hypot(actualE - e, actualN - n)).toBeLessThan(0.0005);
}
