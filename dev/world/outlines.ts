import { sidesOf } from '../../src/core/geometry/ring.ts';
import { type Axis, leaves } from './division.ts';
import { cornersOf, neighbourLands, type Rectangle } from './layout.ts';
import { parcels } from './parcels.ts';
import { type Position, shiftEast, shiftNorth, toPlane } from './plane.ts';

/** Boundaries along the lines of the straight grid, bent with them: neighbours get the same vertices. */

/** Vertices by grid line: every boundary that runs along the line has all of them. */
const verticesByLine = new Map<string, Set<number>>();

function placesOnLine(axis: Axis, at: number) {
  const key = `${axis}${at}`;
  const places = verticesByLine.get(key) ?? new Set();
  verticesByLine.set(key, places);
  return places;
}

const unowned = leaves.filter(({ kind }) => kind !== 'land');
const corners = [
  ...parcels.flatMap((parcel) => parcel.corners),
  ...[...unowned, ...neighbourLands].flatMap(cornersOf),
];
for (const [u, v] of corners) {
  placesOnLine('u', u).add(v);
  placesOnLine('v', v).add(u);
}

/** Where a line is bent it gets a vertex every so many metres, if it leaves the straight way by so much. */
const chordM = 250;
const bentEnoughM = 1.5;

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
  return sidesOf(corners).flatMap(([corner, next]) => {
    const axis = corner[0] === next[0] ? 'u' : 'v';
    const at = axis === 'u' ? corner[0] : corner[1];
    const [from, to] = axis === 'u' ? [corner[1], next[1]] : [corner[0], next[0]];
    return [corner, ...placesBetween(axis, at, from, to).map((along) => onLine(axis, at, along))].map(
      toPlane,
    );
  });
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
  return sidesOf(cornersOf(land)).flatMap(side).map(toPlane);
}
