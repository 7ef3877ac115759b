import { polygonize } from '@turf/polygonize';
import {
  extentDiagonal,
  findBox,
  isPointInRing,
  type PlanePoint,
  ringAreaCentroid,
  ringPerimeter,
  signedRingArea,
} from '../core/geometry/ring';
import { isPlausibleVertexName } from './cadAttributes';
import type { CadDrawing, CadInsert, CadPoint, CadPolyline } from './cadRecords';
import { isUpright, isUprightRectangle, representativeShare } from './closedOutlines';
import { matchNearest } from './nearestMatches';
import { findOuterRing } from './outerRing';

/** A closed area of a drawing's line network, in drawing units. */
export interface CadLot {
  /** "p0", "p1", …: the same drawing always gives the same ids. */
  id: string;
  /** The text that labels the lot. */
  name?: string;
  /** Clockwise from the northernmost vertex. */
  vertices: CadLotVertex[];
  area: number;
}

export interface CadLotVertex extends CadPoint {
  name?: string;
}

export type CadLotSkipReason = 'too_many_segments' | 'degenerate_mesh' | 'no_faces';

export interface CadLotReconstruction {
  parcels: CadLot[];
  /** Why the reconstruction gave up. */
  skipReason?: CadLotSkipReason;
  /** Number of lots found, when only the first are listed. */
  totalFound?: number;
  /** What several lots that touch are together: the boundary that their drawing's lines cross. */
  whole?: CadLotVertex[];
}

interface SnapNode extends PlanePoint {
  /** Position in the grid's list of nodes. */
  index: number;
}

/** A segment of the drawing, or an edge between neighbouring nodes. */
interface Segment {
  a: SnapNode;
  b: SnapNode;
}

interface CadFace {
  vertices: PlanePoint[];
  area: number;
  interior: PlanePoint;
  label?: string;
  labelPosition?: PlanePoint;
}

const cadMaxSegments = 4000;
const cadMaxIntersections = 3000;
const cadMaxNodedEdges = 12000;
const cadMaxListedLots = 100;

/** Shares of the drawing's extent diagonal. */
const snapShare = 0.00005;
export const markerShare = 0.0005;

const heightReachInSnaps = 3;
/** Share of a segment at either end where a crossing is a mere touch. */
const crossingMargin = 1e-9;
const smallestCompactness = 0.001;
const areaBand = 1.2;
const areaFloor = 0.01;
const longestLabel = 48;
/** A text that is twice as near to a corner as to the middle of its lot names the corner. */
const cornerNameShare = 0.5;

const labelOrder = new Intl.Collator('pt-BR', { numeric: true });

/** Rebuilds the closed lots of a plan drawn as one network of lines. Every position is finite. Never throws. */
export function reconstructCadLots(drawing: CadDrawing): CadLotReconstruction {
  const rawSegments = drawing.polylines.reduce((sum, polyline) => sum + countSegments(polyline), 0);
  if (rawSegments > cadMaxSegments) return giveUp('too_many_segments');
  const vertices = drawing.polylines.flatMap((polyline) => polyline.vertices);
  const diagonal = extentDiagonal(vertices);
  if (vertices.length < 3 || diagonal === 0) return { parcels: [] };

  const tolerance = diagonal * snapShare;
  const grid = new CadSnapGrid(tolerance);
  const segments = collectCadSegments(drawing, grid);
  if (segments.length > cadMaxSegments) return giveUp('too_many_segments');
  const edges = nodeCadSegments(segments, grid, tolerance);
  if (!edges || edges.length > cadMaxNodedEdges) return giveUp('too_many_segments');

  const allFaces = polygonizeCadFaces(edges);
  if (!allFaces) return giveUp('degenerate_mesh');
  if (allFaces.length === 0) return giveUp('no_faces');
  const faces = dropRepeatedFaces(allFaces, tolerance);
  labelCadFaces(faces, drawing);
  const ground = dropSheetFaces(faces, diagonal);
  const lots = sortLots(keepLotSizedFaces(ground));

  const heights = vertices.filter((vertex) => vertex.z !== undefined);
  const describe = (ring: readonly PlanePoint[]): CadLotVertex[] => {
    const named = attachMarkers(orientLotFromTop(ring), drawing.inserts, diagonal * markerShare);
    fillLotVertexHeights(named, heights, tolerance * heightReachInSnaps);
    return named;
  };
  const parcels = lots.slice(0, cadMaxListedLots).map((face, k): CadLot => {
    const ring = restoreOwnCorners(face.vertices, drawing, tolerance);
    return { id: `p${k}`, name: face.label, vertices: describe(ring), area: Math.abs(signedRingArea(ring)) };
  });
  const outerRing = findOuterRing(
    ground.map((face) => face.vertices),
    drawing.polylines,
    tolerance,
  );
  return {
    parcels,
    ...(lots.length > cadMaxListedLots && { totalFound: lots.length }),
    ...(outerRing && { whole: describe(outerRing) }),
  };
}

