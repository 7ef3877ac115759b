import { localProjection } from '../../core/geometry/localPlane';
import type { TrackPoint } from './track';

const plane = localProjection(-47.93, -15.78);

/** A point so many metres east and north of a place near Brasília, so many seconds after the start; for tests. */
export function stepTo(
  eastM: number,
  northM: number,
  seconds: number,
  rest: Partial<TrackPoint> = {},
): TrackPoint {
  const [lon, lat] = plane.inverse({ x: eastM, y: northM });
  return {
    lat,
    lon,
    t: Date.UTC(2026, 5, 21, 15) + seconds * 1000,
    ...rest,
  };
}
