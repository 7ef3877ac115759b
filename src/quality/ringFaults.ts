import { boxAround, visitMeetingBoxes } from '../core/geometry/meetingBoxes';
import { sidesOf } from '../core/geometry/ring';
import { computeSideDistance } from '../core/geometry/ringGeometry';
import { areNeighbours, segmentsMeet } from '../core/geometry/ringOrientation';
import type { PlaneVertex } from '../core/records';

/** Finds what keeps a ring of vertices from being a boundary: sides that cross, vertices in one place. */

const boxTolerance = 1e-9;
/** Metres. */
export const coincidentVertexDistance = 0.05;

/** Indices of two vertices or sides, in their order in the ring. */
type IndexPair = [number, number];

type Side<Vertex> = [from: Vertex, to: Vertex];

/** The first two sides of a perimeter that cross or touch. */
export function findCrossedSides<Vertex extends PlaneVertex>(
  vertices: readonly Vertex[],
): [Side<Vertex>, Side<Vertex>] | undefined {
  // Without sides between coincident vertices: these touch, and no other order of the vertices would change that.
  const ring = sidesOf(vertices).flatMap(([from, to]) =>
    computeSideDistance(from, to) >= coincidentVertexDistance ? from : [],
  );
  const sides = sidesOf(ring);
  const crossing = findFirstCrossing(sides);
  return crossing && [sides[crossing[0]]!, sides[crossing[1]]!];
}

/** Of all sides of a ring that cross or touch, neighbours left out, the pair that comes first. */
function findFirstCrossing(sides: readonly Side<PlaneVertex>[]): IndexPair | undefined {
  let first: IndexPair | undefined;
  visitMeetingBoxes(
    sides.map(([from, to]) => boxAround(from, to, boxTolerance)),
    (i, j) => {
      if (areNeighbours(i, j, sides.length) || (first && compareInRing([i, j], first) > 0)) return;
      if (segmentsIntersect(...sides[i]!, ...sides[j]!)) first = [i, j];
    },
  );
  return first;
}

/** By the first of the pair, then by the second. */
function compareInRing(one: IndexPair, other: IndexPair): number {
  return one[0] - other[0] || one[1] - other[1];
}

/** Whether two segments cross or touch. Only exact collinearity counts as touching. */
export function segmentsIntersect(
  a1: PlaneVertex,
  a2: PlaneVertex,
  b1: PlaneVertex,
  b2: PlaneVertex,
): boolean {
  return segmentsMeet(a1, a2, b1, b2, boxTolerance, 0);
}

/** The first pairs of vertices in nearly one place, in the ring's order. */
export function findFirstCoincidentPairs(vertices: readonly PlaneVertex[], count: number): IndexPair[] {
  const pairs: IndexPair[] = [];
  visitMeetingBoxes(
    vertices.map((vertex) => boxAround(vertex, vertex, coincidentVertexDistance)),
    (i, j) => {
      if (pairs.length === count && compareInRing([i, j], pairs[count - 1]!) > 0) return;
      if (computeSideDistance(vertices[i]!, vertices[j]!) >= coincidentVertexDistance) return;
      pairs.push([i, j]);
      pairs.sort(compareInRing);
      if (pairs.length > count) pairs.pop();
    },
  );
  return pairs;
}
