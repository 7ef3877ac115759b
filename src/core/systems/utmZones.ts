import type { LatLon } from '../records';

/** Taken where nobody names a zone. */
export const defaultZone = '22S';

export type Hemisphere = 'S' | 'N';

/** False for NaN, too. */
export const isUtmZone = (zoneNumber: number) => zoneNumber >= 1 && zoneNumber <= 60;

/** Whether a text names a zone and its side of the equator as this program does: 22S. */
export function isUtmZoneLabel(zone: string): boolean {
  return /^\d{1,2}[NS]$/.test(zone) && isUtmZone(Number.parseInt(zone, 10));
}

/** Degrees, below zero west of Greenwich. */
export function centralMeridian(zoneNumber: number): number {
  return zoneNumber * 6 - 183;
}

/** The zone's number; not whole for degrees that are no central meridian. */
export function zoneOfMeridian(degrees: number): number {
  return (degrees + 183) / 6;
}

/** Metres; smaller eastings belong to a local grid, such as a total station's or a drawing's own. */
export const leastEasting = 100_000;
/** No survey lies farther from its zone's middle: beyond these metres a digit is wrong, or E and N are exchanged. */
export const greatestEasting = 900_000;
export const isEasting = (value: number) => value >= leastEasting && value <= greatestEasting;
/** A farm on the equator, such as those around Macapá, is surveyed whole with southern northings. */
export const isNorthing = (value: number) => value >= 0 && value <= 10_050_000;
/** The warning of places outside Brazil leaves a margin above `isNorthing`. */
export const largestNorthing = 11_000_000;
/** Brazil reaches 580 km north of the equator; south of it northings begin above 6,000 km. */
export const southernNorthing = 1_000_000;
/** UTM covers the earth between these parallels: a place beyond them was read in the wrong zone, or lacks a digit. */
export const isUtmLatitude = (lat: number) => lat >= -80 && lat <= 84;

/** Also false for coordinates that are not a number. */
export function isOnEarth({ lat, lon }: LatLon): boolean {
  return Math.abs(lat) <= 90 && Math.abs(lon) <= 180;
}

/** Metres. No property is so large: a farther place lacks a digit, or is another measure. */
export const largestSurveyM = 100_000;
/** The same in degrees. */
export const largestSurveyDeg = 1;
