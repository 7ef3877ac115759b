import { squaredDistanceToSegment } from '../core/geometry/segment';
import type { MemorialSegment } from '../core/records';
import { fitText, measureText, renderOutlinedText, wrapText } from '../print/sheetText';
import {
  boxAround,
  crossesLine,
  isCrossedByAny,
  isWithin,
  type LabelBox,
  lineBetween,
  listSides,
  overlapsAnyBox,
  type PageLine,
} from './labelBoxes';
import { clampValue, type PagePoint } from './planGeometry';
import { renderLine } from './sheetShapes';

/** A neighbour's name outside the stretch of the outline that is shared with it. */
export interface NeighbourName {
  lines: string[];
  size: number;
  box: LabelBox;
  /** A line to the name, when the stretch is too short for it or has no room beside it. */
  leader?: PageLine;
}

/** The usual form, then narrower ones for the room beside a property; smaller letters can't be read on paper. */
const forms = [
  { size: 7.5, width: 130 },
  { size: 7.5, width: 200 },
  { size: 7.5, width: 95 },
  { size: 7.5, width: 70 },
  { size: 6.5, width: 160 },
  { size: 6.5, width: 48 },
] as const;
const lineHeight = 1.2;
const gaps = Array.from({ length: 15 }, (_, step) => 8 + 8 * step);
/** All forms of a name are tried near the outline before any of them farther away. */
const gapRanges = [gaps.slice(0, 6), gaps.slice(6)];
/** Places along a side, as shares of its length. */
const shares = [0.5, 0.4, 0.6, 0.3, 0.7, 0.2, 0.8, 0.1, 0.9];
const mostSides = 6;
/** How far a line may turn from straight outwards, in degrees. */
const leaderTurns = [0, 25, -25, 50, -50];
/** A shorter line would not be noticed. */
const shortestLeader = 16;
/** A shorter stretch gets a line to its name. */
const shortestStretch = 12;

/** After so many names without room the sheet counts as full: trying the others would take seconds. */
const mostMisses = 60;

interface Stretch {
  name: string;
  /** Of the outline, the longest first. */
  sides: PageLine[];
  length: number;
}

const lengthOf = ({ x1, y1, x2, y2 }: PageLine) => Math.hypot(x2 - x1, y2 - y1);

/** Neighbouring sides with one neighbour, also across the last vertex; the longest first. */
function listStretches(segments: readonly MemorialSegment[], outline: readonly PageLine[]): Stretch[] {
  const stretches: Stretch[] = [];
  outline.forEach((side, i) => {
    const name = segments[i]!.confrontante.trim();
    const last = stretches.at(-1);
    if (last?.name === name) last.sides.push(side);
    else stretches.push({ name, sides: [side], length: 0 });
  });
  const [first, ...others] = stretches;
  const last = others.at(-1);
  if (first && first.name === last?.name) {
    first.sides.push(...last.sides);
    stretches.pop();
  }
  for (const stretch of stretches) {
    stretch.length = stretch.sides.reduce((sum, side) => sum + lengthOf(side), 0);
    stretch.sides.sort((a, b) => lengthOf(b) - lengthOf(a));
  }
  return stretches.filter(({ name }) => name).sort((a, b) => b.length - a.length);
}

type NameText = Pick<NeighbourName, 'lines' | 'size'>;

function listForms(name: string): NameText[] {
  const texts = forms.flatMap(({ size, width }): NameText[] => {
    const lines = wrapText(name, width, { size });
    return lines.every((line) => measureText(line, { size }) <= width) ? [{ lines, size }] : [];
  });
  // Nothing fits only when a single word is wider than every form.
  if (texts.length === 0) return [fitText(name, forms[0].width, forms[0], 2)];
  const isNew = ({ lines }: NameText, i: number) =>
    texts.findIndex((other) => other.lines.length === lines.length) === i;
  return texts.filter(isNew);
}

/** What names are placed on; each that has found its place joins `taken`, its leader joins `lines`. */
interface Ground {
  frame: LabelBox;
  outline: readonly PageLine[];
  /** 1 where the outline runs clockwise on the sheet, -1 where it runs the other way. */
  turn: number;
  /** No name lies on them. */
  lines: PageLine[];
  taken: LabelBox[];
}

/** Whether a name at this place is nearer to these sides than to any other. */
function isNearest({ x, y }: PagePoint, sides: readonly PageLine[], { outline }: Ground): boolean {
  const distances = outline.map(({ x1, y1, x2, y2 }) =>
    squaredDistanceToSegment(x, y, { x: x1, y: y1 }, { x: x2, y: y2 }),
  );
  const nearest = distances.indexOf(Math.min(...distances));
  return sides.some((side) => side === outline[nearest]);
}

/** A leader that crossed the outline again would lead to a neighbour inside the property. */
function isClear(leader: PageLine, side: PageLine, { taken, lines }: Ground): boolean {
  return (
    !taken.some((box) => isUnder(leader, box)) &&
    !lines.some((line) => line !== side && crossesLine(leader, line))
  );
}

