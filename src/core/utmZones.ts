/** Taken where nobody names a zone. */
export const defaultZone = '22S';

/** Degrees, below zero west of Greenwich. */
export function centralMeridian(zoneNumber: number): number {
  return zoneNumber * 6 - 183;
}

/** The zone's number; not whole for degrees that are no central meridian. */
export function zoneOfMeridian(degrees: number): number {
  return (degrees + 183) / 6;
}
