import { formatDistance } from '../../core/format/format';
import { formatDmsCompact } from '../../core/format/formatAngle';
import { sidesOf, valueAround } from '../../core/geometry/ring';
import { computeSideAzimuth, computeSideDistance } from '../../core/geometry/ringGeometry';
import { measureTextSlantDeg } from '../../core/geometry/segment';
import type { PlaneVertex } from '../../core/records';
import { type BoardArea, containsPixel, overlaps } from '../../surface/board';
import { type Pixel, pixelDistance } from '../../surface/view';

/** What is written along a side, and where its middle stands. */
export interface SideLabel extends Pixel {
  index: number;
  /** The direction of the text, which is never upside down. */
  angleDeg: number;
  length: string;
  azimuth: string;
}

interface LabelledRing {
  /** On the screen. */
  corners: readonly Pixel[];
  /** The same corners in metres, as a memorial measures them. */
  positions: readonly PlaneVertex[];
}

/** The labels of the sides whose middle is in view, as far as there is room for them. */
export function listSideLabels(
  { corners, positions }: LabelledRing,
  seen: BoardArea,
  obstacles: Obstacles,
): SideLabel[] {
  const sides = listDrawnSides(corners).filter((side) => containsPixel(seen, middleOf(side)));
  const places = placeSideLabels(sides, obstacles);
  return sides.flatMap((side) => {
    const { index } = side;
    const place = places.get(index);
    if (!place) return [];
    const [from, to] = [valueAround(positions, index), valueAround(positions, index + 1)];
    return {
      ...place,
      index,
      angleDeg: measureTextSlantDeg(side.from, side.to),
      length: formatDistance(computeSideDistance(from, to)),
      azimuth: formatEdgeAzimuth(computeSideAzimuth(from, to)),
    };
  });
}

/** 045°30'00", always as long. */
export const formatEdgeAzimuth = (azimuthDeg: number) =>
  formatDmsCompact(azimuthDeg).padStart(`000°00'00"`.length, '0');

/** The side back to the first corner is drawn from three corners on. */
function listDrawnSides(corners: readonly Pixel[]): PlacedSide[] {
  const sides = sidesOf(corners).map(([from, to], index) => ({ index, from, to }));
  return corners.length >= 3 ? sides : sides.slice(0, -1);
}

/**
 * The points that stand for a label when its overlaps are tested: their distances from the label's middle along the
 * side and across it, where the length is written above the line and the azimuth below it.
 */
const alongPx = [-28, -9, 9, 28];
export const acrossPx = { length: -11, azimuth: 11 };
const rowsPx = Object.values(acrossPx);
const longestReachPx = Math.max(...alongPx);
/** How far a label may move along its side to get out of the way; the longer shifts only on a long side. */
const shiftsPx = [0, 8, -8, 16, -16, 36, -36, 56, -56];
const shortShiftPx = 16;

const labelGapPx = 15;
const pinGapPx = 14;
/** Half the size of a letter. */
const letterPx = 6;
/** How near to the middle of a name a label may come from above or below. */
const nameGapPx = 14;

/** The half of a side that a label in its middle needs. */
const leastHalfPx = longestReachPx + pinGapPx / 2;

export interface PlacedSide {
  index: number;
  from: Pixel;
  to: Pixel;
}

/** What a label mustn't cover. */
export interface Obstacles {
  pins: readonly Pick<Pin, 'x' | 'y' | 'nameWidthPx'>[];
  /** Other labels, which are drawn over these. */
  boxes: readonly BoardArea[];
}

export const middleOf = ({ from, to }: PlacedSide): Pixel => ({
  x: (from.x + to.x) / 2,
  y: (from.y + to.y) / 2,
});

/**
 * The places of the sides' labels, by the index of the side. A label that would cover a pin, a name or another label is
 * left out; long sides come first.
 */
