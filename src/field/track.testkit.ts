import type { TrackPoint } from './track';

const metresPerDegree = 111_194.93;

/** A point so many metres east and north of a place near Brasília, so many seconds after the start; for tests. */
export function stepTo(
  eastM: number,
  northM: number,
  seconds: number,
  rest: Partial<TrackPoint> = {},
): TrackPoint {
  const lat = -15.78;
  return {
    lat: lat + northM / metresPerDegree,
    lon: -47.93 + eastM / (metresPerDegree * Math.cos((lat * Math.PI) / 180)),
    t: Date.UTC(2026, 5, 21, 15) + seconds * 1000,
    ...rest,
  };
}
