import { clampValue } from '../../core/numbers';
import { fitText, measureText, wrapText } from '../../print/measureText';
import type { PagePoint } from '../plans/planGeometry';
import {
  boxAround,
  crossesLine,
  isCrossedByAny,
  isWithin,
  type LabelBox,
  lineBetween,
  overlapsAnyBox,
  type PageLine,
  squaredDistanceToLine,
} from './labelBoxes';

/** A neighbour's name outside the stretch of the outline that is shared with it. */
export interface NeighbourName {
  lines: string[];
  size: number;
  box: LabelBox;
  /** A line to the name, when the stretch is too short for it or has no room beside it. */
  leader?: PageLine;
}

type NameText = Pick<NeighbourName, 'lines' | 'size'>;

/** What a name keeps off. */
export interface NeighbourGround {
  frame: LabelBox;
  outline: readonly PageLine[];
  /** Of the outline, as `listPlacesOutside` takes it. */
  turn: 1 | -1;
  /** The outline, and the leaders to other names. */
  lines: PageLine[];
  taken: LabelBox[];
}

/** A part of the outline that is shared with one neighbour. */
export interface Stretch {
  name: string;
  /** The longest first. */
  sides: PageLine[];
  length: number;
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

/** As a share of the letters' size. */
export const nameLineHeight = 1.2;

const gaps = Array.from({ length: 15 }, (_, step) => 8 + 8 * step);
/** All forms of a name are tried near the outline before any of them farther away. */
const gapRanges = [gaps.slice(0, 6), gaps.slice(6)];
/** A shorter stretch gets a line to its name. */
const shortestStretch = 12;

/** Beside its stretch if it can be, else at the end of a line; near the outline rather than in its usual form. */
export function findNeighbourName(
  { name, sides, length }: Stretch,
  ground: NeighbourGround,
): NeighbourName | undefined {
  const texts = listForms(name);
  for (const findPlace of length < shortestStretch ? [findPlaceAway] : [findPlaceBeside, findPlaceAway]) {
    for (const range of gapRanges) {
      for (const text of texts) {
        const place = findPlace(text, sides, range, ground);
        if (place) return place;
      }
    }
  }
  return undefined;
}

function listForms(name: string): NameText[] {
  const texts = forms.flatMap(({ size, width }): NameText[] => {
    const lines = wrapText(name, width, { size });
    return lines.every((line) => measureText(line, { size }) <= width) ? [{ lines, size }] : [];
  });
  // Nothing fits only when a single word is wider than every form.
  if (texts.length === 0) return [fitText(name, forms[0].width, forms[0], 2)];
  const breaksOf = ({ lines }: NameText) => lines.join('\n');
  return texts.filter((text, i) => texts.findIndex((other) => breaksOf(other) === breaksOf(text)) === i);
}

type FindPlace = (
  text: NameText,
  sides: readonly PageLine[],
  gaps: readonly number[],
  ground: NeighbourGround,
) => NeighbourName | undefined;

/** Beside a side, where no other neighbour's side is nearer. */
const findPlaceBeside: FindPlace = (text, sides, gaps, ground) => {
  const search = { sides, gaps, turn: ground.turn, halves: measureHalves(text), spots: 'beside' } as const;
  for (const { middle, box } of listPlacesOutside(search)) {
    if (isFree(box, ground) && isNearest(middle, sides, ground)) return { ...text, box };
  }
  return undefined;
};

/** Half the width and half the height that a name takes. */
function measureHalves({ lines, size }: NameText): PagePoint {
  const width = Math.max(...lines.map((line) => measureText(line, { size })));
  return { x: width / 2 + 3, y: (lines.length * size * nameLineHeight) / 2 + 2 };
}

function isFree(box: LabelBox, { frame, taken, lines }: NeighbourGround): boolean {
  return isWithin(box, frame) && !overlapsAnyBox(box, taken) && !isCrossedByAny(box, lines);
}

/** Whether a name at this place is nearer to these sides than to any other. */
function isNearest(place: PagePoint, sides: readonly PageLine[], { outline }: NeighbourGround): boolean {
  const distances = outline.map((line) => squaredDistanceToLine(place, line));
  const nearest = distances.indexOf(Math.min(...distances));
  return sides.some((side) => side === outline[nearest]);
}

/** A shorter line would not be noticed. */
const shortestLeader = 16;

/** At the end of a line from the middle of a side. */
const findPlaceAway: FindPlace = (text, sides, gaps, ground) => {
  const longEnough = gaps.filter((length) => length >= shortestLeader);
  const halves = measureHalves(text);
  const search = { sides, gaps: longEnough, turn: ground.turn, halves, spots: 'away' } as const;
  for (const { side, box } of listPlacesOutside(search)) {
    const leader = leadFrom(side, box);
    if (isFree(box, ground) && isClear(leader, side, ground)) return { ...text, box, leader };
  }
  return undefined;
};

function leadFrom({ x1, y1, x2, y2 }: PageLine, box: LabelBox): PageLine {
  const middle = { x: (x1 + x2) / 2, y: (y1 + y2) / 2 };
  return lineBetween(middle, {
    x: clampValue(middle.x, box.x0, box.x1),
    y: clampValue(middle.y, box.y0, box.y1),
  });
}

/** A leader that crossed the outline again would lead to a neighbour inside the property. */
function isClear(leader: PageLine, side: PageLine, { taken, lines }: NeighbourGround): boolean {
  return (
    !taken.some((box) => isUnder(leader, box)) &&
    !lines.some((line) => line !== side && crossesLine(leader, line))
  );
}

/** Whether a line runs through a box, other than that of the vertex where it begins. */
function isUnder(line: PageLine, box: LabelBox): boolean {
  const isAtStart = line.x1 > box.x0 && line.x1 < box.x1 && line.y1 > box.y0 && line.y1 < box.y1;
  return !isAtStart && isCrossedByAny(box, [line]);
}

/** Where a text may stand outside a side of an outline. */
interface OutsidePlace {
  side: PageLine;
  middle: PagePoint;
  box: LabelBox;
}

/** A direction from a side: from a share of its length, straight outwards or turned from that. */
interface Spot {
  share: number;
  turnedDeg: number;
}

const spotsBySearch = {
  /** Along the side. */
  beside: [0.5, 0.4, 0.6, 0.3, 0.7, 0.2, 0.8, 0.1, 0.9].map((share): Spot => ({ share, turnedDeg: 0 })),
  /** Around its middle. */
  away: [0, 25, -25, 50, -50].map((turnedDeg): Spot => ({ share: 0.5, turnedDeg })),
};

/** The further ones of a shore are short: trying them all would only take time. */
const mostSides = 6;

interface OutsideSearch {
  /** The longest first. */
  sides: readonly PageLine[];
  /** 1 where the outline runs clockwise on the sheet, -1 where it runs the other way. */
  turn: 1 | -1;
  /** Half the width and half the height of the text. */
  halves: PagePoint;
  /** Between the side and the text, in the order in which they are tried. */
  gaps: readonly number[];
  spots: keyof typeof spotsBySearch;
}

/** The places around the longest sides, the nearest first. */
export function* listPlacesOutside(search: OutsideSearch): Generator<OutsidePlace> {
  const { halves } = search;
  for (const gap of search.gaps) {
    for (const side of search.sides.slice(0, mostSides)) {
      for (const spot of spotsBySearch[search.spots]) {
        const middle = placeOutside(side, spot, gap, search);
        yield { side, middle, box: boxAround(middle, halves.x, halves.y) };
      }
    }
  }
}

function placeOutside(
  { x1, y1, x2, y2 }: PageLine,
  { share, turnedDeg }: Spot,
  gap: number,
  { turn, halves }: OutsideSearch,
): PagePoint {
  const outwards = Math.atan2(-turn * (x2 - x1), turn * (y2 - y1));
  const angle = outwards + (turnedDeg * Math.PI) / 180;
  const [outX, outY] = [Math.cos(angle), Math.sin(angle)];
  const distance = gap + Math.abs(outX) * halves.x + Math.abs(outY) * halves.y;
  return { x: x1 + (x2 - x1) * share + outX * distance, y: y1 + (y2 - y1) * share + outY * distance };
}
