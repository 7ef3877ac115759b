import { signedRingArea } from '../../core/geometry/ring';
import type { MemorialSegment } from '../../core/records';
import { renderOutlinedLines } from '../../print/sheetText';
import type { PagePoint } from '../plans/planGeometry';
import { renderPageLine } from '../plans/sheetShapes';
import {
  findNeighbourName,
  type NeighbourGround,
  type NeighbourName,
  nameLineHeight,
  type Stretch,
} from './findNeighbourName';
import { type LabelBox, listSides, middleOfBox, type PageLine } from './labelBoxes';

/** After so many names without room the sheet counts as full: trying the others would take seconds. */
const mostMisses = 60;

/** What the names find on the sheet. */
interface PlacedBefore {
  frame: LabelBox;
  obstacles: readonly LabelBox[];
  /** The lines that lead to vertex names. */
  leaders?: readonly PageLine[];
}

/** The neighbours that have room within the frame. */
export function placeNeighbourNames(
  points: readonly PagePoint[],
  segments: readonly MemorialSegment[],
  { frame, obstacles, leaders = [] }: PlacedBefore,
): NeighbourName[] {
  const outline = listSides(points);
  const turn = signedRingArea(points) < 0 ? -1 : 1;
  const ground: NeighbourGround = {
    frame,
    outline,
    turn,
    lines: [...outline, ...leaders],
    taken: [...obstacles],
  };
  const names: NeighbourName[] = [];
  let misses = 0;
  for (const stretch of listStretches(segments, outline)) {
    const name = findNeighbourName(stretch, ground);
    if (name) {
      names.push(name);
      ground.taken.push(name.box);
      if (name.leader) ground.lines.push(name.leader);
    } else {
      misses += 1;
      if (misses === mostMisses) break;
    }
  }
  return names;
}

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

const lengthOf = ({ x1, y1, x2, y2 }: PageLine) => Math.hypot(x2 - x1, y2 - y1);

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

export function renderNeighbourNames(
  names: readonly NeighbourName[],
  colors: { fill: string; outline: string },
): string {
  const outline = { color: colors.outline, width: 2 };
  return names
    .map(({ lines, size, box, leader }) => {
      const style = { size, fill: colors.fill };
      return [
        leader ? renderPageLine(leader, { stroke: colors.fill, strokeWidth: 0.5 }) : '',
        renderOutlinedLines(middleOfBox(box), lines, size * nameLineHeight, style, outline),
      ].join('');
    })
    .join('');
}
