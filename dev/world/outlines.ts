import type { Axis } from './division.ts';
import type { Rectangle } from './layout.ts';
import { pairsOf } from './lists.ts';
import { type Position, shiftEast, shiftNorth, toLonLat, toPlane } from './plane.ts';
import { closeRing } from './rings.ts';

/** Boundaries along the lines of the straight grid, bent with them: neighbours get the same vertices. */

/** West, south, east and north end. */
export type Box = [number, number, number, number];

export interface Area {
  /** Closed and counter-clockwise, in degrees. */
  ring: Position[];
  box: Box;
  areaHa: number;
}

export const cornersOf = ({ u0, v0, u1, v1 }: Rectangle): Position[] => [
  [u0, v0],
  [u1, v0],
  [u1, v1],
  [u0, v1],
];

const chordM = 250;
const bentEnoughM = 1.5;
/** Vertices by grid line: every boundary that runs along the line has all of them. */
const verticesByLine = new Map<string, Set<number>>();

function placesOnLine(axis: Axis, at: number) {
  const key = `${axis}${at}`;
  const places = verticesByLine.get(key) ?? new Set();
  verticesByLine.set(key, places);
  return places;
}

export function registerCorners(corners: Position[]) {
  for (const [u, v] of corners) {
    placesOnLine('u', u).add(v);
    placesOnLine('v', v).add(u);
  }
}

export const onLine = (axis: Axis, at: number, along: number): Position =>
  axis === 'u' ? [at, along] : [along, at];

const bentPlaces = new Map<string, boolean>();

/** Whether lines of one direction are bent enough there to need a vertex. */
function isBentAt(axis: Axis, along: number) {
  const key = `${axis}${along}`;
  let isBent = bentPlaces.get(key);
  if (isBent === undefined) {
    const shift = axis === 'u' ? shiftEast : shiftNorth;
    isBent = Math.abs(shift(along - chordM) + shift(along + chordM) - 2 * shift(along)) > bentEnoughM;
    bentPlaces.set(key, isBent);
  }
  return isBent;
}

/** Places between two ends of a grid line, in that direction: corners of other boundaries, and where the line bends. */
export function placesBetween(axis: Axis, at: number, from: number, to: number) {
  const [low, high] = from < to ? [from, to] : [to, from];
  const places = [...placesOnLine(axis, at)].filter((along) => along > low && along < high);
  for (let along = Math.ceil(low / chordM) * chordM; along < high; along += chordM) {
    if (along > low && isBentAt(axis, along)) places.push(along);
  }
  places.sort((a, b) => a - b);
  const distinct = places.filter((along, index) => along !== places[index - 1]);
  return from < to ? distinct : distinct.reverse();
}

/** An open ring on the plane, in metres, from corners whose sides run along the grid. */
export function outline(corners: Position[]) {
  return pairsOf(closeRing(corners)).flatMap(([corner, next]) => {
    const axis = corner[0] === next[0] ? 'u' : 'v';
    const at = axis === 'u' ? corner[0] : corner[1];
    const [from, to] = axis === 'u' ? [corner[1], next[1]] : [corner[0], next[0]];
    return [corner, ...placesBetween(axis, at, from, to).map((along) => onLine(axis, at, along))].map(
      toPlane,
    );
  });
}

export function boxOf(positions: Position[]) {
  const box: Box = [Infinity, Infinity, -Infinity, -Infinity];
  for (const [x, y] of positions) {
    if (x < box[0]) box[0] = x;
    if (y < box[1]) box[1] = y;
    if (x > box[2]) box[2] = x;
    if (y > box[3]) box[3] = y;
  }
  return box;
}

export const middleOf = ([west, south, east, north]: Box): Position => [
  (west + east) / 2,
  (south + north) / 2,
];

export const boxesMeet = (a: Box, b: Box) => a[0] <= b[2] && a[2] >= b[0] && a[1] <= b[3] && a[3] >= b[1];

/** Positive for a ring that runs counter-clockwise. */
function signedAreaOf(ring: Position[]) {
  let doubled = 0;
  for (const [[x, y], [nextX, nextY]] of pairsOf(closeRing(ring))) doubled += x * nextY - nextX * y;
  return doubled / 2;
}

/** What the services know of a place. */
export function describeArea(planeRing: Position[]): Area {
  const areaM2 = signedAreaOf(planeRing);
  const ring = closeRing(planeRing.map(toLonLat));
  if (areaM2 < 0) ring.reverse();
  return { ring, box: boxOf(ring), areaHa: Math.round(Math.abs(areaM2)) / 10_000 };
}

/** An outline that shares its sides with nobody. */
export function outlineAlone(land: Rectangle) {
  const stepsOf = (from: number, to: number) => Math.max(1, Math.ceil(Math.abs(to - from) / chordM));
  const side = ([[ua, va], [ub, vb]]: [Position, Position]) => {
    const steps = Math.max(stepsOf(ua, ub), stepsOf(va, vb));
    return Array.from(
      { length: steps },
      (_, i): Position => [ua + ((ub - ua) * i) / steps, va + ((vb - va) * i) / steps],
    );
  };
  return pairsOf(closeRing(cornersOf(land)))
    .flatMap(side)
    .map(toPlane);
}
