import { inferUtmZone, latLonToUtm, utmToLatLon } from '../core/coordinates';
import { formatDecimal } from '../core/format';
import type { Hemisphere } from '../core/manualSurvey';
import type { LatLon } from '../core/records';

export interface UtmReadout extends LatLon {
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
  return `${Number.parseInt(zone, 10)}${lat < 0 ? 'S' : 'N'}  E ${formatDecimal(e, 2)}  N ${formatDecimal(n, 2)}`;
}

/** What is typed for a place in UTM. */
export interface UtmEntry {
  zone: string;
  hemisphere: Hemisphere;
  e: string;
  n: string;
}

const readoutPattern = /^\s*(\d{1,2})\s*([NS])\s+E\s*([\d.,]+)\s+N\s*([\d.,]+)\s*$/i;

/** The whole entry from a copied readout such as "23S  E 234.567,89  N 8.245.678,12". */
export function parseUtmReadout(text: string): UtmEntry | undefined {
  const [, zone, hemisphere, e, n] = readoutPattern.exec(text) ?? [];
  if (!zone || !hemisphere || !e || !n) return undefined;
  return { zone, hemisphere: hemisphere.toUpperCase() as Hemisphere, e, n };
}

/**
 * Metres as typed. Of several marks the last one holds the decimals when it is of its own kind, as in
 * "234.567,89"; alike ones only group, as in "8.245.678".
 */
export function parseMetres(text: string): number {
  const number = /^\s*[+-]?\d[\d.,]*/.exec(text)?.[0] ?? '';
  const last = number.match(/[.,]/g)?.at(-1);
  if (!last) return number ? Number(number) : Number.NaN;
  const end = number.lastIndexOf(last);
  const isGroup = number.indexOf(last) !== end;
  const whole = number.slice(0, end).replace(/[.,]/g, '');
  return Number(whole + (isGroup ? '' : '.') + number.slice(end + 1));
}

/** UTM covers the earth between these parallels; beyond them a digit is missing. */
const southEnd = -80;
const northEnd = 84;

export function locateUtmEntry({ zone, hemisphere, e, n }: UtmEntry): LatLon | undefined {
  const number = Number.parseInt(zone, 10);
  if (!(number >= 1 && number <= 60)) return undefined;
  const place = utmToLatLon(parseMetres(e), parseMetres(n), `${number}${hemisphere}`);
  const isOnEarth = place.lat >= southEnd && place.lat <= northEnd && Math.abs(place.lon) <= 180;
  return isOnEarth ? place : undefined;
}
