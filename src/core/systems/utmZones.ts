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
