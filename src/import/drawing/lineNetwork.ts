import { findBox, type PlaneBox, type PlanePoint, sidesOf } from '../../core/geometry/ring';
import type { CadPolyline } from './cadRecords';
import { type CadFace, dropRepeatedFaces, polygonizeCadFaces } from './networkFaces';
import { CadSnapGrid, type Segment, type SnapNode } from './snapGrid';

/** The areas that a drawing's lines close, wherever they meet or cross. */

export type CadLotSkipReason = 'too_many_segments' | 'degenerate_mesh' | 'no_faces';

/** Beyond these the search would keep a phone busy for too long. */
const cadMaxSegments = 4000;
const cadMaxIntersections = 3000;
const cadMaxNodedEdges = 12000;

/** Share of a segment at either end where a crossing is a mere touch. */
const crossingMargin = 1e-9;

interface LineNetwork {
  faces: CadFace[];
  /** Why the search was given up. */
  skipReason?: CadLotSkipReason;
  /** Ends that meet have the same node. */
  nodeAt: (place: PlanePoint) => PlanePoint;
}

/** Line ends nearer to each other than the tolerance count as one. */
export function closeFaces(polylines: readonly CadPolyline[], tolerance: number): LineNetwork {
  const grid = new CadSnapGrid(tolerance);
  const nodeAt = ({ x, y }: PlanePoint) => grid.snap(x, y);
  const found = findFaces(polylines, grid, tolerance);
  return typeof found === 'string'
    ? { faces: [], skipReason: found, nodeAt }
    : { faces: dropRepeatedFaces(found, tolerance), nodeAt };
}

/** The areas, or why the search for them was given up. */
function findFaces(
  polylines: readonly CadPolyline[],
  grid: CadSnapGrid,
  tolerance: number,
): CadFace[] | CadLotSkipReason {
  const sumUp = (countOf: (polyline: CadPolyline) => number) =>
    polylines.reduce((sum, polyline) => sum + countOf(polyline), 0);
  if (sumUp(countSegments) > cadMaxSegments) return 'too_many_segments';
  if (tolerance === 0 || sumUp(({ vertices }) => vertices.length) < 3) return [];
  const edges = nodeCadSegments(collectCadSegments(polylines, grid), grid, tolerance);
  if (!edges || edges.length > cadMaxNodedEdges) return 'too_many_segments';
  const faces = polygonizeCadFaces(edges);
  if (!faces) return 'degenerate_mesh';
  return faces.length > 0 ? faces : 'no_faces';
}

const countSegments = ({ vertices, closed }: CadPolyline) =>
  Math.max(0, closed ? vertices.length : vertices.length - 1);

function collectCadSegments(polylines: readonly CadPolyline[], grid: CadSnapGrid): Segment[] {
  const segments: Segment[] = [];
  for (const polyline of polylines) {
    const nodes = polyline.vertices.map(({ x, y }) => grid.snap(x, y));
    const sides = sidesOf(nodes);
    if (!polyline.closed || nodes.length <= 2) sides.pop();
    for (const [a, b] of sides) if (a !== b) segments.push({ a, b });
  }
  return segments;
}

/** Cuts the segments where they cross or touch; none when they cross too often. */
function nodeCadSegments(
  segments: readonly Segment[],
  grid: CadSnapGrid,
  tolerance: number,
): Segment[] | undefined {
  const endsFromWest = [...grid.nodes].sort((a, b) => a.x - b.x);
  const crossed = findCrossings(segments, grid, tolerance);
  if (!crossed) return undefined;

  const edges = new Map<string, Segment>();
  for (const segment of crossed) {
    let from = segment.a;
    for (const to of [...listNodesAlong(segment, endsFromWest, tolerance), segment.b]) {
      const key = from.index < to.index ? `${from.index} ${to.index}` : `${to.index} ${from.index}`;
      if (from !== to && !edges.has(key)) edges.set(key, { a: from, b: to });
      from = to;
    }
  }
  return [...edges.values()];
}

