import { beginRingAt, type PlanePoint, sidesOf, valueAround } from '../../../core/geometry/ring';
import { distanceBetween } from '../../../core/geometry/segment';
import { type Directions, dot, type Side } from './divisionFrame';

/** A ring parted along a line. Where the line crosses a side, both parts have a corner. */
export interface PartedRing {
  below: readonly PlanePoint[];
  above: readonly PlanePoint[];
  /** The new corners, and the sides on which they stand. */
  crossings: { at: PlanePoint; side: Side }[];
  /** Corners of the ring in which the line ends, or that it touches. */
  met: PlanePoint[];
}

/** Parts a ring at a level. The line goes through corners that it comes as near to as `cornerM`. */
export function partRing(
  ring: readonly PlanePoint[],
  { u, nrm }: Directions,
  level: number,
  cornerM: number,
): PartedRing {
  const crossings: PartedRing['crossings'] = [];
  const pieces = listPieces(ring).map((piece) => {
    const heights = piece.map((point) => measureHeight(point, nrm, level, cornerM));
    const corners: CornerHeight[] = [];
    for (const [from, to] of sidesOf(heights)) {
      corners.push(from);
      if (from.height * to.height >= 0) continue;
      const at = findCrossing(from, to);
      crossings.push({ at, side: [from.point, to.point] });
      corners.push({ point: at, height: 0 });
    }
    return corners;
  });
  const order = pieces.flat().map(({ point }) => point);
  const onLine = pieces.flatMap(listOnLine);
  const reached = new Set(onLine);
  const startOf = (part: readonly PlanePoint[]) =>
    Math.min(...part.filter((point) => reached.has(point)).map((point) => dot(point, u)));
  const gather = (side: 'below' | 'above') => {
    const parts = pieces.flatMap((corners) => {
      const along = listOnLine(corners).sort((a, b) => dot(a, u) - dot(b, u));
      return joinArcs(listArcs(corners, side), along);
    });
    // A part without an area keeps its place.
    if (parts.length === 0) return onLine;
    // As they follow each other along the line: a way that led past one of them would cross its sides.
    parts.sort((a, b) => startOf(a) - startOf(b));
    return beginAsIn(order, joinPieces(parts, reached));
  };
  const met = onLine.filter((point) => crossings.every(({ at }) => at !== point));
  return { below: gather('below'), above: gather('above'), crossings, met };
}

/** The ring from that of its corners on which comes first in the order. */
function beginAsIn(order: readonly PlanePoint[], ring: readonly PlanePoint[]): readonly PlanePoint[] {
  const own = new Set(ring);
  return beginRingAt(ring, ring.indexOf(order.find((point) => own.has(point))!));
}

/** A corner with how far it lies above the line. */
interface CornerHeight {
  point: PlanePoint;
  height: number;
}

function measureHeight(point: PlanePoint, nrm: PlanePoint, level: number, cornerM: number): CornerHeight {
  const height = dot(point, nrm) - level;
  return { point, height: Math.abs(height) < cornerM ? 0 : height };
}

function findCrossing(from: CornerHeight, to: CornerHeight): PlanePoint {
  const share = from.height / (from.height - to.height);
  return {
    x: from.point.x + share * (to.point.x - from.point.x),
    y: from.point.y + share * (to.point.y - from.point.y),
  };
}

const listOnLine = (corners: readonly CornerHeight[]) =>
  corners.flatMap(({ point, height }) => (height === 0 ? [point] : []));

/** The parts of a ring that leave the line to one side and come back to it. A ring beside the line is a closed arc. */
function listArcs(ring: readonly CornerHeight[], side: 'below' | 'above'): PlanePoint[][] {
  const arcs: PlanePoint[][] = [];
  const start = Math.max(
    0,
    ring.findIndex(({ height }) => height === 0),
  );
  let arc = [ring[start]!.point];
  for (let i = 1; i <= ring.length; i++) {
    const { point, height } = valueAround(ring, start + i);
    arc.push(point);
    if (height !== 0 && i < ring.length) continue;
    const before = valueAround(ring, start + i - 1).height;
    if (side === 'below' ? before < 0 : before > 0) arcs.push(arc);
    arc = [point];
  }
  return arcs;
}

