import { findInteriorPoint } from '../../../core/geometry/interiorPoint';
import { isPointInRing } from '../../../core/geometry/ring';
import { type BoardArea, placeOnBoard } from '../../../surface/board';
import type { Stage } from '../../../surface/surface';
import type { Pixel } from '../../../surface/view';
import type { Division } from '../useDivision';
import { type DrawnLot, listDrawnLots } from './drawnLots';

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

/** Whole labels in the middles of the lots, unless short ones near there name more of them. */
export function chooseLabels(lots: readonly DrawnLot[], stage: Stage): LotLabel[] {
  const whole = placeLabels(lots, stage, [inTheMiddle]);
  if (whole.length === lots.length) return whole;
  const shortened = lots.map((lot) => ({ ...lot, detail: lot.shortDetail }));
  const short = placeLabels(shortened, stage, [inTheMiddle, ...besideTheMiddle]);
  return short.length > whole.length ? short : whole;
}

/** From the middle of a lot, in widths and heights of its label. */
type Shift = readonly [across: number, down: number];

const inTheMiddle: Shift = [0, 0];
/** Narrow strips have room above each other. */
const besideTheMiddle: readonly Shift[] = [
  [0, -1],
  [0, 1],
  [-1, 0],
  [1, 0],
  [0, -2],
  [0, 2],
];

/** The labels in view that leave each other free; the selected lot's always. */
function placeLabels(
  lots: readonly DrawnLot[],
  { area, board }: Stage,
  shifts: readonly Shift[],
): LotLabel[] {
  const placed: LotLabel[] = [];
  const isInArea = ({ x, y }: Pixel) => x > area.left && x < area.right && y > area.top && y < area.bottom;
  const isFree = ({ x, y }: Pixel, width: number) =>
    placed.every(
      ({ at, lot }) =>
        2 * Math.abs(x - at.x) >= width + widthOfLabel(lot) || Math.abs(y - at.y) >= labelHeight,
    );
  const ordered = [...lots.entries()].sort(([, a], [, b]) => Number(b.isSelected) - Number(a.isSelected));
  for (const [index, lot] of ordered) {
    if (lot.ring.length < 3) continue;
    const ring = lot.ring.map((position) => placeOnBoard(board, position));
    const middle = findInteriorPoint(ring);
    const width = widthOfLabel(lot);
    const at = shifts
      .map(([across, down]) => ({ x: middle.x + across * width, y: middle.y + down * labelHeight }))
      .find((place, i) => isInArea(place) && isFree(place, width) && (i === 0 || isPointInRing(place, ring)));
    if (at) placed.push({ lot, index, at });
  }
  return placed;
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

/** Shares of the cut's length, the best first. */
const handlePlaces = [0.5, 0.2, 0.8, 0.35, 0.65, 0.05, 0.95];
const handleSpacePx = 30;
export const knobRadiusPx = 14;

/**
 * Places the handle of each cut clear of the other handles and of the labels, in the cut's middle if possible. Among
 * many cuts some have none.
 */
export function placeHandles(
  cuts: readonly (readonly [from: Pixel, to: Pixel])[],
  labels: readonly LotLabel[],
): (Pixel | undefined)[] {
  const taken: Pixel[] = [];
  const isBesideLabels = ({ x, y }: Pixel) =>
    labels.every(
      ({ lot, at }) =>
        Math.abs(x - at.x) > widthOfLabel(lot) / 2 + knobRadiusPx ||
        Math.abs(y - at.y) > labelHeight / 2 + knobRadiusPx,
    );
  return cuts.map(([from, to]) => {
    const places = handlePlaces
      .map((share) => ({ x: from.x + share * (to.x - from.x), y: from.y + share * (to.y - from.y) }))
      .filter(({ x, y }) => taken.every((other) => Math.hypot(x - other.x, y - other.y) >= handleSpacePx));
    const free = places.find(isBesideLabels) ?? places[0];
    if (free) taken.push(free);
    return free;
  });
}
