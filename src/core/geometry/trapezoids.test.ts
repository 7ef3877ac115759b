/*
 * Compares the area summed from trapezoids in a local plane with a closed formula for the
 * ellipsoid, at several latitudes on both sides of the equator.
 */
import { expect, test } from 'vitest';
import { geometryAreaM2 } from './trapezoids';

const [equatorM, poleM] = [6_378_137, 6_356_752.314_14];
const e = Math.sqrt(1 - (poleM / equatorM) ** 2);

/** Exact, of the ellipsoid's surface between two meridians and two parallels. */
function fieldAreaM2(west: number, south: number, east: number, north: number): number {
  // The surface south of a parallel has a closed form in the sine of its latitude, so a field is
  // the difference of two such values times its width in radians.
  const radians = Math.PI / 180;
  const upTo = (lat: number) => {
    const sine = Math.sin(lat * radians);
    return sine / (1 - (e * sine) ** 2) + Math.atanh(e * sine) / e;
  };
  return (poleM ** 2 / 2) * (east - west) * radians * (upTo(north) - upTo(south));
}

test.each([
  [2.5, 0.015],
  [-2.5, 0.015],
  [-15, 0.1],
  [-30, 0.15],
])('an area at %f° is the one of the ellipsoid, for a farm %f° wide', (lat, size) => {
  const [west, south, east, north] = [-48, lat, -48 + size, lat + size];
  const corners = [
    [west, south],
    [east, south],
    [east, north],
    [west, north],
  ] as [number, number][];
  const areaM2 = geometryAreaM2({ type: 'Polygon', coordinates: [corners] });
  // A ratio makes the tolerance relative: within 0.000005 of 1, whatever the farm's size.
  expect(areaM2 / fieldAreaM2(west, south, east, north)).toBeCloseTo(1, 5);
});
