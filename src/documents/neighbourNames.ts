import type { MemorialSegment } from '../core/records';
import { fitText, measureText, wrapText } from '../print/measureText';
import { renderOutlinedLines } from '../print/sheetText';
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
  squaredDistanceToLine,
} from './labelBoxes';
import { listStretches, type Stretch } from './neighbourStretches';
import { clampValue, type PagePoint } from './planGeometry';
import { renderPageLine } from './sheetShapes';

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

/** What a name keeps off. */
interface Ground {
  frame: LabelBox;
  outline: readonly PageLine[];
  /** 1 where the outline runs clockwise on the sheet, -1 where it runs the other way. */
  turn: number;
  /** No name lies on them. */
  lines: readonly PageLine[];
  taken: readonly LabelBox[];
}

function isFree(box: LabelBox, { frame, taken, lines }: Ground): boolean {
  return isWithin(box, frame) && !overlapsAnyBox(box, taken) && !isCrossedByAny(box, lines);
}

/** Half the width and half the height that a name takes. */
function measureHalves({ lines, size }: NameText): PagePoint {
  const width = Math.max(...lines.map((line) => measureText(line, { size })));
  return { x: width / 2 + 3, y: (lines.length * size * lineHeight) / 2 + 2 };
}

/** A place outside a side, across a gap. */
function placeOutside(
  { x1, y1, x2, y2 }: PageLine,
  { share, turnedDeg, gap }: Spot & { gap: number },
  halves: PagePoint,
  turn: number,
): PagePoint {
  const outwards = Math.atan2(-turn * (x2 - x1), turn * (y2 - y1));
  const angle = outwards + (turnedDeg * Math.PI) / 180;
  const [outX, outY] = [Math.cos(angle), Math.sin(angle)];
  const distance = gap + Math.abs(outX) * halves.x + Math.abs(outY) * halves.y;
  return { x: x1 + (x2 - x1) * share + outX * distance, y: y1 + (y2 - y1) * share + outY * distance };
}

/** Where a place lies from a side: at a share of its length, straight outwards or turned from that. */
interface Spot {
  share: number;
  turnedDeg: number;
}

const spotsBeside = shares.map((share): Spot => ({ share, turnedDeg: 0 }));
const spotsAway = leaderTurns.map((turnedDeg): Spot => ({ share: 0.5, turnedDeg }));

interface SidePlace {
  side: PageLine;
  place: PagePoint;
  box: LabelBox;
}

/** The places of a name around the longest sides, the nearest first. */
function* listPlaces(
  text: NameText,
  sides: readonly PageLine[],
  gaps: readonly number[],
  spots: readonly Spot[],
  turn: number,
): Generator<SidePlace> {
  const halves = measureHalves(text);
  for (const gap of gaps) {
    for (const side of sides.slice(0, mostSides)) {
      for (const spot of spots) {
        const place = placeOutside(side, { ...spot, gap }, halves, turn);
        yield { side, place, box: boxAround(place, halves.x, halves.y) };
      }
    }
  }
}

type FindPlace = (
  text: NameText,
  sides: readonly PageLine[],
  gaps: readonly number[],
  ground: Ground,
) => NeighbourName | undefined;

/** Beside a side, where no other neighbour's side is nearer. */
const findPlaceBeside: FindPlace = (text, sides, gaps, ground) => {
  for (const { place, box } of listPlaces(text, sides, gaps, spotsBeside, ground.turn)) {
    if (isFree(box, ground) && isNearest(place, sides, ground)) return { ...text, box };
  }
  return undefined;
};

/** At the end of a line from the middle of a side. */
const findPlaceAway: FindPlace = (text, sides, gaps, ground) => {
  const longEnough = gaps.filter((length) => length >= shortestLeader);
  for (const { side, box } of listPlaces(text, sides, longEnough, spotsAway, ground.turn)) {
    const leader = leadFrom(side, box);
    if (isFree(box, ground) && isClear(leader, side, ground)) return { ...text, box, leader };
  }
  return undefined;
};

/** Whether a name at this place is nearer to these sides than to any other. */
function isNearest(place: PagePoint, sides: readonly PageLine[], { outline }: Ground): boolean {
  const distances = outline.map((line) => squaredDistanceToLine(place, line));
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

/** Beside its stretch if it can be, else at the end of a line; near the outline rather than in its usual form. */
function findName({ name, sides, length }: Stretch, ground: Ground): NeighbourName | undefined {
  const texts = listForms(name);
  for (const findPlace of length < shortestStretch ? [findPlaceAway] : [findPlaceBeside, findPlaceAway]) {
    for (const gaps of gapRanges) {
      for (const text of texts) {
        const place = findPlace(text, sides, gaps, ground);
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
  const lines = [...outline, ...leaders];
  const taken = [...obstacles];
  const turn = Math.sign(twiceArea) || 1;
  const names: NeighbourName[] = [];
  let misses = 0;
  for (const stretch of listStretches(segments, outline)) {
    const name = findName(stretch, { frame, outline, turn, lines, taken });
    if (name) {
      names.push(name);
      taken.push(name.box);
      if (name.leader) lines.push(name.leader);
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
    .map(({ lines, size, box, leader }) => {
      const middle = { x: (box.x0 + box.x1) / 2, y: (box.y0 + box.y1) / 2 };
      const style = { size, fill: colors.fill };
      return [
        leader ? renderPageLine(leader, { stroke: colors.fill, strokeWidth: 0.5 }) : '',
        renderOutlinedLines(middle, lines, size * lineHeight, style, { color: colors.outline, width: 2 }),
      ].join('');
    })
    .join('');
}
