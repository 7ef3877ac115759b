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

/**
 * Datums that lie tens or hundreds of metres beside SIRGAS 2000: ellipsoid and shift. WGS 84 agrees with it. IBGE's shift
 * of SAD 69 is in force since 2005.
 */
export const shiftedDatums: Record<string, string> = {
  'SAD 69': '+ellps=aust_SA +towgs84=-67.35,3.88,-38.22,0,0,0,0',
  'Córrego Alegre': '+ellps=intl +towgs84=-206.05,168.28,-3.82,0,0,0,0',
};

/** The datums that forms offer. */
export const offeredDatums: readonly string[] = ['SIRGAS 2000', 'WGS 84', 'SAD 69'];

/** Whether places in this datum lie beside those of SIRGAS 2000. */
export const isShiftedDatum = (datum: string) => datum in shiftedDatums;

/** Whether numbers in the datum can stand for SIRGAS 2000, as INCRA wants them. */
export function agreesWithSirgas(datum: string): boolean {
  return !isShiftedDatum(datum);
}

/** UTM in the datums of Brazil by EPSG code, withdrawn ones too: first and last code, zone of the first. */
const utmCodes = [
  { first: 31965, last: 31976, zone: 11, hemisphere: 'N', datum: 'SIRGAS 2000' },
  { first: 6210, last: 6211, zone: 23, hemisphere: 'N', datum: 'SIRGAS 2000' },
  { first: 31977, last: 31985, zone: 17, hemisphere: 'S', datum: 'SIRGAS 2000' },
  { first: 32601, last: 32660, zone: 1, hemisphere: 'N', datum: 'WGS 84' },
  { first: 32701, last: 32760, zone: 1, hemisphere: 'S', datum: 'WGS 84' },
  { first: 29168, last: 29172, zone: 18, hemisphere: 'N', datum: 'SAD 69' },
  { first: 29118, last: 29122, zone: 18, hemisphere: 'N', datum: 'SAD 69' },
  { first: 29187, last: 29195, zone: 17, hemisphere: 'S', datum: 'SAD 69' },
  { first: 29177, last: 29185, zone: 17, hemisphere: 'S', datum: 'SAD 69' },
  { first: 5875, last: 5877, zone: 18, hemisphere: 'S', datum: 'SAD 69' },
  { first: 5531, last: 5535, zone: 21, hemisphere: 'S', datum: 'SAD 69' },
  { first: 5858, last: 5858, zone: 22, hemisphere: 'S', datum: 'SAD 69' },
  { first: 22521, last: 22525, zone: 21, hemisphere: 'S', datum: 'Córrego Alegre' },
] as const;

/** The text of a plane system that other programs name by its EPSG code. */
export function nameEpsgSystem(code: number): string | undefined {
  const row = utmCodes.find(({ first, last }) => code >= first && code <= last);
  return row && nameUtmSystem(row.datum, `${row.zone + code - row.first}${row.hemisphere}`);
}