export function placeSideLabels(sides: readonly PlacedSide[], obstacles: Obstacles): Map<number, Pixel> {
  const taken: Pixel[] = [];
  const isFree = (point: Pixel) =>
    taken.every((other) => pixelDistance(point, other) >= labelGapPx) &&
    !obstacles.pins.some((pin) => coversPin(point, pin)) &&
    !obstacles.boxes.some((box) => overlaps(letterAt(point), box));
  const placed = new Map<number, Pixel>();
  const longestFirst = sides
    .map((side) => ({ ...side, length: pixelDistance(side.from, side.to) }))
    .filter(({ length }) => length / 2 > leastHalfPx)
    .sort((a, b) => b.length - a.length);
  for (const side of longestFirst) {
    const middle = listPlaces(side).find((place) => listPoints(side, place).every(isFree));
    if (!middle) continue;
    taken.push(...listPoints(side, middle));
    placed.set(side.index, middle);
  }
  return placed;
}

type MeasuredSide = PlacedSide & { length: number };

/** Where the middle of a side's label may be, the best place first. */
function listPlaces(side: MeasuredSide): Pixel[] {
  const middle = middleOf(side);
  return shiftsPx
    .filter((shift) => Math.abs(shift) <= shortShiftPx || side.length / 2 >= leastHalfPx + Math.abs(shift))
    .map((shift) => pointAt(side, middle, shift));
}

/** A point as far along a side, from `start`, and across it. */
function pointAt({ from, to, length }: MeasuredSide, start: Pixel, along: number, across = 0): Pixel {
  const [ux, uy] = [(to.x - from.x) / length, (to.y - from.y) / length];
  return { x: start.x + ux * along - uy * across, y: start.y + uy * along + ux * across };
}

const listPoints = (side: MeasuredSide, middle: Pixel): Pixel[] =>
  alongPx.flatMap((along) => rowsPx.map((across) => pointAt(side, middle, along, across)));

/** Whether a letter here would lie on a pin, or on the plate with its name. */
function coversPin({ x, y }: Pixel, pin: Obstacles['pins'][number]): boolean {
  const isOnName =
    Math.abs(x - pin.x) < pin.nameWidthPx / 2 - 1 && Math.abs(y - (pin.y - nameAbovePx)) < nameGapPx;
  return isOnName || pixelDistance({ x, y }, pin) < pinGapPx;
}

const letterAt = ({ x, y }: Pixel): BoardArea => ({
  left: x - letterPx,
  right: x + letterPx,
  top: y - letterPx,
  bottom: y + letterPx,
});

/** A vertex of the drawn area as the map shows it. */
export interface Pin extends Pixel {
  index: number;
  /** Empty where there is no room for it. */
  name: string;
  /** The width of the plate with the name; 0 without one. */
  nameWidthPx: number;
}

/** How far the middle of the plate is above the pin. */
export const nameAbovePx = 21;

/** A name that is nearer than this to another would cover it, and is left out. */
const leastNameGapPx = 34;
/** Along a river pins would cover the line: one that is nearer than this to the pin before it is left out. */
const leastPinGapPx = 12;

interface PinOptions {
  /** The vertex that is always shown and named. */
  selected?: number;
  isSeen: (corner: Pixel) => boolean;
  nameOf: (index: number) => string;
}

export function listPins(corners: readonly Pixel[], { selected, isSeen, nameOf }: PinOptions): Pin[] {
  const pins: Pin[] = [];
  const named: Pixel[] = [];
  for (const [index, corner] of corners.entries()) {
    const hasRoom = (others: readonly Pixel[], gapPx: number) =>
      index === selected || others.every((other) => pixelDistance(other, corner) >= gapPx);
    if (!isSeen(corner) || !hasRoom(pins.slice(-1), leastPinGapPx)) continue;
    const isNamed = hasRoom(named, leastNameGapPx);
    if (isNamed) named.push(corner);
    const name = isNamed ? nameOf(index) : '';
    pins.push({ ...corner, index, name, nameWidthPx: measureName(name) });
  }
  return pins;
}

const leastPlatePx = 28;
const nameLetterPx = 7.6;
const platePaddingPx = 12;

const measureName = (name: string) =>
  name ? Math.max(leastPlatePx, name.length * nameLetterPx + platePaddingPx) : 0;