/**
 * The pieces of land that a ring has on one side of a line, between its arcs there and the line. Over a bay the line is no
 * boundary:
 *
 *       ┌───┐   ┌───┐
 *     ──┴───┴───┴───┴──
 */
function joinArcs(arcs: readonly PlanePoint[][], onLine: readonly PlanePoint[]): PlanePoint[][] {
  const placeOf = (point: PlanePoint | undefined) => onLine.indexOf(point!);
  const beginnings = arcs.toSorted((a, b) => placeOf(a[0]) - placeOf(b[0]));
  const ends = arcs.toSorted((a, b) => placeOf(a.at(-1)) - placeOf(b.at(-1)));
  // All arcs have the land on the same hand, so that along the line the first to end goes on with the first to begin.
  const following = new Map(ends.map((arc, i) => [arc, beginnings[i]!]));
  const pieces: PlanePoint[][] = [];
  for (const first of arcs) {
    const piece: PlanePoint[] = [];
    let arc = first;
    for (let next = following.get(arc); next; next = following.get(arc)) {
      following.delete(arc);
      const [end, beginning] = [placeOf(arc.at(-1)), placeOf(next[0])];
      const between = onLine.slice(Math.min(end, beginning) + 1, Math.max(end, beginning));
      piece.push(...(end === beginning ? arc.slice(0, -1) : arc));
      piece.push(...(end < beginning ? between : between.reverse()));
      arc = next;
    }
    if (piece.length > 0) pieces.push(piece);
  }
  return pieces;
}

/**
 * Whether a lot is several pieces of land, as a cut over a bay leaves it. Its ring then comes to some corners twice, which
 * are the same object both times.
 */
export const isInParts = (ring: readonly PlanePoint[]) => new Set(ring).size < ring.length;

/** The rings that `joinPieces` made one. */
export function listPieces(ring: readonly PlanePoint[]): (readonly PlanePoint[])[] {
  if (!isInParts(ring)) return [ring];
  const pieces: PlanePoint[][] = [];
  const open: PlanePoint[] = [];
  for (const corner of ring) {
    const before = open.indexOf(corner);
    if (before >= 0) pieces.push(open.splice(before));
    open.push(corner);
  }
  return [...pieces, open].filter(({ length }) => length > 2);
}

/** One ring for several pieces of land: along the line of a cut if it can, it goes on to each and comes back. */
export function joinPieces(pieces: readonly PlanePoint[][], onLine: ReadonlySet<PlanePoint>): PlanePoint[] {
  return pieces.reduce((joined, piece) => {
    const [from, to] = findWay(joined, piece, onLine);
    const enter = piece.indexOf(to);
    const tour = [...beginRingAt(piece, enter), to];
    return joined.toSpliced(joined.indexOf(from) + 1, 0, ...(from === to ? tour.slice(1) : [...tour, from]));
  });
}

/** The corners of two pieces that are nearest to each other, on the line where both reach it. */
function findWay(a: readonly PlanePoint[], b: readonly PlanePoint[], onLine: ReadonlySet<PlanePoint>): Side {
  const [aOnLine, bOnLine] = [a, b].map((piece) => piece.filter((point) => onLine.has(point)));
  const [starts, ends] = aOnLine!.length > 0 && bOnLine!.length > 0 ? [aOnLine!, bOnLine!] : [a, b];
  let way: Side = [starts[0]!, ends[0]!];
  let shortestM = distanceBetween(...way);
  for (const from of starts) {
    for (const to of ends) {
      const lengthM = distanceBetween(from, to);
      if (lengthM < shortestM) [way, shortestM] = [[from, to], lengthM];
    }
  }
  return way;
}
