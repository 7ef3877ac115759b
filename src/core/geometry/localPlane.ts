import type { PlanePoint } from './ring';

/** Metres; the sphere of the web map and of every area that is measured on it. */
export const earthRadiusM = 6_378_137;

/** On the ground: metres east and north. */
export interface MetrePoint extends PlanePoint {
  readonly unit?: 'metre';
}

/** Metres east and north of a place, for drawings and sums of a few kilometres. */
export interface LocalPlane {
  forward: (lon: number, lat: number) => MetrePoint;
  inverse: (point: MetrePoint) => [lon: number, lat: number];
}

export function localProjection(lon0: number, lat0: number): LocalPlane {
  const metresPerDegree = (Math.PI / 180) * earthRadiusM;
  const metresPerLongitude = metresPerDegree * Math.cos((lat0 * Math.PI) / 180);
  return {
    forward: (lon, lat) => ({ x: (lon - lon0) * metresPerLongitude, y: (lat - lat0) * metresPerDegree }),
    inverse: ({ x, y }) => [lon0 + x / metresPerLongitude, lat0 + y / metresPerDegree],
  };
}
