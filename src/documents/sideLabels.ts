import { formatDecimal } from '../core/format';
import { valueAround } from '../core/geometry/ring';
import { squaredDistanceToSegment } from '../core/geometry/segment';
import {
  computeSlantedTextBoxes,
  isCrossedByAny,
  isLineNear,
  type LabelBox,
  listSides,
  overlapsAnyBox,
  type PageLine,
} from './labelBoxes';
import type { PlanLabelInput } from './labelLayout';
import type { PagePoint } from './planGeometry';

export interface SegmentLabelPlacement {
  hidden: boolean;
  dmx: number;
  dmy: number;
  amx: number;
  amy: number;
  rot: number;
  distFs: number;
  showAz: boolean;
  dist: string;
  az: string;
}

/** Where side texts are placed: they keep off the leaders of vertices already named, as long as there is room. */
interface SideTextGround extends PlanLabelInput {
  leaders?: readonly PageLine[];
}

export type SegmentLabelTier = 'skip' | 'compact' | 'medium' | 'full';

export function classifySegmentLabel(pageLength: number, distanceM: number): SegmentLabelTier {
  if (pageLength < 18) return 'skip';
  if (pageLength < 46 || distanceM < 6) return 'compact';
  return pageLength < 82 ? 'medium' : 'full';
}

const distanceFontSizes = { full: 8.5, medium: 7.5, compact: 7 };
const distanceOffsets = { full: [17, 22, 27, 32, 37, 42], medium: [15, 20, 25, 30, 35, 40] };
/** Where nothing else is free a distance stands smaller and closer to its side. */
const crowdedDistanceFontSize = 6;
const crowdedDistanceOffsets = [8, 10, 13, 17, 22, 27, 32];
const azimuthOffsets = { full: [32, 37, 42, 47, 52], medium: [26, 31, 36, 41, 46] };
const closeAzimuthOffsets = [8, 10, 13, 17, 20];
const azimuthFontSize = 6.5;
/** Places beside a side, as shares of its length from its middle. */
const sideShifts = [0, -0.1, 0.1, -0.2, 0.2, -0.3, 0.3, -0.4, 0.4];

/** A side with room for a text. */
interface PageSide {
  /** Its texts, hidden until they have a place. */
  label: SegmentLabelPlacement;
  tier: Exclude<SegmentLabelTier, 'skip'>;
  length: number;
  start: PagePoint;
  end: PagePoint;
  middle: PagePoint;
  /** Unit vectors along the side and outward from it. */
  along: PagePoint;
  outward: PagePoint;
  /** Rotation at which its texts read from left to right. */
  rot: number;
}

/** The texts of all sides, and the sides long enough for one, the longest first. */
export function describeSides({ pts, segments, centX, centY }: PlanLabelInput): {
  labels: SegmentLabelPlacement[];
  sides: PageSide[];
} {
  const sides: PageSide[] = [];
  const labels = segments.slice(0, pts.length).map(({ distance, azimuthDMS }, i): SegmentLabelPlacement => {
    const label = {
      hidden: true,
      dmx: 0,
      dmy: 0,
      amx: 0,
      amy: 0,
      rot: 0,
      distFs: 0,
      showAz: false,
      dist: formatDecimal(distance, 2),
      az: azimuthDMS,
    };
    const [start, end] = [valueAround(pts, i), valueAround(pts, i + 1)];
    const length = Math.hypot(end.x - start.x, end.y - start.y);
    const tier = classifySegmentLabel(length, distance);
    if (tier === 'skip') return label;
    const middle = { x: (start.x + end.x) / 2, y: (start.y + end.y) / 2 };
    const along = { x: (end.x - start.x) / length, y: (end.y - start.y) / length };
    const facesCentroid = -along.y * (centX - middle.x) + along.x * (centY - middle.y) >= 0;
    const outward = facesCentroid ? { x: along.y, y: -along.x } : { x: -along.y, y: along.x };
    const angle = (Math.atan2(along.y, along.x) * 180) / Math.PI;
    const rot = Math.abs(angle) > 90 ? angle + 180 : angle;
    sides.push({ label, tier, length, start, end, middle, along, outward, rot });
    return label;
  });
  return { labels, sides: sides.sort((a, b) => b.length - a.length) };
}

