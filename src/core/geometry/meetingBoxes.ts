import type { PlaneVertex } from '../records';
import { findBox } from './ring';

/** A part of the plane, in metres. */
interface EnBox {
  minE: number;
  maxE: number;
  minN: number;
  maxN: number;
}

export function boxAround(a: PlaneVertex, b: PlaneVertex, margin: number): EnBox {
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
  const { minX, maxX, minY, maxY } = findBox(boxes.map(({ minE, minN }) => ({ x: minE, y: minN })));
  // The sides along a fence due north share their eastings: there northings tell them apart.
  const isTall = maxY - minY > maxX - minX;
  const spans = boxes
    .map(({ minE, maxE, minN, maxN }, index) =>
      isTall
        ? { index, from: minN, to: maxN, left: minE, right: maxE }
        : { index, from: minE, to: maxE, left: minN, right: maxN },
    )
    .filter(({ from, to, left, right }) => from <= to && left <= right)
    .sort((a, b) => a.from - b.from);
  for (const [first, span] of spans.entries()) {
    for (let second = first + 1; second < spans.length; second++) {
      const other = spans[second]!;
      if (other.from > span.to) break;
      if (other.left > span.right || other.right < span.left) continue;
      if (visit(Math.min(span.index, other.index), Math.max(span.index, other.index))) return true;
    }
  }
  return false;
}
