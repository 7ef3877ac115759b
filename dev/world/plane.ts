import { exampleSatelliteExtent } from '../../src/app/openProject/example/exampleFarm.ts';

/** Two numbers, eastwards first: on the straight grid, on the plane, or longitude and latitude. */
export type Position = readonly [number, number];

/**
 * The plane on which the municipality is laid out: metres east (x) and north (y) of the example farm. Its lines were
 * first ruled on a straight grid (u, v) and then bent, so that roads, rivers and boundaries run as they do outside;
 * near the farm both grids are the same.
 */
export const origin = { lat: exampleSatelliteExtent.centerLat, lon: exampleSatelliteExtent.centerLon };

const majorAxisM = 6_378_137;
const squaredEccentricity = 0.006_694_38;
const radians = Math.PI / 180;
const bulge = 1 - squaredEccentricity * Math.sin(origin.lat * radians) ** 2;
export const metresPerLat = ((majorAxisM * (1 - squaredEccentricity)) / bulge ** 1.5) * radians;
export const metresPerLon = (majorAxisM / Math.sqrt(bulge)) * Math.cos(origin.lat * radians) * radians;

const straightM = 2500;
const bentM = 8000;

/** 0 beside the farm, 1 farther off. */
function bend(distanceM: number) {
  const share = Math.min(1, Math.max(0, (Math.abs(distanceM) - straightM) / (bentM - straightM)));
  return share * share * (3 - 2 * share);
}

const wave = (distanceM: number, lengthM: number) => Math.sin((2 * Math.PI * distanceM) / lengthM);

/** How far the lines of one v are moved to the east. */
export function shiftEast(v: number) {
  return bend(v) * (700 * wave(v, 15_500) + 30 * wave(v, 3700));
}

/** How far what lies at one x is moved to the north. */
export function shiftNorth(x: number) {
  return bend(x) * (600 * wave(x, 17_000) + 60 * wave(x, 4100));
}

export function toPlane([u, v]: Position): Position {
  const x = u + shiftEast(v);
  return [x, v + shiftNorth(x)];
}

/** Longitude and latitude to a tenth of a millimetre. */
export function toLonLat([x, y]: Position): Position {
  return [round(origin.lon + x / metresPerLon), round(origin.lat + y / metresPerLat)];
}

const round = (degrees: number) => Math.round(degrees * 1e9) / 1e9;

export function fromLonLat([lon, lat]: Position): Position {
  return [(lon - origin.lon) * metresPerLon, (lat - origin.lat) * metresPerLat];
}

/** Position on the straight grid. */
export function toGrid([x, y]: Position): Position {
  const v = y - shiftNorth(x);
  return [x - shiftEast(v), v];
}
