/*
 * Checks which feature or boundary a tap means, using nested and overlapping squares on a flat
 * projection. Each row taps one place and names the id or code that must win.
 */
import { expect, test } from 'vitest';
import type { PublicFeature } from '../core/publicFeature';
import type { IbgeBoundary } from '../registries/ibgeBoundaries';
import { chooseTapped } from './pickFeature';

/** Squares in a world where a degree is a hundred pixels. */
function square(id: string, west: number, south: number, side: number): PublicFeature {
  const [east, north] = [west + side, south + side];
  const ring: [number, number][] = [
    [west, south],
    [east, south],
    [east, north],
    [west, north],
  ];
  return { id, geometry: { type: 'Polygon', coordinates: [ring] } } as unknown as PublicFeature;
}
/**
 * Pixel rows grow downwards while latitude grows upwards, hence the minus.
 */
const pixelOf = ({ lat, lon }: { lat: number; lon: number }) => ({ x: lon * 100, y: -lat * 100 });

const farm = square('farm', 1, 1, 1);
const lot = square('lot', 1.2, 1.2, 0.2);
const parcel = square('parcel', 1, 1, 2);
const reserve = square('reserve', 0, 0, 3);
const municipality = { ...square('', 0, 0, 10), code: 'municipality' } as unknown as IbgeBoundary;

// At 2.05, 2.05 the tap is outside the farm but inside the parcel; the farm's corner at 2, 2 is
// about 7 pixels away, within reach, so it wins.
test.each([
  ['the smaller of two nested', 1.3, 1.3, 'lot'],
  ['what was imported before a registry', 1.8, 1.8, 'farm'],
  ['an imported one whose vertex is near', 2.05, 2.05, 'farm'],
  ['the first layer that has something there', 2.5, 2.5, 'parcel'],
  ['a later layer', 0.5, 0.5, 'reserve'],
  ['a municipality beside all', 5, 5, 'municipality'],
  ['nothing', 20, 20, undefined],
])('chooses %s', (_, lon, lat, id) => {
  // The empty layer in the middle must be passed over for the reserve to be found.
  const shown = {
    imported: [farm, lot],
    registries: [[parcel], [], [reserve]],
    municipalities: [municipality],
  };
  const tapped = chooseTapped(shown, { lat, lon }, pixelOf({ lat, lon }), pixelOf);
  expect(tapped && ('feature' in tapped ? tapped.feature.id : tapped.boundary.code)).toBe(id);
});
