/*
 * Finds the outline of adjoining areas by cancelling the sides that two of them share and chaining
 * what is left into rings. The ring with the largest area wins, then loses the corners that lie on
 * a straight side and belong to no line running along it. Sides match by exact coordinates; the
 * tolerance serves only for that last step.
 */
import { type PlanePoint, signedRingArea } from '../core/geometry/ring';
import type { CadPolyline } from './cadRecords';

const keyOf = ({ x, y }: PlanePoint) => `${x} ${y}`;

/**
 * The largest ring around areas that share their sides, without the corners where other lines only end at or cross it;
 * none where no two areas touch.
 */
export function findOuterRing(
  areas: readonly (readonly PlanePoint[])[],
  lines: readonly CadPolyline[],
  tolerance: number,
): PlanePoint[] | undefined {
  const sides = new Map<string, { from: PlanePoint; to: PlanePoint }>();
  let isShared = false;
  for (const area of areas) {
    // All rings must turn the same way, or a common side would appear twice in one direction and
    // not cancel. Unit squares side by side, from x = 0 to 1 and 1 to 2, lose the side at x = 1
    // and keep six.
    const ring = signedRingArea(area) < 0 ? area.toReversed() : area;
    for (const [i, to] of ring.entries()) {
      const from = ring.at(i - 1)!;
      // Neighbours run along their common side in opposite directions.
      if (sides.delete(`${keyOf(to)} ${keyOf(from)}`)) isShared = true;
      else sides.set(`${keyOf(from)} ${keyOf(to)}`, { from, to });
    }
  }
  if (!isShared) return undefined;
  // Holes and separate groups of areas form rings of their own, hence the choice by size without
  // regard to sign.
  const rings = joinSides([...sides.values()]).toSorted(
    (a, b) => Math.abs(signedRingArea(b)) - Math.abs(signedRingArea(a)),
  );
  return rings[0] && dropMereTouches(rings[0], lines, tolerance);
}

function joinSides(sides: readonly { from: PlanePoint; to: PlanePoint }[]): PlanePoint[][] {
  const next = new Map<string, PlanePoint[]>();
  for (const { from, to } of sides) {
    const key = keyOf(from);
    next.set(key, [...(next.get(key) ?? []), to]);
  }
  const rings: PlanePoint[][] = [];
  for (const { from } of sides) {
    const ring: PlanePoint[] = [];
    // Each side is popped as it is walked, so the chain ends where no unused side leaves, and
    // later starts on used sides give an empty ring. A corner where rings touch has several sides
    // to leave by.
    for (let place = next.get(keyOf(from))?.pop(); place; place = next.get(keyOf(place))?.pop()) {
      ring.push(place);
    }
    if (ring.length >= 3) rings.push(ring);
  }
  return rings;
}

/** A corner on a straight side is one of the boundary only where a line of its own ends. */
function dropMereTouches(
  ring: readonly PlanePoint[],
  lines: readonly CadPolyline[],
  tolerance: number,
): PlanePoint[] {
  const isOnWay = (place: PlanePoint, from: PlanePoint, to: PlanePoint) => {
    const length = Math.hypot(to.x - from.x, to.y - from.y);
    const cross = (to.x - from.x) * (place.y - from.y) - (to.y - from.y) * (place.x - from.x);
    // The cross product is the distance from the line times `length`, so this compares distances
    // without dividing, even where `from` and `to` coincide. The line counts as endless in both
    // directions.
    return Math.abs(cross) <= tolerance * length;
  };
  const isNear = (a: PlanePoint, b: PlanePoint) => Math.hypot(a.x - b.x, a.y - b.y) <= tolerance;
  const endsHere = (corner: PlanePoint, from: PlanePoint, to: PlanePoint) =>
    lines.some(({ vertices, closed }) =>
      vertices.some((vertex, i) => {
        if (!isNear(vertex, corner)) return false;
        // A closed polyline has no vertex before its first or after its last, so these wrap
        // around; an open one has a single neighbour there.
        const neighbours = [vertices[i - 1] ?? (closed ? vertices.at(-1) : undefined), vertices[i + 1]];
        if (closed && i === vertices.length - 1) neighbours[1] = vertices[0];
        // In the two squares, a divider from (1, 0) to (1, 1) leaves the side y = 0, so corner (1,
        // 0) goes. A line from (1, 0) to (2, 0) runs along it and keeps the corner.
        return neighbours.some((other) => other && !isNear(other, corner) && isOnWay(other, from, to));
      }),
    );
  return ring.filter((corner, i) => {
    const [from, to] = [ring.at(i - 1)!, ring[(i + 1) % ring.length]!];
    return !isOnWay(corner, from, to) || endsHere(corner, from, to);
  });
}
