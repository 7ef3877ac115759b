import { extentDiagonal, type PlanePoint, signedRingArea, valueAround } from '../../core/geometry/ring';
import { distanceBetween } from '../../core/geometry/segment';
import type { CadPolyline } from './cadRecords';
import { isSameArea } from './outlines';

const keyOf = ({ x, y }: PlanePoint) => `${x} ${y}`;

interface RingSearch {
  tolerance: number;
  /** Ends that meet have the same node. */
  nodeAt: (place: PlanePoint) => PlanePoint;
  /** Whether a ring is no more than a frame. */
  isOfSheet: (ring: readonly PlanePoint[]) => boolean;
}

/** The boundary around a property that lines divide into these areas; none where no two of them touch. */
export function findWholeRing(
  areas: readonly (readonly PlanePoint[])[],
  lines: readonly CadPolyline[],
  { tolerance, nodeAt, isOfSheet }: RingSearch,
): PlanePoint[] | undefined {
  const outer = findOuterRing(areas, lines, tolerance);
  if (!outer) return undefined;
  // Roads may close areas outside of the property, too.
  const chained = largestRing(listChainedRings(lines, nodeAt).filter((ring) => !isOfSheet(ring)));
  if (!chained || extentDiagonal(chained) < extentDiagonal(outer) / 2) return outer;
  const sizeOf = (ring: readonly PlanePoint[]) => Math.abs(signedRingArea(ring));
  const isOneArea = areas.some((area) => isSameArea(sizeOf(area), sizeOf(chained)));
  return isOneArea ? outer : chained;
}

/** The ring that spans the largest area. */
const largestRing = (rings: readonly PlanePoint[][]): PlanePoint[] | undefined =>
  rings.toSorted((a, b) => Math.abs(signedRingArea(b)) - Math.abs(signedRingArea(a)))[0];

/**
 * The largest ring around areas that share their sides, without the corners where other lines only end at or cross it;
 * none where no two areas touch.
 */
function findOuterRing(
  areas: readonly (readonly PlanePoint[])[],
  lines: readonly CadPolyline[],
  tolerance: number,
): PlanePoint[] | undefined {
  const sides = new Map<string, { from: PlanePoint; to: PlanePoint }>();
  let isShared = false;
  for (const area of areas) {
    const ring = signedRingArea(area) < 0 ? area.toReversed() : area;
    for (const [i, to] of ring.entries()) {
      const from = valueAround(ring, i - 1);
      // Neighbours run along their common side in opposite directions.
      if (sides.delete(`${keyOf(to)} ${keyOf(from)}`)) isShared = true;
      else sides.set(`${keyOf(from)} ${keyOf(to)}`, { from, to });
    }
  }
  if (!isShared) return undefined;
  const ring = largestRing(joinSides([...sides.values()]));
  return ring && dropMereTouches(ring, lines, tolerance);
}

/** Rings that touch each other at a corner stay apart. */
function joinSides(sides: readonly { from: PlanePoint; to: PlanePoint }[]): PlanePoint[][] {
  const next = new Map<string, PlanePoint[]>();
  for (const { from, to } of sides) {
    const key = keyOf(from);
    next.set(key, [...(next.get(key) ?? []), to]);
  }
  const rings: PlanePoint[][] = [];
  for (const { from } of sides) {
    const ring: PlanePoint[] = [];
    for (let place = next.get(keyOf(from))?.pop(); place; place = next.get(keyOf(place))?.pop()) {
      // Where the way comes by again, it has closed a ring that only touches the rest.
      const { x, y } = place;
      const passed = ring.findIndex((other) => other.x === x && other.y === y);
      if (passed >= 0) rings.push(ring.splice(passed));
      ring.push(place);
    }
    if (ring.length >= 3) rings.push(ring);
  }
  return rings;
}

/**
 * Drops corners on straight sides where other lines only end or cross; one where the boundary's own line ends stays.
 */
