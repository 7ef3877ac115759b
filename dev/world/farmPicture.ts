import { readFileSync } from 'node:fs';
import { decode } from 'jpeg-js';
import { exampleSatelliteExtent } from '../../src/app/openProject/example/exampleFarm.ts';
import type { Colour } from './paints.ts';
import { metresPerLat, metresPerLon, origin } from './plane.ts';

/** The picture of the example farm that the program ships. */
const file = new URL('../../public/example-satellite.jpg', import.meta.url);
const [west, south, east, north] = exampleSatelliteExtent.bbox;

const { data, width, height } = decode(readFileSync(file), { formatAsRGBA: false, useTArray: true });
const leftM = (west - origin.lon) * metresPerLon;
const topM = (north - origin.lat) * metresPerLat;
const pixelWidthM = ((east - west) * metresPerLon) / width;
const pixelHeightM = ((north - south) * metresPerLat) / height;

/** Its colour at a place on the plane; beyond its edges the picture goes on as in a mirror. */
export function readFarmPicture(eastM: number, northM: number): Colour {
  // Never quite the last column and row, so that there is a pixel beyond to blend with.
  const x = mirror((eastM - leftM) / pixelWidthM - 0.5, width - 1.001);
  const y = mirror((topM - northM) / pixelHeightM - 0.5, height - 1.001);
  const column = Math.floor(x);
  const row = Math.floor(y);
  const at = (row * width + column) * 3;
  return [
    blend(at, x - column, y - row),
    blend(at + 1, x - column, y - row),
    blend(at + 2, x - column, y - row),
  ];
}

/** One colour between four pixels, of which the north-western one is named. */
function blend(at: number, across: number, down: number) {
  const below = at + width * 3;
  const upper = data[at]! * (1 - across) + data[at + 3]! * across;
  const lower = data[below]! * (1 - across) + data[below + 3]! * across;
  return upper * (1 - down) + lower * down;
}

function mirror(place: number, last: number) {
  if (place < 0) return -place;
  return place > last ? 2 * last - place : place;
}
