import { formatDecimal } from '../../core/format/format';
import type { LatLon } from '../../core/records';
import { parseZoneNumber } from '../../core/survey/manualSurvey';
import { inferUtmZone, latLonToUtm, utmToLatLon } from '../../core/systems/utmCoordinates';
import { type Hemisphere, isEasting, isUtmLatitude } from '../../core/systems/utmZones';
import { parseTypedNumber } from '../../core/typedNumber';

/** What is typed for a place in UTM. */
export interface UtmEntry {
  zone: string;
  hemisphere: Hemisphere;
  e: string;
  n: string;
}

export function beginUtmEntry({ lat, lon }: LatLon): UtmEntry {
  const zone = Number.parseInt(inferUtmZone(lon, lat), 10);
  return { zone: String(zone), hemisphere: lat < 0 ? 'S' : 'N', e: '', n: '' };
}

const metres = String.raw`\d{1,3}(?:\.\d{3})+(?:,\d+)?|\d{1,3}(?:,\d{3})+(?:\.\d+)?|\d+(?:[.,]\d+)?`;
const readoutPattern = new RegExp(
  String.raw`^\s*(\d{1,2})\s*([NS])\s+E\s*(${metres})\s+N\s*(${metres})\s*$`,
  'i',
);
/** "Fuso 23", "23S" or "22 K": neither the name of a point, "P12", nor a central meridian. */
const zonePatterns = [
  /(?:fuso|zona|zone|utm)\W*(\d{1,2})\s*([CDF-HJ-NP-X])?(?![\d.,A-Z])/i,
  /(?:^|[^\dA-Z.,−-])(\d{1,2})\s*([CDF-HJ-NP-X])(?![\d.,A-Z])/i,
];
const northingFirst = /N[^\dE]*\d[\d.,]*[^\dE]*E/i;
const leastMetres = 10_000;
/** Northings as large as this are Brazil's south of the equator. */
const leastSouthernMetres = 1e6;

/**
 * The whole entry from a copied pair such as "23S  E 234.567,89  N 8.245.678,12", "234567.89, 8245678.12" or
 * "22 K 234567.89 m E 8245678.12 m S"; what the text leaves out stays as it was. Undefined for anything else.
 */
export function parseUtmPair(text: string, entry: UtmEntry): UtmEntry | undefined {
  const [, ownZone, ownHemisphere, ownE, ownN] = readoutPattern.exec(text) ?? [];
  if (ownZone && ownHemisphere && ownE && ownN) {
    return { zone: ownZone, hemisphere: readHemisphere(ownHemisphere), e: ownE, n: ownN };
  }
  const [first, second] = findPair(text) ?? [];
  if (!first || !second) return undefined;
  const match = zonePatterns.map((pattern) => pattern.exec(text)).find((found) => found !== null);
  const [zoneText = '', zone = entry.zone, letter] = match ?? [];
  const isNorthingFirst =
    parseMetres(first) >= leastSouthernMetres ||
    (parseMetres(second) < leastSouthernMetres && northingFirst.test(text.replace(zoneText, '')));
  const [e, n] = isNorthingFirst ? [second, first] : [first, second];
  // In "Fuso 23 N 8245678" the letter is the northing's.
  const isBand =
    letter !== undefined && !(letter.toUpperCase() === 'N' && parseMetres(n) >= leastSouthernMetres);
  return { zone, hemisphere: isBand ? readHemisphere(letter) : entry.hemisphere, e, n };
}

/** The two coordinates of a text. Beside two long numbers "812,300" is a height, and only else 812 300 m. */
function findPair(text: string): string[] | undefined {
  const numbers = text.match(new RegExp(metres, 'g')) ?? [];
  const readings = [parseMetres, parseTypedNumber];
  return readings
    .map((read) => numbers.filter((number) => read(number) >= leastMetres))
    .find(({ length }) => length === 2);
}

/** "S" is the south, as surveyors write it; other letters are the bands that some programs print. */
function readHemisphere(letter: string): Hemisphere {
  const band = letter.toUpperCase();
  return band === 'S' || band < 'N' ? 'S' : 'N';
}

/** Metres as typed. In "234.567" the mark groups: no place in UTM has so few metres. */
export function parseMetres(text: string): number {
  const isGrouped = /^\s*[1-9]\d{0,2}[.,]\d{3}(?![.,\d])/.test(text);
  return parseTypedNumber(isGrouped ? text.replace(/[.,]/, '') : text);
}

export function locateUtmEntry({ zone, hemisphere, e, n }: UtmEntry): LatLon | undefined {
  const number = parseZoneNumber(zone);
  const easting = parseMetres(e);
  if (number === undefined || !isEasting(easting)) return undefined;
  const place = utmToLatLon(easting, parseMetres(n), `${number}${hemisphere}`);
  return isUtmLatitude(place.lat) && Math.abs(place.lon) <= 180 ? place : undefined;
}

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
  return `${Number.parseInt(zone, 10)}${lat < 0 ? 'S' : 'N'}  E ${formatDecimal(e, 2)}  N ${formatDecimal(n, 2)}`;
}
