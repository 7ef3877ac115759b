/** Taken where nobody names a zone. */
export const defaultZone = '22S';

/** Whether a text names a zone and its side of the equator as this program does: 22S. */
export function isUtmZoneLabel(zone: string): boolean {
  return /^([1-9]|0[1-9]|[1-5]\d|60)[NS]$/.test(zone);
}

/** Degrees, below zero west of Greenwich. */
export function centralMeridian(zoneNumber: number): number {
  return zoneNumber * 6 - 183;
}

/** The zone's number; not whole for degrees that are no central meridian. */
export function zoneOfMeridian(degrees: number): number {
  return (degrees + 183) / 6;
}
