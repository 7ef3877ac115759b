import { extentDiagonal, type PlanePoint, signedRingArea, valueAround } from '../core/geometry/ring';
import type { CadPolyline } from './cadRecords';
import { sameAreaShare } from './closedOutlines';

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
  const isOneArea = areas.some((area) => Math.abs(sizeOf(area) / sizeOf(chained) - 1) <= sameAreaShare);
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
    const length = Math.hypot(to.x - from.x, to.y - from.y);
    const cross = (to.x - from.x) * (place.y - from.y) - (to.y - from.y) * (place.x - from.x);
    return Math.abs(cross) <= tolerance * length;
  };
  const isNear = (a: PlanePoint, b: PlanePoint) => Math.hypot(a.x - b.x, a.y - b.y) <= tolerance;
  const endsHere = (corner: PlanePoint, from: PlanePoint, to: PlanePoint) =>
    lines.some(({ vertices, closed }) =>
      vertices.some((vertex, i) => {
        if (!isNear(vertex, corner)) return false;
        const neighbours = [vertices[i - 1] ?? (closed ? vertices.at(-1) : undefined), vertices[i + 1]];
        if (closed && i === vertices.length - 1) neighbours[1] = vertices[0];
        return neighbours.some((other) => other && !isNear(other, corner) && isOnWay(other, from, to));
      }),
    );
  return ring.filter((corner, i) => {
    const [from, to] = [valueAround(ring, i - 1), valueAround(ring, i + 1)];
    return !isOnWay(corner, from, to) || endsHere(corner, from, to);
  });
}

/** A place where open lines end. */
interface Joint {
  chains: Set<Chain>;
}

/** An open line with its two ends. */
interface Chain {
  vertices: readonly PlanePoint[];
  ends: readonly [Joint, Joint];
}

/** The open lines, joined where `nodeAt` gives their ends the same node. */
function joinLines(lines: readonly CadPolyline[], nodeAt: (place: PlanePoint) => PlanePoint): Chain[] {
  const joints = new Map<PlanePoint, Joint>();
  const jointAt = (place: PlanePoint) => {
    const node = nodeAt(place);
    const joint = joints.get(node) ?? { chains: new Set() };
    joints.set(node, joint);
    return joint;
  };
  return lines.flatMap(({ vertices, closed }) => {
    const [first, last] = [vertices[0], vertices.at(-1)];
    if (closed || !first || !last) return [];
    const ends = [jointAt(first), jointAt(last)] as const;
    if (ends[0] === ends[1]) return [];
    const chain = { vertices, ends };
    for (const { chains } of ends) chains.add(chain);
    return chain;
  });
}

/** Rings of open lines that were each drawn from the end of the one before, whatever else crosses them. */
function listChainedRings(
  lines: readonly CadPolyline[],
  nodeAt: (place: PlanePoint) => PlanePoint,
): PlanePoint[][] {
  const chains = joinLines(lines, nodeAt);
  // A line with a loose end, as a road has one, is part of no ring; without it others may have loose ends.
  const loose = chains.filter(({ ends }) => ends.some((end) => end.chains.size === 1));
  for (let chain = loose.pop(); chain; chain = loose.pop()) {
    for (const end of chain.ends) {
      end.chains.delete(chain);
      if (end.chains.size === 1) loose.push(...end.chains);
    }
  }
  const rings: PlanePoint[][] = [];
  const used = new Set<Chain>();
  for (const first of chains) {
    const [start, firstEnd] = first.ends;
    if (used.has(first) || !start.chains.has(first)) continue;
    used.add(first);
    const ring = first.vertices.slice(1);
    let [chain, end] = [first, firstEnd];
    while (end !== start) {
      const [next, ...others] = [...end.chains].filter((other) => other !== chain);
      if (!next || others.length > 0 || used.has(next)) break;
      chain = next;
      used.add(chain);
      const isForward = chain.ends[0] === end;
      ring.push(...(isForward ? chain.vertices : chain.vertices.toReversed()).slice(1));
      end = chain.ends[isForward ? 1 : 0];
    }
    if (end === start && ring.length >= 3) rings.push(ring);
  }
  return rings;
}