/** Gives each side's distance a place where there is one, and adds it to `obstacles`. */
export function placeDistances(
  sides: readonly PageSide[],
  insideFirst: boolean,
  input: SideTextGround,
  obstacles: LabelBox[],
): void {
  for (const side of sides) {
    const { label, tier, middle, rot } = side;
    const text = `${label.dist} m`;
    const offsets = insideFirst
      ? crowdedDistanceOffsets
      : distanceOffsets[tier === 'full' ? 'full' : 'medium'];
    let distFs = distanceFontSizes[tier];
    const signs: Sign[] = insideFirst ? [-1, 1] : [1, -1];
    let place = takeSideTextPlace(side, text, distFs, offsets, signs, input, obstacles);
    if (!place) {
      distFs = crowdedDistanceFontSize;
      const find = (ground: SideTextGround) =>
        takeSideTextPlace(side, text, distFs, crowdedDistanceOffsets, signs, ground, obstacles);
      place = find(input) ?? (input.leaders && find({ ...input, leaders: undefined }));
    }
    if (!place) continue;
    Object.assign(label, { hidden: false, dmx: place.x, dmy: place.y, rot, distFs });
    Object.assign(label, { amx: middle.x, amy: middle.y });
  }
}

/** The same for the azimuths, beside the distances that have a place. */
export function placeAzimuths(
  sides: readonly PageSide[],
  input: SideTextGround,
  obstacles: LabelBox[],
): void {
  for (const side of sides) {
    const { label, middle, outward } = side;
    if (label.hidden || side.tier === 'compact') continue;
    const distanceAt = (label.dmx - middle.x) * outward.x + (label.dmy - middle.y) * outward.y;
    const sameSide: Sign = distanceAt > 0 ? 1 : -1;
    const find = (offsets: readonly number[], sign: Sign) =>
      takeSideTextPlace(side, label.az, azimuthFontSize, offsets, [sign], input, obstacles);
    // On the other side of the line than the distance, an azimuth must stand close to the line, or it seems to belong
    // to another side.
    const place =
      find(azimuthOffsets[side.tier], sameSide) ?? find(closeAzimuthOffsets, sameSide === 1 ? -1 : 1);
    if (place) Object.assign(label, { showAz: true, amx: place.x, amy: place.y });
  }
}

/** Outward or inward from a side. */
type Sign = 1 | -1;

/** As near to the line as there is room, anywhere along it, before it moves away. The place found is then taken. */
function takeSideTextPlace(
  { length, start, end, middle, along, outward, rot }: PageSide,
  text: string,
  fontSize: number,
  offsets: readonly number[],
  signs: readonly Sign[],
  { pts, sideX, leaders = [] }: SideTextGround,
  obstacles: LabelBox[],
): PagePoint | undefined {
  const reach = 2 * Math.max(...offsets) + text.length * fontSize;
  const area = {
    x0: Math.min(start.x, end.x) - reach,
    y0: Math.min(start.y, end.y) - reach,
    x1: Math.max(start.x, end.x) + reach,
    y1: Math.max(start.y, end.y) + reach,
  };
  const sides = listSides(pts).filter((side) => isLineNear(side, area));
  const lines = [...sides, ...leaders.filter((leader) => isLineNear(leader, area))];
  const near = obstacles.filter((box) => overlapsAnyBox(box, [area]));
  for (const offset of offsets) {
    for (const sign of signs) {
      for (const shift of sideShifts) {
        const place = {
          x: middle.x + outward.x * offset * sign + along.x * shift * length,
          y: middle.y + outward.y * offset * sign + along.y * shift * length,
        };
        if (place.x > sideX - 14 || !isNearestSide(place, start, end, sides)) continue;
        const boxes = computeSlantedTextBoxes(place, text, fontSize, rot);
        if (boxes.some((box) => overlapsAnyBox(box, near) || isCrossedByAny(box, lines))) continue;
        obstacles.push(...boxes);
        return place;
      }
    }
  }
  return undefined;
}

/** Whether a reader would take a text at this place for the side between these ends and for no other. */
function isNearestSide(
  { x, y }: PagePoint,
  start: PagePoint,
  end: PagePoint,
  sides: readonly PageLine[],
): boolean {
  const own = squaredDistanceToSegment(x, y, start, end);
  return sides.every(
    ({ x1, y1, x2, y2 }) => squaredDistanceToSegment(x, y, { x: x1, y: y1 }, { x: x2, y: y2 }) >= own - 1e-6,
  );
}