/** Where the middle of a text may stand, straight outwards from its side or, with a line to it, aslant too. */
function* listPlaces(
  { x1, y1, x2, y2 }: PageLine,
  turn: number,
  gap: number,
  half: PagePoint,
  isLed: boolean,
): Generator<PagePoint> {
  const outwards = Math.atan2(-turn * (x2 - x1), turn * (y2 - y1));
  for (const step of isLed ? leaderTurns : shares) {
    const share = isLed ? 0.5 : step;
    const angle = outwards + (isLed ? (step * Math.PI) / 180 : 0);
    const out = { x: Math.cos(angle), y: Math.sin(angle) };
    const distance = gap + Math.abs(out.x) * half.x + Math.abs(out.y) * half.y;
    yield { x: x1 + (x2 - x1) * share + out.x * distance, y: y1 + (y2 - y1) * share + out.y * distance };
  }
}

function findPlace(
  text: NameText,
  sides: readonly PageLine[],
  range: readonly number[],
  isLed: boolean,
  ground: Ground,
): NeighbourName | undefined {
  const { frame, taken, lines, turn } = ground;
  const width = Math.max(...text.lines.map((line) => measureText(line, { size: text.size })));
  const half = { x: width / 2 + 3, y: (text.lines.length * text.size * lineHeight) / 2 + 2 };
  for (const gap of isLed ? range.filter((length) => length >= shortestLeader) : range) {
    for (const side of sides.slice(0, mostSides)) {
      for (const place of listPlaces(side, turn, gap, half, isLed)) {
        const box = boxAround(place, half.x, half.y);
        if (!isWithin(box, frame) || overlapsAnyBox(box, taken) || isCrossedByAny(box, lines)) continue;
        if (!isLed && isNearest(place, sides, ground)) return { ...text, box };
        const leader = isLed && leadFrom(side, box);
        if (leader && isClear(leader, side, ground)) return { ...text, box, leader };
      }
    }
  }
  return undefined;
}

/** Beside its stretch if it can be, else at the end of a line; near the outline rather than in its usual form. */
function findName({ name, sides, length }: Stretch, ground: Ground): NeighbourName | undefined {
  const texts = listForms(name);
  for (const isLed of length < shortestStretch ? [true] : [false, true]) {
    for (const range of gapRanges) {
      for (const text of texts) {
        const place = findPlace(text, sides, range, isLed, ground);
        if (place) return place;
      }
    }
  }
  return undefined;
}

/** The neighbours that have room within the frame; `leaders` are the lines that lead to vertex names. */
export function placeNeighbourNames(
  points: readonly PagePoint[],
  segments: readonly MemorialSegment[],
  frame: LabelBox,
  obstacles: readonly LabelBox[],
  leaders: readonly PageLine[] = [],
): NeighbourName[] {
  const outline = listSides(points);
  const twiceArea = outline.reduce((sum, { x1, y1, x2, y2 }) => sum + x1 * y2 - x2 * y1, 0);
  const ground: Ground = {
    frame,
    outline,
    turn: Math.sign(twiceArea) || 1,
    lines: [...outline, ...leaders],
    taken: [...obstacles],
  };
  const names: NeighbourName[] = [];
  let misses = 0;
  for (const stretch of listStretches(segments, outline)) {
    const name = findName(stretch, ground);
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

/** Whether a line runs through a box, other than that of the vertex where it begins. */
function isUnder(line: PageLine, box: LabelBox): boolean {
  const isAtStart = line.x1 > box.x0 && line.x1 < box.x1 && line.y1 > box.y0 && line.y1 < box.y1;
  return !isAtStart && isCrossedByAny(box, [line]);
}

function leadFrom({ x1, y1, x2, y2 }: PageLine, box: LabelBox): PageLine {
  const middle = { x: (x1 + x2) / 2, y: (y1 + y2) / 2 };
  return lineBetween(middle, {
    x: clampValue(middle.x, box.x0, box.x1),
    y: clampValue(middle.y, box.y0, box.y1),
  });
}

export function renderNeighbourNames(
  names: readonly NeighbourName[],
  colors: { fill: string; outline: string },
): string {
  return names
    .flatMap(({ lines, size, box, leader }) => {
      const middleY = (box.y0 + box.y1) / 2;
      const firstY = middleY - ((lines.length - 1) * size * lineHeight) / 2;
      const line =
        leader &&
        renderLine(leader.x1, leader.y1, leader.x2, leader.y2, {
          stroke: colors.fill,
          strokeWidth: 0.5,
        });
      const texts = lines.map((line, i) =>
        renderOutlinedText(
          (box.x0 + box.x1) / 2,
          firstY + i * size * lineHeight,
          line,
          { size, anchor: 'middle', central: true, fill: colors.fill },
          { color: colors.outline, width: 2 },
        ),
      );
      return line ? [line, ...texts] : texts;
    })
    .join('');
}
