import type { BoardArea, Pixel } from '../../surface/view';

export interface PlacedPin extends Pixel {
  /** The width of the name above the pin; 0 without a name. */
  nameWidthPx: number;
}

/**
 * The points that stand for a label when its overlaps are tested: their distances from the label's middle along the
 * side and across it, where the length is written above the line and the azimuth below it.
 */
const alongPx = [-28, -9, 9, 28];
const acrossPx = [-11, 11];
const longestReachPx = 28;
/** How far a label may move along its side to get out of the way; the longer shifts only on a long side. */
const shiftsPx = [0, 8, -8, 16, -16, 36, -36, 56, -56];
const shortShiftPx = 16;

const labelGapPx = 15;
const pinGapPx = 14;
/** Half the size of a letter. */
const letterPx = 6;
/** How far the middle of a name is above its pin, and how near to it a label may come from above or below. */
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
 * The places of the sides' labels, by the index of the side. A label that would cover a pin, a name or another label is
 * left out; long sides come first.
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
