/** Which rows of a long list exist while it scrolls. */

export interface RowRange {
  start: number;
  /** The first row that is no longer part of it. */
  end: number;
}

/** The rows that lie between two heights of the list. */
export function findRows(heights: readonly number[], top: number, bottom: number): RowRange {
  let start = 0;
  let height = 0;
  while (start < heights.length && height + heights[start]! < top) height += heights[start++]!;
  let end = start;
  while (end < heights.length && height < bottom) height += heights[end++]!;
  return { start, end };
}

/** How many rows outside the screen a frame may add at either end, so that none takes long. */
const rowsAFrame = 2;

/** Visible rows are needed at once; those around them join a few at a time. */
export function growTowards(kept: RowRange, visible: RowRange, current: RowRange): RowRange {
  const overlaps = current.start < visible.end && visible.start < current.end;
  const { start, end } = overlaps ? current : visible;
  return {
    start: Math.max(kept.start, Math.min(visible.start, start - rowsAFrame)),
    end: Math.min(kept.end, Math.max(visible.end, end + rowsAFrame)),
  };
}
