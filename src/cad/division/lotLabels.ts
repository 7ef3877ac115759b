import { isPointInRing, meanPoint, sidesOf } from '../../core/geometry/ring';
import { type BoardArea, placeOnBoard } from '../../surface/board';
import type { Stage } from '../../surface/surface';
import type { Pixel } from '../../surface/view';
import { type DrawnLot, listDrawnLots } from './drawnLots';
import type { Division } from './useDivision';

export const labelHeight = 40;
const letterPx = { title: 7.6, detail: 6.5 };
const besideTextPx = 14;

export const widthOfLabel = ({ title, detail }: Pick<DrawnLot, 'title' | 'detail'>) =>
  Math.round(Math.max(letterPx.title * title.length, letterPx.detail * detail.length) + besideTextPx);

export interface LotLabel {
  lot: DrawnLot;
  index: number;
  at: Pixel;
}

/** Labels in the middles of the lots, or short ones near there where not all have room. */
export function chooseLabels(lots: readonly DrawnLot[], stage: Stage): LotLabel[] {
  const full = chooseFreeLabels(lots, stage, labelShifts.slice(0, 1));
  if (full.length === lots.length) return full;
  const short = lots.map((lot) => ({ ...lot, detail: lot.shortDetail }));
  return chooseFreeLabels(short, stage, labelShifts);
}

type Shift = readonly [across: number, down: number];

/** From the middle of a lot, in widths and heights of its label: narrow strips have room above each other. */
const labelShifts: readonly Shift[] = [
  [0, 0],
  [0, -1],
  [0, 1],
  [-1, 0],
  [1, 0],
  [0, -2],
  [0, 2],
];

/** The names of lots in view that leave each other free; the selected lot's always. */
function chooseFreeLabels(
  lots: readonly DrawnLot[],
  { area, board }: Stage,
  shifts: readonly Shift[],
): LotLabel[] {
  const shown: LotLabel[] = [];
  const isInArea = ({ x, y }: Pixel) => x > area.left && x < area.right && y > area.top && y < area.bottom;
  const isFree = ({ x, y }: Pixel, width: number) =>
    shown.every(
      ({ at, lot }) =>
        2 * Math.abs(x - at.x) >= width + widthOfLabel(lot) || Math.abs(y - at.y) >= labelHeight,
    );
  const ordered = [...lots.entries()].sort(([, a], [, b]) => Number(b.isSelected) - Number(a.isSelected));
  for (const [index, lot] of ordered) {
    if (lot.ring.length < 3) continue;
    const points = lot.ring.map((position) => placeOnBoard(board, position));
    const middle = findMiddle(points);
    const width = widthOfLabel(lot);
    const at = shifts
      .map(([across, down]) => ({ x: middle.x + across * width, y: middle.y + down * labelHeight }))
      .find(
        (place, i) => isInArea(place) && isFree(place, width) && (i === 0 || isPointInRing(place, points)),
      );
    if (at) shown.push({ lot, index, at });
  }
  return shown;
}

/** The middle of a lot. Where that lies in a bay or on another lot, it is the widest stretch beside it. */
function findMiddle(ring: readonly Pixel[]): Pixel {
  const middle = meanPoint(ring);
  if (isPointInRing(middle, ring)) return middle;
  const { y } = middle;
  const borders = sidesOf(ring)
    .filter(([from, to]) => from.y > y !== to.y > y)
    .map(([from, to]) => from.x + ((y - from.y) / (to.y - from.y)) * (to.x - from.x))
    .sort((a, b) => a - b);
  let widest = 0;
  let x = middle.x;
  for (let i = 0; i + 1 < borders.length; i += 2) {
    const [left, right] = [borders[i]!, borders[i + 1]!];
    if (right - left > widest) [widest, x] = [right - left, (left + right) / 2];
  }
  return { x, y };
}

/** Where the labels of the lots stand, so that others can be placed beside them. */
export function findLotLabels(division: Division, stage: Stage): BoardArea[] {
  return chooseLabels(listDrawnLots(division), stage).map(({ lot, at }) => ({
    left: at.x - widthOfLabel(lot) / 2,
    right: at.x + widthOfLabel(lot) / 2,
    top: at.y - labelHeight / 2,
    bottom: at.y + labelHeight / 2,
  }));
}
