import type { MemorialSegment } from '../../core/records';
import type { PageLine } from './labelBoxes';

/** A part of the outline that is shared with one neighbour. */
export interface Stretch {
  name: string;
  /** The longest first. */
  sides: PageLine[];
  length: number;
}

const lengthOf = ({ x1, y1, x2, y2 }: PageLine) => Math.hypot(x2 - x1, y2 - y1);

/** The longest first; one that goes on across the last vertex is not cut there. Sides without a neighbour are left out. */
export function listStretches(segments: readonly MemorialSegment[], outline: readonly PageLine[]): Stretch[] {
  return joinEnds(listRuns(segments, outline))
    .filter(({ name }) => name)
    .map(({ name, sides }) => ({
      name,
      sides: sides.toSorted((a, b) => lengthOf(b) - lengthOf(a)),
      length: sides.reduce((sum, side) => sum + lengthOf(side), 0),
    }))
    .sort((a, b) => b.length - a.length);
}

type Run = Pick<Stretch, 'name' | 'sides'>;

/** Neighbouring sides with one neighbour, from the first vertex to the last. */
function listRuns(segments: readonly MemorialSegment[], outline: readonly PageLine[]): Run[] {
  const runs: Run[] = [];
  outline.forEach((side, i) => {
    const name = segments[i]!.confrontante.trim();
    const last = runs.at(-1);
    if (last?.name === name) last.sides.push(side);
    else runs.push({ name, sides: [side] });
  });
  return runs;
}

function joinEnds(runs: readonly Run[]): readonly Run[] {
  const [first, ...others] = runs;
  const last = others.pop();
  if (!first || first.name !== last?.name) return runs;
  return [{ name: first.name, sides: [...first.sides, ...last.sides] }, ...others];
}
