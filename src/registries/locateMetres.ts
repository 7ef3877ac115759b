import { readCoordinateSystem, surveyToLatLon } from '../core/coordinateSystem';
import { nameEpsgSystem } from '../core/epsgSystems';
import { equatorRadiusM } from '../core/geometry/localPlane';
import type { LonLat } from '../core/webMercator';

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
