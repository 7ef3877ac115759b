import type { PlaneVertex } from '../core/ringGeometry';

/** The same places where what was taken for the easting is the northing. */
export const exchangeAxes = <Place extends PlaneVertex>(places: readonly Place[]): Place[] =>
  places.map((place) => ({ ...place, e: place.n, n: place.e }));
