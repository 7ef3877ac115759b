/** A part of the plane, in metres. */
interface EnBox {
  minE: number;
  maxE: number;
  minN: number;
  maxN: number;
}

interface Place {
  e: number;
  n: number;
}

export function boxAround(a: Place, b: Place, margin: number): EnBox {
  return {
    minE: Math.min(a.e, b.e) - margin,
    maxE: Math.max(a.e, b.e) + margin,
    minN: Math.min(a.n, b.n) - margin,
    maxN: Math.max(a.n, b.n) + margin,
  };
}

/**
 * Visits each pair i < j of boxes that overlap or touch, in no particular order, until `visit` answers true;
 * tells whether it did.
 * A perimeter of thousands of vertices is looked through without comparing each with all others.
 */
export function visitMeetingBoxes(
  boxes: readonly EnBox[],
  visit: (i: number, j: number) => boolean | undefined,
): boolean {
  const fromWest = boxes
    .map((box, index) => ({ ...box, index }))
    .filter(({ minE, maxE }) => minE <= maxE)
    .sort((a, b) => a.minE - b.minE);
  for (let first = 0; first < fromWest.length; first++) {
    const box = fromWest[first]!;
    for (let second = first + 1; second < fromWest.length; second++) {
      const other = fromWest[second]!;
      if (other.minE > box.maxE) break;
      if (other.minN > box.maxN || other.maxN < box.minN) continue;
      if (visit(Math.min(box.index, other.index), Math.max(box.index, other.index))) return true;
    }
  }
  return false;
}
