/*
 * Turns degrees into UTM metres in the zone inferred from the place, and words them for display.
 */
import { formatDecimal } from '../core/format';
import type { LatLon } from '../core/records';
import { inferUtmZone, latLonToUtm } from '../core/utmCoordinates';

interface UtmReadout extends LatLon {
  zone: string;
  /** Metres, rounded to the centimetre. */
  e: number;
  n: number;
}

export function computeUtmReadout(lat: number, lon: number): UtmReadout {
  const { zone, e, n } = latLonToUtm(lat, lon, inferUtmZone(lon, lat));
  return { zone, e: Math.round(e * 100) / 100, n: Math.round(n * 100) / 100, lat, lon };
}

export function formatUtmReadout({ zone, e, n, lat }: UtmReadout): string {
  // Only the leading number of the zone is used; the letter comes from the latitude, and the
  // equator counts as N.
  return `${Number.parseInt(zone, 10)}${lat < 0 ? 'S' : 'N'}  E ${formatDecimal(e, 2)}  N ${formatDecimal(n, 2)}`;
}