/** The nodes between a segment's ends, in their order: where it is crossed, and ends of others that touch it. */
function listNodesAlong(
  { a, b, crossings, minX, minY, maxX, maxY }: CrossedSegment,
  endsFromWest: readonly SnapNode[],
  tolerance: number,
): SnapNode[] {
  const [dx, dy] = [b.x - a.x, b.y - a.y];
  const length = Math.hypot(dx, dy);
  const along: { node: SnapNode; share: number }[] = [];
  const tryNode = (node: SnapNode) => {
    if (node === a || node === b) return;
    const share = ((node.x - a.x) * dx + (node.y - a.y) * dy) / (length * length);
    if (share <= tolerance / length || share >= 1 - tolerance / length) return;
    const offset = Math.hypot(node.x - (a.x + share * dx), node.y - (a.y + share * dy));
    if (offset <= tolerance) along.push({ node, share });
  };
  for (const node of endsFromWest) {
    if (node.x > maxX + tolerance) break;
    if (node.x < minX - tolerance || node.y < minY - tolerance || node.y > maxY + tolerance) continue;
    tryNode(node);
  }
  crossings.forEach(tryNode);
  along.sort((p, q) => p.share - q.share || p.node.index - q.node.index);
  return along.map(({ node }) => node);
}

interface CrossedSegment extends Segment, PlaneBox {
  /** Where it properly crosses others. */
  crossings: SnapNode[];
}

/** None as soon as there are too many crossings. */
function findCrossings(
  segments: readonly Segment[],
  grid: CadSnapGrid,
  tolerance: number,
): CrossedSegment[] | undefined {
  const crossed = segments.map(({ a, b }): CrossedSegment => ({ a, b, ...findBox([a, b]), crossings: [] }));
  let count = 0;
  for (const [i, one] of crossed.entries()) {
    for (let j = i + 1; j < crossed.length; j++) {
      const other = crossed[j]!;
      if (other.minX > one.maxX || other.maxX < one.minX) continue;
      if (other.minY > one.maxY || other.maxY < one.minY) continue;
      const place = findCrossing(one, other, tolerance);
      if (!place) continue;
      if (++count > cadMaxIntersections) return undefined;
      const node = grid.snap(place.x, place.y);
      one.crossings.push(node);
      other.crossings.push(node);
    }
  }
  return crossed;
}

/**
 * Where a + u (b − a) = c + v (d − c), unless that is at an end of either segment or beyond it, or both run along each
 * other: a side that was drawn twice meets its copy wherever their roundings differ, which is no place of the survey.
 */
function findCrossing({ a, b }: Segment, { a: c, b: d }: Segment, tolerance: number): PlanePoint | undefined {
  const [dx, dy] = [b.x - a.x, b.y - a.y];
  const [otherDx, otherDy] = [d.x - c.x, d.y - c.y];
  const denominator = dx * otherDy - dy * otherDx;
  if (denominator === 0) return undefined;
  const u = ((c.x - a.x) * otherDy - (c.y - a.y) * otherDx) / denominator;
  const v = ((c.x - a.x) * dy - (c.y - a.y) * dx) / denominator;
  if (!isInnerShare(u) || !isInnerShare(v)) return undefined;

  const [length, otherLength] = [Math.hypot(dx, dy), Math.hypot(otherDx, otherDy)];
  const isSameWay = dx * otherDx + dy * otherDy > 0;
  const before = Math.min(u * length, (isSameWay ? v : 1 - v) * otherLength);
  const behind = Math.min((1 - u) * length, (isSameWay ? 1 - v : v) * otherLength);
  const sine = Math.abs(denominator) / (length * otherLength);
  // How far apart they are where the first of them ends.
  if (Math.max(before, behind) * sine <= tolerance) return undefined;
  return { x: a.x + u * dx, y: a.y + u * dy };
}

const isInnerShare = (share: number) => share > crossingMargin && share < 1 - crossingMargin;
