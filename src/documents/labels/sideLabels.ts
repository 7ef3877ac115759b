import { formatDecimal } from '../../core/format/format';
import { valueAround } from '../../core/geometry/ring';
import { distanceBetween, measureTextSlantDeg } from '../../core/geometry/segment';
import type { MemorialSegment } from '../../core/records';
import { computePointsCentroid, type PagePoint } from '../plans/planGeometry';
import {
  boxOfLine,
  computeSlantedTextBoxes,
  growBox,
  isCrossedByAny,
  isLineNear,
  type LabelBox,
  lineBetween,
  overlapsAnyBox,
  type PageLine,
  type PlanLabelInput,
  squaredDistanceToLine,
} from './labelBoxes';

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

/** The texts that have a place, by the index of their side. */
export type SideTexts = ReadonlyMap<number, SideText>;

interface PlacedSideTexts {
  texts: SideTexts;
  /** By these texts, and by what was there before. */
  taken: LabelBox[];
}

const distanceFontSizes = { full: 8.5, medium: 7.5, compact: 7 };
/** From a side to the middle of its text, in page units: the nearest place that is free is taken. */
const gapsOfSmallDistance = [15, 20, 25, 30, 35, 40];
const distanceGaps = {
  full: [17, 22, 27, 32, 37, 42],
  medium: gapsOfSmallDistance,
  compact: gapsOfSmallDistance,
};
/** Where nothing else is free a distance stands smaller and closer to its side. */
const crowdedDistance = { fontSize: 6, gaps: [8, 10, 13, 17, 22, 27, 32] };

/** The distances, outside the perimeter where they can be, or inside. */
export function placeDistances(
  sides: readonly PageSide[],
  ground: SideTextGround,
  preferred: 'outside' | 'inside',
): PlacedSideTexts {
  const hands: Hand[] = preferred === 'outside' ? [1, -1] : [-1, 1];
  return placeInTurn(sides, ground, (side, around) => {
    const distance = { text: `${side.dist} m`, hands };
    const usual = {
      ...distance,
      fontSize: distanceFontSizes[side.tier],
      gaps: preferred === 'outside' ? distanceGaps[side.tier] : crowdedDistance.gaps,
    };
    const crowded = { ...distance, ...crowdedDistance };
    const text = findSideText(side, usual, around) ?? findSideText(side, crowded, around);
    if (text || around.leaders.length === 0) return text;
    // A line to a name may run through a distance rather than that there is none.
    return findSideText(side, crowded, { ...around, leaders: [] });
  });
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
    const { hand } = distance;
    const azimuth = { text: side.az, fontSize: azimuthFontSize };
    return (
      findSideText(side, { ...azimuth, gaps: azimuthGaps[side.tier], hands: [hand] }, around) ??
      // On the other side of the line than the distance, an azimuth must stand close to the line, or it seems to
      // belong to another side.
      findSideText(side, { ...azimuth, gaps: closeAzimuthGaps, hands: [hand === 1 ? -1 : 1] }, around)
    );
  });
}

/** The texts of every side, hidden where its distance has no place. */
export function describeSideLabels(
  { pts, segments }: PlanLabelInput,
  distances: SideTexts,
  azimuths: SideTexts,
): SegmentLabelPlacement[] {
  return segments.slice(0, pts.length).map((segment, i) => {
    const written = writeSide(segment);
    const distance = distances.get(i);
    if (!distance) return { ...hiddenLabel, ...written };
    const azimuth = azimuths.get(i);
    const { side, place, fontSize } = distance;
    const azimuthPlace = azimuth?.place ?? side.middle;
    return {
      hidden: false,
      dmx: place.x,
      dmy: place.y,
      amx: azimuthPlace.x,
      amy: azimuthPlace.y,
      rot: side.rotationDeg,
      distFs: fontSize,
      showAz: azimuth !== undefined,
      ...written,
    };
  });
}

const hiddenLabel = { hidden: true, dmx: 0, dmy: 0, amx: 0, amy: 0, rot: 0, distFs: 0, showAz: false };