const giveUp = (skipReason: CadLotSkipReason): CadLotReconstruction => ({ parcels: [], skipReason });

const countSegments = ({ vertices, closed }: CadPolyline) =>
  Math.max(0, closed ? vertices.length : vertices.length - 1);

/** Joins line ends that nearly meet: points within the tolerance become one node. */
class CadSnapGrid {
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

function collectCadSegments(drawing: CadDrawing, grid: CadSnapGrid): Segment[] {
  const segments: Segment[] = [];
  for (const polyline of drawing.polylines) {
    const nodes = polyline.vertices.map(({ x, y }) => grid.snap(x, y));
    if (polyline.closed && nodes.length > 2) nodes.push(nodes[0]!);
    for (let i = 1; i < nodes.length; i++) {
      if (nodes[i - 1] !== nodes[i]) segments.push({ a: nodes[i - 1]!, b: nodes[i]! });
    }
  }
  return segments;
}

/** Cuts the segments where they cross or touch; none when they cross too often. */
function nodeCadSegments(
  segments: readonly Segment[],
  grid: CadSnapGrid,
  tolerance: number,
): Segment[] | undefined {
  const candidates = [...grid.nodes].sort((a, b) => a.x - b.x);
  const crossings = findCrossings(segments, grid);
  if (!crossings) return undefined;

  const edges = new Map<string, Segment>();
  for (const [i, { a, b }] of segments.entries()) {
    const dx = b.x - a.x;
    const dy = b.y - a.y;
    const length = Math.hypot(dx, dy);
    const cuts: { node: SnapNode; share: number }[] = [];
    const tryCut = (node: SnapNode) => {
      if (node === a || node === b) return;
      const share = ((node.x - a.x) * dx + (node.y - a.y) * dy) / (length * length);
      if (share <= tolerance / length || share >= 1 - tolerance / length) return;
      const offset = Math.hypot(node.x - (a.x + share * dx), node.y - (a.y + share * dy));
      if (offset <= tolerance) cuts.push({ node, share });
    };
    const { minX, minY, maxX, maxY } = findBox([a, b]);
    for (const node of candidates) {
      if (node.x > maxX + tolerance) break;
      if (node.x < minX - tolerance || node.y < minY - tolerance || node.y > maxY + tolerance) continue;
      tryCut(node);
    }
    for (const node of crossings[i]!) tryCut(node);
    cuts.sort((p, q) => p.share - q.share || p.node.index - q.node.index);

    let from = a;
    for (const to of [...cuts.map((cut) => cut.node), b]) {
      const key = from.index < to.index ? `${from.index} ${to.index}` : `${to.index} ${from.index}`;
      if (from !== to && !edges.has(key)) edges.set(key, { a: from, b: to });
      from = to;
    }
  }
  return [...edges.values()];
}

/** The nodes where each segment properly crosses another; none as soon as there are too many. */
function findCrossings(segments: readonly Segment[], grid: CadSnapGrid): SnapNode[][] | undefined {
  const crossings: SnapNode[][] = segments.map(() => []);
  const boxes = segments.map(({ a, b }) => findBox([a, b]));
  let count = 0;
  for (let i = 0; i < segments.length; i++) {
    const box = boxes[i]!;
    const { a, b } = segments[i]!;
    for (let j = i + 1; j < segments.length; j++) {
      const other = boxes[j]!;
      if (other.minX > box.maxX || other.maxX < box.minX) continue;
      if (other.minY > box.maxY || other.maxY < box.minY) continue;
      const { a: c, b: d } = segments[j]!;
      const denominator = (b.x - a.x) * (d.y - c.y) - (b.y - a.y) * (d.x - c.x);
      if (denominator === 0) continue;
      const u = ((c.x - a.x) * (d.y - c.y) - (c.y - a.y) * (d.x - c.x)) / denominator;
      const v = ((c.x - a.x) * (b.y - a.y) - (c.y - a.y) * (b.x - a.x)) / denominator;
      if (!isInnerShare(u) || !isInnerShare(v)) continue;
      if (++count > cadMaxIntersections) return undefined;
      const node = grid.snap(a.x + u * (b.x - a.x), a.y + u * (b.y - a.y));
      crossings[i]!.push(node);
      crossings[j]!.push(node);
    }
  }
  return crossings;
}

const isInnerShare = (share: number) => share > crossingMargin && share < 1 - crossingMargin;

/** The closed areas between the edges, without slivers; none when the polygonizer fails. */
function polygonizeCadFaces(edges: readonly Segment[]): CadFace[] | undefined {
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
    faces.push({ vertices, area, interior: findFaceInteriorPoint(vertices) });
  }
  return faces;
}