function dropMereTouches(
  ring: readonly PlanePoint[],
  lines: readonly CadPolyline[],
  tolerance: number,
): PlanePoint[] {
  const isOnWay = (place: PlanePoint, from: PlanePoint, to: PlanePoint) => {
    const length = distanceBetween(from, to);
    const cross = (to.x - from.x) * (place.y - from.y) - (to.y - from.y) * (place.x - from.x);
    return Math.abs(cross) <= tolerance * length;
  };
  const isNear = (a: PlanePoint, b: PlanePoint) => distanceBetween(a, b) <= tolerance;
  const endsHere = (corner: PlanePoint, from: PlanePoint, to: PlanePoint) =>
    lines.some((line) =>
      line.vertices.some(
        (vertex, i) =>
          isNear(vertex, corner) &&
          listNeighbours(line, i).some((other) => !isNear(other, corner) && isOnWay(other, from, to)),
      ),
    );
  return ring.filter((corner, i) => {
    const [from, to] = [valueAround(ring, i - 1), valueAround(ring, i + 1)];
    return !isOnWay(corner, from, to) || endsHere(corner, from, to);
  });
}

/** The vertices before and behind one of a line. */
function listNeighbours({ vertices, closed }: CadPolyline, i: number): PlanePoint[] {
  if (closed) return [valueAround(vertices, i - 1), valueAround(vertices, i + 1)];
  return [...vertices.slice(Math.max(0, i - 1), i), ...vertices.slice(i + 1, i + 2)];
}

// --- Rings of open lines ---

/** An open line with its two ends. */
interface Chain {
  vertices: readonly PlanePoint[];
  ends: readonly [Joint, Joint];
}

/** A place where open lines end. */
interface Joint {
  chains: Set<Chain>;
}

/**
 * Rings of open lines that were each drawn from the end of the one before, whatever else crosses them. Ends that meet
 * have the same node.
 */
export function listChainedRings(
  lines: readonly CadPolyline[],
  nodeAt: (place: PlanePoint) => PlanePoint,
): PlanePoint[][] {
  const joints = joinLines(lines, nodeAt);
  joints.forEach(releaseLooseLines);
  // Rings that touch each other begin where they do: from elsewhere the way would end at that branching.
  const branchingFirst = joints.toSorted((a, b) => b.chains.size - a.chains.size);
  const used = new Set<Chain>();
  const rings: PlanePoint[][] = [];
  for (const joint of branchingFirst) {
    for (const chain of joint.chains) {
      if (used.has(chain)) continue;
      const way = followChain(joint, chain);
      for (const each of way.chains) used.add(each);
      if (way.end === joint && way.vertices.length >= 3) rings.push(way.vertices);
    }
  }
  return rings;
}

/** Joins the open lines where their ends have the same node. */
function joinLines(lines: readonly CadPolyline[], nodeAt: (place: PlanePoint) => PlanePoint): Joint[] {
  const joints = new Map<PlanePoint, Joint>();
  const jointAt = (place: PlanePoint) => {
    const node = nodeAt(place);
    const joint = joints.get(node) ?? { chains: new Set() };
    joints.set(node, joint);
    return joint;
  };
  for (const { vertices, closed } of lines) {
    const [first, last] = [vertices[0], vertices.at(-1)];
    if (closed || !first || !last) continue;
    const ends = [jointAt(first), jointAt(last)] as const;
    if (ends[0] === ends[1]) continue;
    const chain = { vertices, ends };
    for (const { chains } of ends) chains.add(chain);
  }
  return [...joints.values()];
}

const otherEnd = ({ ends: [a, b] }: Chain, end: Joint) => (end === a ? b : a);

/** Takes a line with a loose end here, as a road has one, out of its joints, and those that it leaves loose. */
function releaseLooseLines(start: Joint): void {
  let joint = start;
  let [chain] = joint.chains;
  while (chain && joint.chains.size === 1) {
    for (const { chains } of chain.ends) chains.delete(chain);
    joint = otherEnd(chain, joint);
    [chain] = joint.chains;
  }
}

/** The way from a joint along one of its lines to where it comes back or branches off. */
function followChain(
  start: Joint,
  first: Chain,
): { chains: readonly Chain[]; vertices: PlanePoint[]; end: Joint } {
  const chains: Chain[] = [];
  const vertices: PlanePoint[] = [];
  let end = start;
  let chain: Chain | undefined = first;
  while (chain) {
    const { vertices: places, ends } = chain;
    // One by one: a call has no room for the places of a long contour line.
    for (const place of (ends[0] === end ? places : places.toReversed()).slice(1)) vertices.push(place);
    chains.push(chain);
    end = otherEnd(chain, end);
    const isOver = end === start || end.chains.size > 2;
    chain = isOver ? undefined : [...end.chains].find((other) => other !== chain);
  }
  return { chains, vertices, end };
}
