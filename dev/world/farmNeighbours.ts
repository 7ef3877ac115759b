import { exampleVertices } from '../../src/app/openProject/example/exampleFarm.ts';
import { sidesOf } from '../../src/core/geometry/ring.ts';
import { cornersOf, farmBox } from './layout.ts';
import { outline } from './outlines.ts';
import { fromLonLat, type Position } from './plane.ts';

/** The example farm on the plane. */
export const farmRing = exampleVertices.map(({ lat, lon }) => fromLonLat([lon, lat]));

/** Vertices of the farm at which two neighbours meet. */
const meetingVertices = [0, 3, 8, 10, 11, 13];

/** The land between the farm and its surroundings, cut from the farm's corners outwards. */
export function listFarmNeighbours() {
  const outer = outline(cornersOf(farmBox)).reverse();
  const bearing = ([x, y]: Position) => Math.atan2(y, x);
  const turnBetween = (a: number, b: number) => Math.abs(Math.atan2(Math.sin(a - b), Math.cos(a - b)));
  const cuts = farmRing.flatMap((position, vertex) => {
    if (!meetingVertices.includes(vertex)) return [];
    const turns = outer.map((other) => turnBetween(bearing(other), bearing(position)));
    return [{ inner: vertex, outer: turns.indexOf(Math.min(...turns)) }];
  });
  const walk = (ring: Position[], from: number, to: number) =>
    from <= to ? ring.slice(from, to + 1) : [...ring.slice(from), ...ring.slice(0, to + 1)];
  return sidesOf(cuts).map(([from, to]) => [
    ...walk(outer, from.outer, to.outer),
    ...walk(farmRing, from.inner, to.inner).reverse(),
  ]);
}
