import { signedRingArea } from '../../core/geometry/ring';
import type { MemorialSegment } from '../../core/records';
import { renderOutlinedLines } from '../../print/sheetText';
import type { PagePoint } from '../planGeometry';
import { renderPageLine } from '../sheetShapes';
import {
  findNeighbourName,
  type NeighbourGround,
  type NeighbourName,
  nameLineHeight,
} from './findNeighbourName';
import { type LabelBox, listSides, middleOfBox, type PageLine } from './labelBoxes';
import { listStretches } from './neighbourStretches';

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