function findFaceInteriorPoint(ring: readonly PlanePoint[]): PlanePoint {
  const centroid = ringAreaCentroid(ring);
  if (centroid && isPointInRing(centroid, ring)) return centroid;

  const { minY, maxY } = findBox(ring);
  const y = centroid?.y ?? (minY + maxY) / 2;
  const crossings: number[] = [];
  for (const [i, to] of ring.entries()) {
    const from = ring.at(i - 1)!;
    if (from.y > y !== to.y > y) {
      crossings.push(from.x + ((y - from.y) / (to.y - from.y)) * (to.x - from.x));
    }
  }
  crossings.sort((a, b) => a - b);
  let widest = -1;
  let x: number | undefined;
  for (let i = 0; i + 1 < crossings.length; i += 2) {
    const width = crossings[i + 1]! - crossings[i]!;
    if (width <= widest) continue;
    widest = width;
    x = crossings[i]! + width / 2;
  }
  if (x !== undefined) return { x, y };
  const mean = (values: number[]) => values.reduce((sum, value) => sum + value, 0) / values.length;
  return { x: mean(ring.map((vertex) => vertex.x)), y: mean(ring.map((vertex) => vertex.y)) };
}

/** The same vertices in any order are the same face. */
function dropRepeatedFaces(faces: readonly CadFace[], tolerance: number): CadFace[] {
  const seen = new Set<string>();
  return faces.filter(({ vertices }) => {
    const key = vertices
      .map(({ x, y }) => `${Math.round(x / tolerance)} ${Math.round(y / tolerance)}`)
      .sort()
      .join();
    return !seen.has(key) && seen.add(key);
  });
}

/** Each text labels the smallest face around it; of several, the one nearest to the face's middle stays. */
function labelCadFaces(faces: readonly CadFace[], drawing: CadDrawing): void {
  const corners = faces.flatMap((face) => face.vertices);
  const smallestFirst = faces
    .map((face) => ({ face, box: findBox(face.vertices) }))
    .sort((a, b) => a.face.area - b.face.area);
  for (const text of drawing.texts) {
    const label = text.content.trim();
    if (!isPlausibleLotLabel(label)) continue;
    const face = smallestFirst.find(
      ({ face, box }) => text.y >= box.minY && text.y <= box.maxY && isPointInRing(text, face.vertices),
    )?.face;
    if (!face) continue;
    const distanceToMiddle = ({ x, y }: PlanePoint) => Math.hypot(x - face.interior.x, y - face.interior.y);
    const isNearCorner = (place: PlanePoint) =>
      isNearAny(place, corners, distanceToMiddle(place) * cornerNameShare);
    const mayNameCorner = isPlausibleVertexName(label) && !lotWord.test(label);
    if (mayNameCorner && (isNearCorner(text) || (text.end && isNearCorner(text.end)))) continue;
    if (face.labelPosition && distanceToMiddle(text) >= distanceToMiddle(face.labelPosition)) continue;
    face.label = label;
    face.labelPosition = text;
  }
}

/** A lot's name and number, also in short ("LT 3", "Q2"). */
const lotWord =
  /(?:^|[^a-zà-ÿ])(?:lotes?|lte?|l|quadra|qd|q|gleba|parcela|ch[áa]cara|s[íi]tio|[áa]rea|im[óo]vel|terreno|setor)[\s.:_-]*\d/i;

const isNearAny = ({ x, y }: PlanePoint, places: readonly PlanePoint[], reach: number) =>
  places.some(
    (place) =>
      Math.abs(place.x - x) <= reach &&
      Math.abs(place.y - y) <= reach &&
      Math.hypot(place.x - x, place.y - y) <= reach,
  );

/**
 * Frames, the fields of a title block and the squares of a grid are no lots of a property that is drawn as it lies,
 * unless somebody calls them so.
 */
