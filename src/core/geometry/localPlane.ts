import type { PlanePoint } from './ring';

/**
 * The ellipsoid of SIRGAS 2000 and WGS 84: metres to the equator, and the square of its eccentricity. Not one digit more
 * or less: reports are numbered by the areas that follow from it, and the same report keeps its number.
 */
export const equatorRadiusM = 6_378_137;
export const eccentricitySquared = 0.006_694_380_023;

/** On the ground: metres east and north. */
interface MetrePoint extends PlanePoint {
  readonly unit?: 'metre';
}

/** Metres east and north of a place, for drawings and sums of a few kilometres. */
export interface LocalPlane {
  forward: (lon: number, lat: number) => MetrePoint;
  inverse: (point: MetrePoint) => [lon: number, lat: number];
}

/** How the ground curves towards the east and towards the north, at a latitude in radians. */
export function curvatureAt(lat: number): { radiusEastM: number; radiusNorthM: number } {
  const flattening = 1 - eccentricitySquared * Math.sin(lat) ** 2;
  const radiusEastM = equatorRadiusM / Math.sqrt(flattening);
  return { radiusEastM, radiusNorthM: (radiusEastM * (1 - eccentricitySquared)) / flattening };
}

/**
 * Areas on it are those of the ellipsoid, which registries certify: on a sphere they would be up to 0.7 % larger. The
 * reference should be the middle of what is measured.
 */
export function localProjection(lon0: number, lat0: number): LocalPlane {
  const lat = (lat0 * Math.PI) / 180;
  const { radiusEastM, radiusNorthM } = curvatureAt(lat);
  const metresPerLatitude = (Math.PI / 180) * radiusNorthM;
  const metresPerLongitude = (Math.PI / 180) * radiusEastM * Math.cos(lat);
  return {
    forward: (lon, lat) => ({ x: (lon - lon0) * metresPerLongitude, y: (lat - lat0) * metresPerLatitude }),
    inverse: ({ x, y }) => [lon0 + x / metresPerLongitude, lat0 + y / metresPerLatitude],
  };
}
