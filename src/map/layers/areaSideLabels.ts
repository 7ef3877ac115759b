import type { BoardArea, Pixel } from '../../surface/view';

export interface PlacedPin extends Pixel {
  /** Of the name above it; 0 without one. */
  nameWidthPx: number;
}

/** Places that a label covers: along its side from the middle, with the length above the line, the azimuth below it. */
const alongPx = [-28, -9, 9, 28];
const acrossPx = [-11, 11];
const longestReachPx = 28;
/** Out of the way of a name it moves along its side, on a long one further. */
const shiftsPx = [0, 8, -8, 16, -16, 36, -36, 56, -56];
const shortShiftPx = 16;

const labelGapPx = 15;
const pinGapPx = 14;
/** Half a letter. */
const letterPx = 6;
/** A name's middle over its pin, and how near a letter's middle may come to it from above or below. */
const nameAbovePx = 21;
const nameGapPx = 14;

const distanceOf = (a: Pixel, b: Pixel) => Math.hypot(a.x - b.x, a.y - b.y);

function isOnPin(place: Pixel, { x, y, nameWidthPx }: PlacedPin): boolean {
  if (distanceOf(place, { x, y }) < pinGapPx) return true;
  return Math.abs(place.x - x) < nameWidthPx / 2 - 1 && Math.abs(place.y - (y - nameAbovePx)) < nameGapPx;
}

const isInBox = ({ x, y }: Pixel, { left, right, top, bottom }: BoardArea) =>
  x > left - letterPx && x < right + letterPx && y > top - letterPx && y < bottom + letterPx;

/**
 * Where the labels of sides stand that find room beside pins, names and other labels; a long side comes before a short
 * one.
 */
export function placeSideLabels(
  sides: readonly { index: number; from: Pixel; to: Pixel }[],
  pins: readonly PlacedPin[],
  /** Other labels, which are drawn over these. */
  boxes: readonly BoardArea[] = [],
): Map<number, Pixel> {
  const taken: Pixel[] = [];
  const placed = new Map<number, Pixel>();
  const longestFirst = sides
    .map((side) => ({ ...side, length: distanceOf(side.from, side.to) }))
    .filter(({ length }) => length / 2 > longestReachPx + pinGapPx / 2)
    .sort((a, b) => b.length - a.length);
  for (const { index, from, to, length } of longestFirst) {
    const [ux, uy] = [(to.x - from.x) / length, (to.y - from.y) / length];
    for (const shift of shiftsPx) {
      const isNear = Math.abs(shift) <= shortShiftPx;
      if (!isNear && length / 2 < longestReachPx + pinGapPx / 2 + Math.abs(shift)) break;
      const middle = { x: (from.x + to.x) / 2 + ux * shift, y: (from.y + to.y) / 2 + uy * shift };
      const covered = alongPx.flatMap((along) =>
        acrossPx.map((across) => ({
          x: middle.x + ux * along - uy * across,
          y: middle.y + uy * along + ux * across,
        })),
      );
      const isFree = covered.every(
        (place) =>
          taken.every((other) => distanceOf(place, other) >= labelGapPx) &&
          !pins.some((pin) => isOnPin(place, pin)) &&
          !boxes.some((box) => isInBox(place, box)),
      );
      if (!isFree) continue;
      taken.push(...covered);
      placed.set(index, middle);
      break;
    }
  }
  return placed;
}
