import { squaredDistanceToSegment } from '../core/geometry/segment';
import type { MemorialSegment } from '../core/records';
import { fitText, measureText, renderOutlinedText } from '../print/sheetText';
import { isOnOutline, type LabelBox, type LeaderLine, listSides, overlapsAnyBox } from './labelBoxes';
import type { PagePoint } from './planGeometry';

/** A neighbour's name outside the stretch of the outline that is shared with it. */
export interface NeighbourName {
  lines: string[];
  size: number;
  box: LabelBox;
}

const font = { size: 7.5 };
const widestLine = 130;
const lineHeight = 1.2;
const gaps = Array.from({ length: 15 }, (_, step) => 8 + 8 * step);
/** Places along a side, as shares of its length. */
const shares = [0.5, 0.35, 0.65, 0.2, 0.8];
const mostSides = 6;
/** A shorter stretch has no room for a name of its own. */
const shortestStretch = 12;

interface Stretch {
  name: string;
  sides: number[];
  length: number;
}

/** Neighbouring sides with one neighbour, also across the last vertex; the longest first. */
function listStretches(segments: readonly MemorialSegment[], lengths: readonly number[]): Stretch[] {
  const stretches: Stretch[] = [];
  segments.forEach(({ confrontante }, side) => {
    const name = confrontante.trim();
    const last = stretches.at(-1);
    if (last?.name === name) last.sides.push(side);
    else stretches.push({ name, sides: [side], length: 0 });
  });
  const [first] = stretches;
  if (stretches.length > 1 && first!.name === stretches.at(-1)!.name) {
    first!.sides.push(...stretches.pop()!.sides);
  }
  for (const stretch of stretches) {
    stretch.length = stretch.sides.reduce((sum, side) => sum + lengths[side]!, 0);
    stretch.sides.sort((a, b) => lengths[b]! - lengths[a]!);
  }
  return stretches
    .filter(({ name, length }) => name && length >= shortestStretch)
    .sort((a, b) => b.length - a.length);
}

/** The neighbours that have room within the frame; `leaders` are the lines that lead to vertex names. */
export function placeNeighbourNames(
  points: readonly PagePoint[],
  segments: readonly MemorialSegment[],
  frame: LabelBox,
  obstacles: readonly LabelBox[],
  leaders: readonly LeaderLine[] = [],
): NeighbourName[] {
  const outline = listSides(points);
  const lengths = outline.map(({ x1, y1, x2, y2 }) => Math.hypot(x2 - x1, y2 - y1));
  const turn = Math.sign(outline.reduce((sum, { x1, y1, x2, y2 }) => sum + x1 * y2 - x2 * y1, 0)) || 1;
  const lines = [...outline, ...leaders];
  const taken = [...obstacles];
  const names: NeighbourName[] = [];

  const isNearest = (x: number, y: number, sides: readonly number[]) => {
    const distances = outline.map(({ x1, y1, x2, y2 }) =>
      squaredDistanceToSegment(x, y, { x: x1, y: y1 }, { x: x2, y: y2 }),
    );
    return sides.includes(distances.indexOf(Math.min(...distances)));
  };
  for (const { name, sides } of listStretches(segments, lengths)) {
    const text = fitText(name, widestLine, font, 2);
    const halfWidth = Math.max(...text.lines.map((line) => measureText(line, { size: text.size }))) / 2 + 3;
    const halfHeight = (text.lines.length * text.size * lineHeight) / 2 + 2;
    const findBox = () => {
      for (const gap of gaps) {
        for (const side of sides.slice(0, mostSides)) {
          const { x1, y1, x2, y2 } = outline[side]!;
          const out = {
            x: (turn * (y2 - y1)) / (lengths[side] || 1),
            y: (-turn * (x2 - x1)) / (lengths[side] || 1),
          };
          const distance = gap + Math.abs(out.x) * halfWidth + Math.abs(out.y) * halfHeight;
          for (const share of shares) {
            const x = x1 + (x2 - x1) * share + out.x * distance;
            const y = y1 + (y2 - y1) * share + out.y * distance;
            const box = { x0: x - halfWidth, y0: y - halfHeight, x1: x + halfWidth, y1: y + halfHeight };
            const isInFrame =
              box.x0 > frame.x0 && box.x1 < frame.x1 && box.y0 > frame.y0 && box.y1 < frame.y1;
            if (!isInFrame || overlapsAnyBox(box, taken) || isOnOutline(box, lines)) continue;
            if (isNearest(x, y, sides)) return box;
          }
        }
      }
      return undefined;
    };
    const box = findBox();
    if (!box) continue;
    taken.push(box);
    names.push({ ...text, box });
  }
  return names;
}

export function renderNeighbourNames(
  names: readonly NeighbourName[],
  colors: { fill: string; outline: string },
): string {
  return names
    .flatMap(({ lines, size, box }) => {
      const middleY = (box.y0 + box.y1) / 2;
      const firstY = middleY - ((lines.length - 1) * size * lineHeight) / 2;
      return lines.map((line, i) =>
        renderOutlinedText(
          (box.x0 + box.x1) / 2,
          firstY + i * size * lineHeight,
          line,
          { size, anchor: 'middle', central: true, fill: colors.fill },
          { color: colors.outline, width: 2 },
        ),
      );
    })
    .join('');
}
