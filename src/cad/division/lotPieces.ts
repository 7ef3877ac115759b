import type { PlanePoint } from '../../core/geometry/ring';
import { distanceBetween } from '../../core/geometry/segment';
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
  const lengthOf = ([from, to]: Side) =>
    distanceBetween(from, to) * (onLine.has(from) && onLine.has(to) ? 0.5 : 1);
  return pieces.reduce((joined, piece) => {
    const ways = joined.flatMap((from) => piece.map((to): Side => [from, to]));
    const [from, to] = ways.reduce((a, b) => (lengthOf(b) < lengthOf(a) ? b : a));
    const enter = piece.indexOf(to);
    const tour = [...piece.slice(enter), ...piece.slice(0, enter), to];
    return joined.toSpliced(joined.indexOf(from) + 1, 0, ...(from === to ? tour.slice(1) : [...tour, from]));
  });
}
