import proj4, { type Converter } from 'proj4';
import type { LatLon, PlaneVertex } from '../records';
import { defaultZone, isUtmZone } from './utmZones';

const wgs84Definition = '+proj=longlat +datum=WGS84 +no_defs';
const sirgas2000Definition = '+proj=longlat +ellps=GRS80 +no_defs';

/**
 * What the transformation engine is told of a zone such as "23S". SIRGAS 2000 stands on the ellipsoid GRS 80. Named as a
 * datum the engine doesn't know it and takes WGS 84's ellipsoid, whose northings lie up to 0.1 mm beside: every twentieth
 * printed millimetre would be another.
 */
export function defineUtm(zone: string, ellipsoid = '+ellps=GRS80'): string {
  const south = /s$/i.test(zone) ? ' +south' : '';
  return `+proj=utm +zone=${Number.parseInt(zone, 10)}${south} ${ellipsoid} +units=m +no_defs`;
}

/** The engine also knows Brazil's zones by their names. */
const registeredZones = ['18S', '19S', '20S', '21S', '22S', '23S', '24S', '25S', '22N', '23N'];

proj4.defs([
  ['WGS84', wgs84Definition],
  ['SIRGAS2000', sirgas2000Definition],
  ...registeredZones.map((zone): [string, string] => [zone, defineUtm(zone)]),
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

interface UtmPosition extends PlaneVertex {
  zone: string;
}

export function inferUtmZone(lon: number, lat: number): string {
  return `${Math.floor((lon + 180) / 6) + 1}${lat < 0 ? 'S' : 'N'}`;
}

export function utmToLatLon(e: number, n: number, zone: string): LatLon {
  if (!Number.isFinite(e) || !Number.isFinite(n)) return { lat: Number.NaN, lon: Number.NaN };
  const knownZone = isUtmZone(Number.parseInt(zone, 10)) ? zone : defaultZone;
  const [lon, lat] = converterBetween('WGS84', defineUtm(knownZone)).inverse([e, n]) as [number, number];
  return { lat, lon };
}

export function latLonToUtm(lat: number, lon: number, zone = inferUtmZone(lon, lat)): UtmPosition {
  return projectToUtm('WGS84', { lat, lon }, zone);
}

/** "23S" for a zone between 1 and 60 in whatever case; none for any other text. */
export function parseZoneLabel(text: string): string | undefined {
  const [, digits, hemisphere] = /^(\d{1,2})([NS])$/i.exec(text) ?? [];
  const number = Number(digits);
  return hemisphere && isUtmZone(number) ? `${number}${hemisphere.toUpperCase()}` : undefined;
}

/** For coordinates of official documents. Throws a RangeError when the zone is none. */
export function sirgas2000LatLonToUtm(lat: number, lon: number, zone = inferUtmZone(lon, lat)): UtmPosition {
  const label = parseZoneLabel(zone);
  if (!label) throw new RangeError(`Zona UTM inválida: ${zone}`);
  return projectToUtm('SIRGAS2000', { lat, lon }, label);
}

function projectToUtm(geographicName: string, { lat, lon }: LatLon, zone: string): UtmPosition {
  if (!Number.isFinite(lat) || !Number.isFinite(lon)) return { e: Number.NaN, n: Number.NaN, zone };
  const [e, n] = converterBetween(geographicName, defineUtm(zone)).forward([lon, lat]) as [number, number];
  return { e, n, zone };
}
