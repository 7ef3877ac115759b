import {
  boxOfLine,
  growBox,
  isCrossedByAny,
  isLineNear,
  type LabelBox,
  overlapsAnyBox,
  type PageLine,
  squaredDistanceToLine,
} from './labelBoxes';
import { type PageSide, writeSide } from './pageSides';
import type { PagePoint } from './planGeometry';
import type { PlanLabelInput } from './planLabelInput';
import { computeSlantedTextBoxes } from './textBoxes';

/** The distance and the azimuth of a side, as they are written along it. */
export interface SegmentLabelPlacement {
  hidden: boolean;
  /** The middle of the distance. */
  dmx: number;
  dmy: number;
  /** The middle of the azimuth. */
  amx: number;
  amy: number;
  rot: number;
  distFs: number;
  showAz: boolean;
  dist: string;
  az: string;
}

/** What the texts of sides keep off. */
export interface SideTextGround {
  outline: readonly PageLine[];
  /** The lines to the vertices' names. */
  leaders: readonly PageLine[];
  taken: readonly LabelBox[];
  /** Left edge of the side panel. */
  sideX: number;
}

interface SideText {
  side: PageSide;
  place: PagePoint;
  fontSize: number;
  boxes: LabelBox[];
}

/** The texts that have a place, by the index of their side. */
export type SideTexts = ReadonlyMap<number, SideText>;

interface PlacedSideTexts {
  texts: SideTexts;
  /** By these texts, and by what was there before. */
  taken: LabelBox[];
}

function placeInTurn(
  sides: readonly PageSide[],
  ground: SideTextGround,
  findText: (side: PageSide, ground: SideTextGround) => SideText | undefined,
): PlacedSideTexts {
  const texts = new Map<number, SideText>();
  const taken = [...ground.taken];
  for (const side of sides) {
    const text = findText(side, { ...ground, taken });
    if (!text) continue;
    texts.set(side.index, text);
    taken.push(...text.boxes);
  }
  return { texts, taken };
}

/** Outward or inward from a side. */
type Hand = 1 | -1;

const distanceFontSizes = { full: 8.5, medium: 7.5, compact: 7 };
const distanceGaps = {
  full: [17, 22, 27, 32, 37, 42],
  medium: [15, 20, 25, 30, 35, 40],
  compact: [15, 20, 25, 30, 35, 40],
};
/** Where nothing else is free a distance stands smaller and closer to its side. */
const crowdedDistanceFontSize = 6;
const crowdedDistanceGaps = [8, 10, 13, 17, 22, 27, 32];

/** The distances, outside the perimeter where they can be, or inside. */
export function placeDistances(
  sides: readonly PageSide[],
  ground: SideTextGround,
  preferred: 'outside' | 'inside',
): PlacedSideTexts {
  const hands: Hand[] = preferred === 'outside' ? [1, -1] : [-1, 1];
  return placeInTurn(sides, ground, (side, around) => {
    const text = `${side.dist} m`;
    const usual = {
      text,
      fontSize: distanceFontSizes[side.tier],
      gaps: preferred === 'outside' ? distanceGaps[side.tier] : crowdedDistanceGaps,
      hands,
    };
    const crowded = { text, fontSize: crowdedDistanceFontSize, gaps: crowdedDistanceGaps, hands };
    return (
      findSideText(side, usual, around) ??
      findSideText(side, crowded, around) ??
      // A line to a name may run through a distance rather than that there is none.
      findSideText(side, crowded, { ...around, leaders: [] })
    );
  });
}

const azimuthFontSize = 6.5;
const azimuthGaps = { full: [32, 37, 42, 47, 52], medium: [26, 31, 36, 41, 46] };
const closeAzimuthGaps = [8, 10, 13, 17, 20];

