import { centralMeridian, defaultZone, type Hemisphere, isUtmZone } from './utmZones';

/** The texts by which surveys name their coordinate system: how they are written, and how read. */

/** The text by which surveys name their system, given a zone such as "22S"; `parseCoordinateSystem` reads it. */
export function nameUtmSystem(datum: string, zone: string): string {
  return `${datum} / UTM zone ${zone}`;
}

export interface CoordinateSystemInfo {
  raw: string;
  /** Empty when the text names none that is known. */
  datum: string;
  projection: 'GEO' | 'UTM' | 'UNKNOWN';
  zone?: number;
  zoneLabel?: string;
  hemisphere?: Hemisphere;
  /** Degrees. */
  meridianoCentral?: number;
}

/** Also as other programs write them: "SAD_1969_UTM_Zone_23S" lies 66 m beside SIRGAS 2000. */
const datumPatterns: [RegExp, string][] = [
  [/sirgas[\s_-]*2000/i, 'SIRGAS 2000'],
  [/wgs[\s_-]*(?:19)?84/i, 'WGS 84'],
  [/(?:sad|south[\s_]american(?:[\s_]datum)?)[\s_-]*(?:19)?69/i, 'SAD 69'],
  [/c[óo]rrego[\s_-]+alegre/i, 'Córrego Alegre'],
];

/** The degrees in "MC 45 S" are those of the central meridian, and no zone's number. */
const meridianPattern = /(?:\bmc|meridiano(?: central)?)\W{0,3}\d{1,2}/gi;
const geographicPattern = /geogr|long\s*lat|lat\s*long|geod[ée]sic/i;
const zonePattern = /(?:utm|fuso|zone|zona)?[\s-]*(\d{1,2})\s*([NS])\b/i;
/** "UTM 23 Sul", as some collectors write it. */
const spelledZonePattern = /(?:^|\D)(\d{1,2})\s*(norte|sul|north|south)\b/i;

export function parseCoordinateSystem(text: string | null | undefined): CoordinateSystemInfo {
  const raw = text?.trim() ?? '';
  const datum = datumPatterns.find(([pattern]) => pattern.test(raw))?.[1] ?? '';
  if (geographicPattern.test(raw)) return { raw, datum, projection: 'GEO' };
  const zoned = raw.replace(meridianPattern, ',');
  const [, digits, side] = zonePattern.exec(zoned) ?? spelledZonePattern.exec(zoned) ?? [];
  const zone = Number(digits);
  if (!side || !isUtmZone(zone)) return { raw, datum, projection: 'UNKNOWN' };
  const hemisphere = /^n/i.test(side) ? 'N' : 'S';
  return {
    raw,
    datum,
    projection: 'UTM',
    zone,
    zoneLabel: `${zone}${hemisphere}`,
    hemisphere,
    meridianoCentral: centralMeridian(zone),
  };
}

/** The zone after the English word "zone", else "22S". For a survey's own text use `readCoordinateSystem`. */
export function detectZone(coordinateSystem: string): string {
  const [, number, hemisphere] = /zone\s*(\d+)\s*([NS])/i.exec(coordinateSystem) ?? [];
  return number && hemisphere ? number + hemisphere.toUpperCase() : defaultZone;
}
