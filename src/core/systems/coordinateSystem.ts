import proj4, { type Converter } from 'proj4';
import type { LatLon, LonLat, PlaneVertex } from '../records';
import {
  agreesWithSirgas,
  type CoordinateSystemInfo,
  detectZone,
  parseCoordinateSystem,
  shiftedDatums,
} from './systemText';
import { defineUtm } from './utmCoordinates';
import { defaultZone, type Hemisphere, isEasting, isUtmLatitude, isUtmZone } from './utmZones';

/**
 * The one way between a survey's numbers and the earth. A survey names its system in a text that anybody may have
 * written; this is what follows from it for each of its points.
 */
export interface SurveySystem {
  text: string;
  /** Empty when the text names none that is known. */
  datum: string;
  projection: CoordinateSystemInfo['projection'];
  /** "23S"; "22S" when the text names none. */
  zone: string;
  hemisphere: Hemisphere;
}

export function readCoordinateSystem(text: string | null | undefined): SurveySystem {
  const { raw, datum, projection, zoneLabel } = parseCoordinateSystem(text);
  const named = zoneLabel ?? detectZone(raw);
  const zone = isUtmZone(Number.parseInt(named, 10)) ? named : defaultZone;
  return { text: raw, datum, projection, zone, hemisphere: zone.endsWith('S') ? 'S' : 'N' };
}

/** What the transformation engine is told of a survey's system. */
export function buildLotProjString(coordinateSystem: string): string {
  const { zone, datum } = readCoordinateSystem(coordinateSystem);
  return defineUtm(zone, shiftedDatums[datum]);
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

/**
 * Whether a property lies on the earth. One on a grid of its own lies nowhere: a total station's begins near 0, a town's
 * at E 150,000 and N 250,000, which a southern zone has in Antarctica.
 */
export function isOnGlobe({ centroid }: { centroid: PlaneVertex }, coordinateSystem: string): boolean {
  const { lat } = surveyToLatLon(centroid, readCoordinateSystem(coordinateSystem));
  return isEasting(centroid.e) && isUtmLatitude(lat);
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

/** Geographic positions of plane vertices, in the system of the survey that they belong to. */
export function vertexToLatLon(vertices: readonly PlaneVertex[], coordinateSystem: string): LonLat[] {
  const system = readCoordinateSystem(coordinateSystem);
  return vertices.map((vertex) => {
    const { lat, lon } = surveyToLatLon(vertex, system);
    return [lon, lat];
  });
}
