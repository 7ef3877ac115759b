import { isRecord } from '../../core/checks';
import { getMainPolygonRings } from '../../core/earth/featureGeometry';
import type { FeatureGeometry, LonLatRing, PublicFeature } from '../../core/earth/publicFeature';
import { equatorRadiusM } from '../../core/geometry/localPlane';
import { openRing } from '../../core/geometry/ring';
import { isFiniteNumber } from '../../core/numbers';
import type { LonLat } from '../../core/records';
import { readCoordinateSystem, surveyToLatLon } from '../../core/systems/coordinateSystem';
import { nameEpsgSystem } from '../../core/systems/systemText';

/**
 * The polygons of a file's geometry in degrees; those in metres are converted. With them the heights along the largest
 * one's outline. None without a usable polygon.
 */
export function readImportedOutline(
  given: unknown,
  locateMetres?: LocateMetres,
): Pick<PublicFeature, 'geometry' | 'heights'> | undefined {
  if (!isRecord(given) || !Array.isArray(given.coordinates)) return undefined;
  const { type, coordinates } = given;
  if (type !== 'Polygon' && type !== 'MultiPolygon') return undefined;
  const polygons = (type === 'Polygon' ? [coordinates] : coordinates)
    .filter(isListOfRings)
    .map((rings) => ({
      rings: rings.map((ring) => normalizeRing(ring, locateMetres)),
      heights: readHeights(rings[0] ?? []),
    }))
    .filter(({ rings }) => isUsablePolygon(rings));
  const [first] = polygons;
  if (!first) return undefined;
  const geometry: FeatureGeometry =
    type === 'Polygon'
      ? { type, coordinates: first.rings }
      : { type, coordinates: polygons.map(({ rings }) => rings) };
  const main = getMainPolygonRings(geometry);
  return { geometry, heights: polygons.find(({ rings }) => rings === main)?.heights };
}

function isUsablePolygon([outer = [], ...holes]: LonLatRing[]): boolean {
  return openRing(outer).length >= 3 && [outer, ...holes].flat(2).every(Number.isFinite);
}

/** As it stands in a file. */
type GivenPosition = unknown[];

/** False for a damaged polygon: without one of its rings or corners its area would be another. */
function isListOfRings(polygon: unknown): polygon is GivenPosition[][] {
  const isRing = (ring: unknown) => Array.isArray(ring) && ring.every(Array.isArray);
  return Array.isArray(polygon) && polygon.every(isRing);
}

function normalizeRing(given: GivenPosition[], locateMetres = locateUnnamedMetres): LonLatRing {
  // Without one of its numbers a position is nowhere, and not on the equator.
  const plane = given.map(([x, y]): LonLat => [Number(x ?? Number.NaN), Number(y ?? Number.NaN)]);
  const [first] = plane;
  const isInMetres = first !== undefined && (Math.abs(first[0]) > 180 || Math.abs(first[1]) > 90);
  return isInMetres ? plane.map(locateMetres) : plane;
}

/** The third coordinates; none when all are zero, as programs fill them in. */
function readHeights(ring: GivenPosition[]): number[] | undefined {
  const heights = ring.map(([, , z]) => (isFiniteNumber(z) ? z : 0));
  return heights.some(Boolean) ? heights : undefined;
}

/** The place of a position in metres; not a number when its system is none that the map knows. */
export type LocateMetres = (position: LonLat) => LonLat;

export function placeInSystem(epsgCode: number): LocateMetres {
  const systemName = nameEpsgSystem(epsgCode);
  if (!systemName) return webMapCodes.includes(epsgCode) ? webMercatorToLonLat : () => nowhere;
  const system = readCoordinateSystem(systemName);
  return ([e, n]) => {
    const { lat, lon } = surveyToLatLon({ e, n }, system);
    return [lon, lat];
  };
}

/** The plane of web maps has had several codes. */
const webMapCodes = [3857, 3785, 900913, 102100, 102113];

const nowhere: LonLat = [Number.NaN, Number.NaN];

/** In the metres of web maps Brazil lies west of zero; UTM and the polyconic projection count eastwards. */
export const locateUnnamedMetres: LocateMetres = (position) =>
  position[0] > 0 ? nowhere : webMercatorToLonLat(position);

function webMercatorToLonLat([x, y]: LonLat): LonLat {
  const degrees = 180 / Math.PI;
  const lat = 2 * Math.atan(Math.exp(y / equatorRadiusM)) - Math.PI / 2;
  return [(x / equatorRadiusM) * degrees, lat * degrees];
}
