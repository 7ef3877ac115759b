import type { PlaneVertex } from './geometry/ringGeometry';

/**
 * Documents print coordinates to the millimetre, and whoever checks them computes azimuths and areas from those.
 * Converted or drawn positions have more decimals, which would show in the last digits of everything derived.
 */
export function roundToMillimetre<Point extends PlaneVertex>(point: Point): Point {
  const e = Number(point.e.toFixed(3));
  const n = Number(point.n.toFixed(3));
  return e === point.e && n === point.n ? point : { ...point, e, n };
}