/** What the texts of sides keep off. */
export interface SideTextGround {
  outline: readonly PageLine[];
  /** The lines to the vertices' names. */
  leaders: readonly PageLine[];
  taken: readonly LabelBox[];
  /** Left edge of the side panel. */
  sideX: number;
}

/** Outward or inward from a side. */
export type Hand = 1 | -1;

interface TextRequest {
  text: string;
  fontSize: number;
  /** Distances from the side that are tried, in this order. */
  gaps: readonly number[];
  hands: readonly Hand[];
}

/** A text that has a place along its side. */
export interface SideText {
  side: PageSide;
  place: PagePoint;
  hand: Hand;
  fontSize: number;
  boxes: LabelBox[];
}

/** Places beside a side, as shares of its length from its middle. */
const sideShifts = [0, -0.1, 0.1, -0.2, 0.2, -0.3, 0.3, -0.4, 0.4];
/** Between the middle of a text and the side panel. */
const panelGap = 14;

/** As near to the line as there is room, anywhere along it, before it moves away. */
export function findSideText(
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
        if (place.x > ground.sideX - panelGap || !isNearestLine(line, place, outline)) continue;
        const boxes = computeSlantedTextBoxes(place, text, fontSize, rotationDeg);
        if (boxes.some((box) => overlapsAnyBox(box, taken) || isCrossedByAny(box, lines))) continue;
        return { side, place, hand, fontSize, boxes };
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

/** How much can be written along a side. */
export type SegmentLabelTier = 'skip' | 'compact' | 'medium' | 'full';

/** Of a side on the page; for the larger letters of the others it has to be long on the ground, too. */
const shortest = { compact: 18, medium: 46, full: 82 };
const shortestMediumM = 6;

export function classifySegmentLabel(pageLength: number, distanceM: number): SegmentLabelTier {
  if (pageLength < shortest.compact) return 'skip';
  if (pageLength < shortest.medium || distanceM < shortestMediumM) return 'compact';
  return pageLength < shortest.full ? 'medium' : 'full';
}

/** A side that is long enough on the page for a text. */
export interface PageSide {
  /** Of the side in the perimeter. */
  index: number;
  /** Its distance and azimuth, as written. */
  dist: string;
  az: string;
  tier: Exclude<SegmentLabelTier, 'skip'>;
  line: PageLine;
  length: number;
  middle: PagePoint;
  /** Unit vectors along the side and outward from it. */
  along: PagePoint;
  outward: PagePoint;
  /** Rotation at which its texts read from left to right. */
  rotationDeg: number;
}

/** The two texts along a side. */
export const writeSide = ({ distance, azimuthDMS }: MemorialSegment) => ({
  dist: formatDecimal(distance, 2),
  az: azimuthDMS,
});

/** The longest first. */
export function listPageSides({ pts, segments }: PlanLabelInput): PageSide[] {
  const centroid = computePointsCentroid(pts);
  const sides = segments.slice(0, pts.length).flatMap((segment, index): PageSide[] => {
    const [start, end] = [valueAround(pts, index), valueAround(pts, index + 1)];
    const length = distanceBetween(end, start);
    const tier = classifySegmentLabel(length, segment.distance);
    if (tier === 'skip') return [];
    const middle = { x: (start.x + end.x) / 2, y: (start.y + end.y) / 2 };
    const along = { x: (end.x - start.x) / length, y: (end.y - start.y) / length };
    const facesCentroid = -along.y * (centroid.x - middle.x) + along.x * (centroid.y - middle.y) >= 0;
    return [
      {
        index,
        ...writeSide(segment),
        tier,
        line: lineBetween(start, end),
        length,
        middle,
        along,
        outward: facesCentroid ? { x: along.y, y: -along.x } : { x: -along.y, y: along.x },
        rotationDeg: measureTextSlantDeg(start, end),
      },
    ];
  });
  return sides.sort((a, b) => b.length - a.length);
}
