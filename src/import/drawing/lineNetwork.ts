import { polygonize } from '@turf/polygonize';
import { findInteriorPoint } from '../../core/geometry/interiorPoint';
import {
  findBox,
  type PlaneBox,
  type PlanePoint,
  ringPerimeter,
  sidesOf,
  signedRingArea,
} from '../../core/geometry/ring';
import type { CadPolyline } from './cadRecords';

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

// --- Ends that meet ---

export interface SnapNode extends PlanePoint {
  /** Position in the grid's list of nodes. */
  index: number;
}

/** A segment of the drawing, or an edge between neighbouring nodes. */
export interface Segment {
  a: SnapNode;
  b: SnapNode;
}

/** Joins line ends that nearly meet: points within the tolerance become one node. */
export class CadSnapGrid {
  readonly nodes: SnapNode[] = [];
  readonly #cells = new Map<string, SnapNode[]>();
  readonly #tolerance: number;

  constructor(tolerance: number) {
    this.#tolerance = tolerance;
  }

  snap(x: number, y: number): SnapNode {
    const column = Math.floor(x / this.#tolerance);
    const row = Math.floor(y / this.#tolerance);
    let nearest: SnapNode | undefined;
    let nearestDistance = this.#tolerance;
    for (let i = column - 1; i <= column + 1; i++) {
      for (let j = row - 1; j <= row + 1; j++) {
        for (const node of this.#cells.get(`${i} ${j}`) ?? []) {
          const distance = Math.hypot(node.x - x, node.y - y);
          if (distance > nearestDistance) continue;
          nearest = node;
          nearestDistance = distance;
        }
      }
    }
    if (nearest) return nearest;
    const node = { x, y, index: this.nodes.length };
    this.nodes.push(node);
    const key = `${column} ${row}`;
    const cell = this.#cells.get(key);
    if (cell) cell.push(node);
    else this.#cells.set(key, [node]);
    return node;
  }
}

// --- Areas between the lines ---

/** An area that lines close. */
export interface CadFace {
  vertices: PlanePoint[];
  area: number;
  /** A place well within it. */
  interior: PlanePoint;
}

/** A circle has 1, a long strip nearly 0: what is thinner is a sliver between lines that should be one. */
const smallestCompactness = 0.001;

/** The closed areas between the edges, without slivers; none when the polygonizer fails. */
export function polygonizeCadFaces(edges: readonly Segment[]): CadFace[] | undefined {
  if (edges.length < 3) return [];
  let rings: number[][][];
  try {
    const network = polygonize({
      type: 'FeatureCollection',
      features: edges.map(({ a, b }) => ({
        type: 'Feature',
        properties: {},
        geometry: {
          type: 'LineString',
          coordinates: [
            [a.x, a.y],
            [b.x, b.y],
          ],
        },
      })),
    });
    rings = network.features.map((feature) => feature.geometry.coordinates[0] ?? []);
  } catch {
    return undefined;
  }
  const faces: CadFace[] = [];
  for (const ring of rings) {
    if (ring.length < 4) continue;
    const vertices = ring.slice(0, -1).map(([x, y]) => ({ x: x!, y: y! }));
    const area = Math.abs(signedRingArea(vertices));
    if (area === 0 || (4 * Math.PI * area) / ringPerimeter(vertices) ** 2 < smallestCompactness) continue;
    faces.push({ vertices, area, interior: findInteriorPoint(vertices) });
  }
  return faces;
}

/**
 * Drops faces that come twice: the same vertices in any order are the same face. Around lots that touch nothing else
 * the polygonizer also returns their common outline, which is told by the sides that it shares with them.
 */
export function dropRepeatedFaces(faces: readonly CadFace[], tolerance: number): CadFace[] {
  const seen = new Set<string>();
  const single = faces.filter(({ vertices }) => {
    const key = vertices
      .map(({ x, y }) => `${Math.round(x / tolerance)} ${Math.round(y / tolerance)}`)
      .sort()
      .join();
    return !seen.has(key) && seen.add(key);
  });
  const smallestFirst = single.toSorted((a, b) => a.area - b.area);
  const sides = new Set<string>();
  const outlines = new Set<CadFace>();
  for (const face of smallestFirst) {
    const ring = signedRingArea(face.vertices) < 0 ? face.vertices.toReversed() : face.vertices;
    const own = sidesOf(ring).map(([from, to]) => `${from.x} ${from.y} ${to.x} ${to.y}`);
    if (own.some((side) => sides.has(side))) outlines.add(face);
    else for (const side of own) sides.add(side);
  }
  return single.filter((face) => !outlines.has(face));
}