/** The azimuths of the longer sides, beside the distances that have a place. */
export function placeAzimuths(
  sides: readonly PageSide[],
  distances: SideTexts,
  ground: SideTextGround,
): PlacedSideTexts {
  return placeInTurn(sides, ground, (side, around) => {
    const distance = distances.get(side.index);
    if (!distance || side.tier === 'compact') return undefined;
    const hand = findHand(side, distance.place);
    const azimuth = { text: side.az, fontSize: azimuthFontSize };
    return (
      findSideText(side, { ...azimuth, gaps: azimuthGaps[side.tier], hands: [hand] }, around) ??
      // On the other side of the line than the distance, an azimuth must stand close to the line, or it seems to
      // belong to another side.
      findSideText(side, { ...azimuth, gaps: closeAzimuthGaps, hands: [hand === 1 ? -1 : 1] }, around)
    );
  });
}

function findHand({ middle, outward }: PageSide, { x, y }: PagePoint): Hand {
  return (x - middle.x) * outward.x + (y - middle.y) * outward.y > 0 ? 1 : -1;
}

/** Places beside a side, as shares of its length from its middle. */
const sideShifts = [0, -0.1, 0.1, -0.2, 0.2, -0.3, 0.3, -0.4, 0.4];

interface TextRequest {
  text: string;
  fontSize: number;
  /** Distances from the side that are tried, in this order. */
  gaps: readonly number[];
  hands: readonly Hand[];
}

/** As near to the line as there is room, anywhere along it, before it moves away. */
function findSideText(
  side: PageSide,
  { text, fontSize, gaps, hands }: TextRequest,
  ground: SideTextGround,
): SideText | undefined {
  const { line, length, middle, along, outward, rotationDeg } = side;
  const area = growBox(boxOfLine(line), 2 * Math.max(...gaps) + text.length * fontSize);
  const outline = ground.outline.filter((other) => isLineNear(other, area));
  const lines = [...outline, ...ground.leaders.filter((leader) => isLineNear(leader, area))];
  const taken = ground.taken.filter((box) => overlapsAnyBox(box, [area]));
  for (const gap of gaps) {
    for (const hand of hands) {
      for (const shift of sideShifts) {
        const place = {
          x: middle.x + outward.x * gap * hand + along.x * shift * length,
          y: middle.y + outward.y * gap * hand + along.y * shift * length,
        };
        if (place.x > ground.sideX - 14 || !isNearestLine(line, place, outline)) continue;
        const boxes = computeSlantedTextBoxes(place, text, fontSize, rotationDeg);
        if (boxes.some((box) => overlapsAnyBox(box, taken) || isCrossedByAny(box, lines))) continue;
        return { side, place, fontSize, boxes };
      }
    }
  }
  return undefined;
}

/** Whether a reader would take a text at this place for this line's and no other's. */
function isNearestLine(line: PageLine, place: PagePoint, others: readonly PageLine[]): boolean {
  const own = squaredDistanceToLine(place, line);
  return others.every((other) => squaredDistanceToLine(place, other) >= own - 1e-6);
}

/** The texts of every side, hidden where its distance has no place. */
export function describeSideLabels(
  { pts, segments }: PlanLabelInput,
  distances: SideTexts,
  azimuths: SideTexts,
): SegmentLabelPlacement[] {
  return segments.slice(0, pts.length).map((segment, i) => {
    const written = writeSide(segment);
    const distanceText = distances.get(i);
    if (!distanceText) return { ...hiddenLabel, ...written };
    const azimuthText = azimuths.get(i);
    const { side, place, fontSize } = distanceText;
    const azimuthPlace = azimuthText?.place ?? side.middle;
    return {
      hidden: false,
      dmx: place.x,
      dmy: place.y,
      amx: azimuthPlace.x,
      amy: azimuthPlace.y,
      rot: side.rotationDeg,
      distFs: fontSize,
      showAz: azimuthText !== undefined,
      ...written,
    };
  });
}

const hiddenLabel = { hidden: true, dmx: 0, dmy: 0, amx: 0, amy: 0, rot: 0, distFs: 0, showAz: false };
