import { beginRingAt, type PlanePoint } from '../../../core/geometry/ring';
import { distanceBetween } from '../../../core/geometry/segment';
import type { Side } from './ringLevels';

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
