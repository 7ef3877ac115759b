import { eccentricitySquared } from '../geometry/localPlane';
import type { PlaneVertex } from '../records';
import { readCoordinateSystem, type SurveySystem } from './coordinateSystem';
import { utmToLatLon } from './utmCoordinates';
import { centralMeridian, defaultZone, isUtmZone } from './utmZones';

const secondEccentricitySquared = eccentricitySquared / (1 - eccentricitySquared);
/** On its central meridian UTM draws everything a little smaller, so that the edges of the zone don't get too large. */
const centralScaleFactor = 0.9996;

export interface ScaleConvergence {
  /** Point scale factor. */
  k: number;
  convergenceDeg: number;
}

/** The central meridian of a zone number or label ("23S"); that of the default zone when it names no UTM zone. */
export function computeCentralMeridian(zone: number | string): number {
  const number = typeof zone === 'number' ? Math.trunc(zone) : Number.parseInt(zone, 10);
  return centralMeridian(isUtmZone(number) ? number : Number.parseInt(defaultZone, 10));
}

/** The central meridian of the zone that a survey's coordinate-system text names. */
export function computeSystemCentralMeridian(coordinateSystem: string): number {
  return centralMeridian(Number.parseInt(readCoordinateSystem(coordinateSystem).zone, 10));
}

/** UTM point scale factor and grid convergence; all arguments in degrees. */
export function computeUtmScaleAndConvergence(
  latitude: number,
  longitude: number,
  meridian: number,
): ScaleConvergence {
  const phi = (latitude * Math.PI) / 180;
  const deltaLambda = ((longitude - meridian) * Math.PI) / 180;
  const cosSquared = Math.cos(phi) ** 2;
  const etaSquared = secondEccentricitySquared * cosSquared;
  const tanSquared = Math.tan(phi) ** 2;
  const a = deltaLambda ** 2 * cosSquared;
  // The fourth powers count: near a zone's edge they are the last printed digit.
  const k =
    centralScaleFactor *
    (1 + (a / 2) * (1 + etaSquared) + (a ** 2 / 24) * (5 - 4 * tanSquared + 14 * etaSquared));
  const gamma =
    deltaLambda *
    Math.sin(phi) *
    (1 + (a / 3) * (1 + 3 * etaSquared + 2 * etaSquared ** 2) + (a ** 2 / 15) * (2 - tanSquared));
  // Adding 0 turns the meridian's -0 into 0, which no document may print with a minus sign.
  return { k, convergenceDeg: (gamma * 180) / Math.PI + 0 };
}

/** The same of a survey's own grid at one of its points; the grid stays as it is wherever its datum puts it. */
export function computeSurveyGrid({ e, n }: PlaneVertex, { zone }: SurveySystem): ScaleConvergence {
  const { lat, lon } = utmToLatLon(e, n, zone);
  return computeUtmScaleAndConvergence(lat, lon, computeCentralMeridian(zone));
}
