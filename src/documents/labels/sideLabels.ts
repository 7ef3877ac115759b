import { findSideText, type Hand, type SideText, type SideTextGround } from './findSideText';
import type { LabelBox } from './labelBoxes';
import { type PageSide, writeSide } from './pageSides';
import type { PlanLabelInput } from './planLabelInput';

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
