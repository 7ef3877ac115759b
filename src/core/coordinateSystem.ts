import proj4, { type Converter } from 'proj4';
import { agreesWithSirgas, shiftedDatums } from './datums';
import type { LatLon } from './records';
import type { PlaneVertex } from './ringGeometry';
import { detectZone, nameUtmSystem, parseCoordinateSystem } from './systemText';
import { defineUtm } from './utmCoordinates';
import { defaultZone } from './utmZones';

/**
 * The one way between a survey's numbers and the earth. A survey names its system in a text that anybody may have
 * written; this is what follows from it for each of its points.
 */
export interface SurveySystem {
  text: string;
  /** Empty when the text names none that is known. */
  datum: string;
  projection: 'GEO' | 'UTM' | 'UNKNOWN';
  /** "23S"; "22S" when the text names none. */
  zone: string;
  hemisphere: 'N' | 'S';
}

export function readCoordinateSystem(text: string | null | undefined): SurveySystem {
  const { raw, datum, projection, zoneLabel } = parseCoordinateSystem(text);
  const named = zoneLabel ?? detectZone(raw);
  const number = Number.parseInt(named, 10);
  const zone = number >= 1 && number <= 60 ? named : defaultZone;
  return { text: raw, datum, projection, zone, hemisphere: zone.endsWith('S') ? 'S' : 'N' };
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

/** What the transformation engine is told of a survey's system. */
export function buildLotProjString(coordinateSystem: string): string {
  const { zone, datum } = readCoordinateSystem(coordinateSystem);
  return defineUtm(zone, shiftedDatums[datum]);
}

/**
 * The shift that the program used for SAD 69 before, 0.75 m off: records that were stored under a place on the map
 * are still found with it.
 */
const formerShift = '+ellps=aust_SA +towgs84=-66.87,4.37,-38.52,0,0,0,0';

/** Where earlier versions of the program placed a survey in SAD 69; nothing for all others. */
export function findFormerPlaces(points: readonly PlaneVertex[], system: SurveySystem): LatLon[] | undefined {
  if (system.datum !== 'SAD 69') return undefined;
  const converter = proj4('WGS84', defineUtm(system.zone, formerShift));
  return points.map(({ e, n }) => {
    const [lon, lat] = converter.inverse([e, n]) as [number, number];
    return { lat, lon };
  });
}

/** By the survey's text: reading a definition costs 250 times a conversion. */
const converters = new Map<string, Converter>();

function converterOf({ text }: SurveySystem): Converter {
  let converter = converters.get(text);
  if (!converter) {
    converter = proj4('WGS84', buildLotProjString(text));
    converters.set(text, converter);
  }
  return converter;
}

/** Degrees in WGS 84, which SIRGAS 2000 agrees with; NaN for coordinates that are no numbers. */
export function surveyToLatLon({ e, n }: PlaneVertex, system: SurveySystem): LatLon {
  if (!Number.isFinite(e) || !Number.isFinite(n)) return { lat: Number.NaN, lon: Number.NaN };
  const [lon, lat] = converterOf(system).inverse([e, n]) as [number, number];
  return { lat, lon };
}

/** The survey's own metres for a position on the earth. */
export function latLonToSurvey({ lat, lon }: LatLon, system: SurveySystem): PlaneVertex {
  if (!Number.isFinite(lat) || !Number.isFinite(lon)) return { e: Number.NaN, n: Number.NaN };
  const [e, n] = converterOf(system).forward([lon, lat]) as [number, number];
  return { e, n };
}

/** The heads of a table's degrees, which are always SIRGAS 2000's, also beside metres of another datum. */
export function nameDegreeColumns(coordinateSystem: string): [latitude: string, longitude: string] {
  return agreesWithSirgas(readCoordinateSystem(coordinateSystem).datum)
    ? ['Latitude', 'Longitude']
    : ['Lat. SIRGAS 2000', 'Long. SIRGAS 2000'];
}
