import proj4, { type Converter } from 'proj4';
import type { LatLon } from './records';

export const defaultZone = '22S';

const wgs84Definition = '+proj=longlat +datum=WGS84 +no_defs';
const sirgas2000Definition = '+proj=longlat +ellps=GRS80 +no_defs';

/**
 * SIRGAS 2000 stands on the ellipsoid GRS 80. Named as a datum the engine doesn't know it and takes WGS 84's
 * ellipsoid, whose northings lie up to 0.1 mm beside: every twentieth printed millimetre would be another.
 */
function utmDefinition(zoneNumber: number, zone: string): string {
  const south = /s$/i.test(zone) ? ' +south' : '';
  return `+proj=utm +zone=${zoneNumber}${south} +ellps=GRS80 +units=m +no_defs`;
}

const registeredZones = ['18S', '19S', '20S', '21S', '22S', '23S', '24S', '25S', '22N', '23N'];

proj4.defs([
  ['WGS84', wgs84Definition],
  ['SIRGAS2000', sirgas2000Definition],
  ...registeredZones.map((zone): [string, string] => [zone, utmDefinition(Number.parseInt(zone, 10), zone)]),
]);

/** Reading a definition costs 250 times a conversion, so each pair is read once. */
const converters = new Map<string, Converter>();

function converterBetween(geographicName: string, planeDefinition: string): Converter {
  const key = `${geographicName} ${planeDefinition}`;
  let converter = converters.get(key);
  if (!converter) {
    converter = proj4(geographicName, planeDefinition);
    converters.set(key, converter);
  }
  return converter;
}

interface UtmPosition {
  e: number;
  n: number;
  zone: string;
}

/** The zone after the English word "zone", else "22S". For a survey's own text use `readCoordinateSystem`. */
export function detectZone(coordinateSystem: string): string {
  const [, number, hemisphere] = /zone\s*(\d+)\s*([NS])/i.exec(coordinateSystem) ?? [];
  return number && hemisphere ? number + hemisphere.toUpperCase() : defaultZone;
}

export function inferUtmZone(lon: number, lat: number): string {
  return `${Math.floor((lon + 180) / 6) + 1}${lat < 0 ? 'S' : 'N'}`;
}

export function utmToLatLon(e: number, n: number, zone: string): LatLon {
  if (!Number.isFinite(e) || !Number.isFinite(n)) return { lat: Number.NaN, lon: Number.NaN };
  const [lon, lat] = converterBetween('WGS84', inverseDefinition(zone)).inverse([e, n]) as [number, number];
  return { lat, lon };
}

function inverseDefinition(zone: string): string {
  const number = Number.parseInt(zone, 10);
  return number >= 1 && number <= 60 ? utmDefinition(number, zone) : utmDefinition(22, defaultZone);
}

export function latLonToUtm(lat: number, lon: number, zone = inferUtmZone(lon, lat)): UtmPosition {
  return projectToUtm('WGS84', utmDefinition(Number.parseInt(zone, 10), zone), lat, lon, zone);
}

/** For coordinates of official documents. Throws a RangeError when the zone is none. */
export function sirgas2000LatLonToUtm(lat: number, lon: number, zone = inferUtmZone(lon, lat)): UtmPosition {
  const [, digits, hemisphere] = /^(\d{1,2})([NS])$/i.exec(zone) ?? [];
  const number = Number(digits);
  if (!hemisphere || number < 1 || number > 60) throw new RangeError(`Zona UTM inválida: ${zone}`);
  const label = `${number}${hemisphere.toUpperCase()}`;
  return projectToUtm('SIRGAS2000', utmDefinition(number, zone), lat, lon, label);
}

function projectToUtm(
  geographicName: string,
  definition: string,
  lat: number,
  lon: number,
  zone: string,
): UtmPosition {
  if (!Number.isFinite(lat) || !Number.isFinite(lon)) return { e: Number.NaN, n: Number.NaN, zone };
  const [e, n] = converterBetween(geographicName, definition).forward([lon, lat]) as [number, number];
  return { e, n, zone };
}

/** Degrees, below zero west of Greenwich. */
export function centralMeridian(zoneNumber: number): number {
  return zoneNumber * 6 - 183;
}

/** The zone's number; not whole for degrees that are no central meridian. */
export function zoneOfMeridian(degrees: number): number {
  return (degrees + 183) / 6;
}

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
  hemisphere?: 'N' | 'S';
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

const geographicPattern = /geogr|long\s*lat|lat\s*long|geod[ée]sic/i;
const zonePattern = /(?:utm|fuso|zone|zona)?[\s-]*(\d{1,2})\s*([NS])\b/i;
/** "UTM 23 Sul", as some collectors write it. */
const spelledZonePattern = /(?:^|\D)(\d{1,2})\s*(norte|sul|north|south)\b/i;

export function parseCoordinateSystem(text: string | null | undefined): CoordinateSystemInfo {
  const raw = text?.trim() ?? '';
  const datum = datumPatterns.find(([pattern]) => pattern.test(raw))?.[1] ?? '';
  if (geographicPattern.test(raw)) return { raw, datum, projection: 'GEO' };
  const [, digits, side] = zonePattern.exec(raw) ?? spelledZonePattern.exec(raw) ?? [];
  const zone = Number(digits);
  if (!side || zone < 1 || zone > 60) return { raw, datum, projection: 'UNKNOWN' };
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
