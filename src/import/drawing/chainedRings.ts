import type { PlanePoint } from '../../core/geometry/ring';
import type { CadPolyline } from './cadRecords';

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
