import type { PlanePoint } from '../core/geometry/ring';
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
  const chains = joinLines(lines, nodeAt);
  releaseLooseLines(chains);
  const used = new Set<Chain>();
  const rings: PlanePoint[][] = [];
  for (const chain of chains) {
    const isInPlace = chain.ends[0].chains.has(chain);
    if (used.has(chain) || !isInPlace) continue;
    const way = followChain(chain, used);
    for (const each of way.chains) used.add(each);
    if (way.isRing && way.vertices.length >= 3) rings.push(way.vertices);
  }
  return rings;
}

/** Joins the open lines where their ends have the same node. */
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

/**
 * Takes lines with a loose end, as a road has one, out of their joints: they are part of no ring. Without them others
 * may have loose ends.
 */
function releaseLooseLines(chains: readonly Chain[]): void {
  const loose = chains.filter(({ ends }) => ends.some((end) => end.chains.size === 1));
  for (let chain = loose.pop(); chain; chain = loose.pop()) {
    for (const end of chain.ends) {
      end.chains.delete(chain);
      if (end.chains.size === 1) loose.push(...end.chains);
    }
  }
}

/** The way from a line's beginning to where it comes back, branches off or meets a line that is used already. */
function followChain(
  first: Chain,
  used: ReadonlySet<Chain>,
): { chains: Set<Chain>; vertices: PlanePoint[]; isRing: boolean } {
  const chains = new Set([first]);
  const vertices = first.vertices.slice(1);
  const [start, firstEnd] = first.ends;
  let [chain, end] = [first, firstEnd];
  while (end !== start) {
    const [next, ...others] = [...end.chains].filter((other) => other !== chain);
    if (!next || others.length > 0 || used.has(next) || chains.has(next)) break;
    const isForward = next.ends[0] === end;
    vertices.push(...(isForward ? next.vertices : next.vertices.toReversed()).slice(1));
    chains.add(next);
    chain = next;
    end = next.ends[isForward ? 1 : 0];
  }
  return { chains, vertices, isRing: end === start };
}