function dropSheetFaces(faces: readonly CadFace[], diagonal: number): readonly CadFace[] {
  const isOblique = ({ vertices }: CadFace) => {
    const upright = vertices.reduce((sum, to, i) => {
      const from = vertices.at(i - 1)!;
      return isUpright(from, to) ? sum + Math.hypot(to.x - from.x, to.y - from.y) : sum;
    }, 0);
    return (
      upright < ringPerimeter(vertices) / 2 && extentDiagonal(vertices) >= representativeShare * diagonal
    );
  };
  if (!faces.some(isOblique)) return faces;
  const isOfSheet = ({ vertices, label = '' }: CadFace) => {
    const corners = vertices.filter((_, i) => {
      const next = vertices[(i + 1) % vertices.length]!;
      return !isUpright(vertices.at(i - 1)!, next);
    });
    return isUprightRectangle(corners) && !lotWord.test(label);
  };
  return faces.filter((face) => !isOfSheet(face));
}

function isPlausibleLotLabel(text: string): boolean {
  return text.length <= longestLabel && /[A-Za-zÀ-ÿ]/.test(text) && !/[=²º°]/.test(text);
}

function keepLotSizedFaces(faces: readonly CadFace[]): CadFace[] {
  const labelled = faces.filter((face) => face.label);
  if (labelled.length < 2) {
    const largest = faces.reduce((area, face) => Math.max(area, face.area), 0);
    return faces.filter((face) => face.area >= largest * areaFloor);
  }
  const areas = labelled.map((face) => face.area);
  const smallest = Math.min(...areas);
  const largest = Math.max(...areas) * areaBand;
  const others = faces.filter((face) => !face.label && face.area >= smallest && face.area <= largest);
  return [...labelled, ...others];
}

/** Labelled lots by label, then the others, the largest first. */
function sortLots(faces: readonly CadFace[]): CadFace[] {
  const labelled = faces.filter((face) => face.label);
  if (labelled.length < 2) return [...faces].sort((a, b) => b.area - a.area);
  const others = faces.filter((face) => !face.label);
  return [
    ...labelled.sort((a, b) => labelOrder.compare(a.label!, b.label!)),
    ...others.sort((a, b) => b.area - a.area),
  ];
}

/**
 * Neighbours that were surveyed apart differ by centimetres at the corners they share, and joining them moves one to
 * the other's: a lot that is drawn as a closed line of its own keeps that line's corners.
 */
function restoreOwnCorners(
  face: readonly PlanePoint[],
  { polylines }: CadDrawing,
  tolerance: number,
): readonly PlanePoint[] {
  const box = findBox(face);
  for (const { vertices, closed } of polylines) {
    const [first, last] = [vertices[0]!, vertices.at(-1)!];
    const endsAtFirst = first.x === last.x && first.y === last.y;
    const outline = endsAtFirst ? vertices.slice(0, -1) : vertices;
    if (!(closed || endsAtFirst) || outline.length < 3 || outline.length > face.length) continue;
    const own = findBox(outline);
    const sides = [own.minX - box.minX, own.minY - box.minY, own.maxX - box.maxX, own.maxY - box.maxY];
    if (sides.some((distance) => Math.abs(distance) > tolerance)) continue;
    const corners = matchNearest(face, outline, tolerance);
    if (corners.filter(Boolean).length === outline.length) return face.map((place, i) => corners[i] ?? place);
  }
  return face;
}

function orientLotFromTop(ring: readonly PlanePoint[]): PlanePoint[] {
  const clockwise = signedRingArea(ring) > 0 ? [...ring].reverse() : [...ring];
  const top = clockwise.reduce((best, { x, y }, i) => {
    const { x: bestX, y: bestY } = clockwise[best]!;
    return y > bestY || (y === bestY && x > bestX) ? i : best;
  }, 0);
  return [...clockwise.slice(top), ...clockwise.slice(0, top)];
}

export function attachMarkers(
  ring: readonly PlanePoint[],
  markers: readonly CadInsert[],
  radius: number,
): CadLotVertex[] {
  const nearest = matchNearest(ring, markers, radius);
  return ring.map(({ x, y }, i) => ({ x, y, z: nearest[i]?.z, name: nearest[i]?.name }));
}

/** Vertices that no marker gave a height take that of the nearest polyline vertex. */
function fillLotVertexHeights(vertices: CadLotVertex[], sources: readonly CadPoint[], radius: number): void {
  for (const vertex of vertices) {
    if (vertex.z !== undefined) continue;
    let nearest = radius;
    for (const { x, y, z } of sources) {
      const distance = Math.hypot(x - vertex.x, y - vertex.y);
      if (distance > nearest) continue;
      nearest = distance;
      vertex.z = z;
    }
  }
}
