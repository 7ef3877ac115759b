import { formatHectares } from '../../core/format';
import { isPointInRing } from '../../core/geometry/ring';
import type { LatLon } from '../../core/records';
import type { Stage } from '../../surface/surface';
import { type BoardArea, type Pixel, placeOnBoard } from '../../surface/view';
import type { LotFillStyle } from './divisionStore';
import { formatSecondArea, formatUnitArea } from './divisionUnits';
import { lotName, remainderColor } from './lots';
import type { Division } from './useDivision';

/** A lot as it is drawn, of the open panel or of the applied division. */
export interface DrawnLot {
  color: string;
  fill: 'none' | 'faint' | LotFillStyle;
  isSelected: boolean;
  isDashed?: boolean;
  hasVertices?: boolean;
  ring: readonly LatLon[];
  title: string;
  detail: string;
  /** Used where the whole labels would overlap. */
  shortDetail?: string;
}

export const listDrawnPreviewLots = ({ lots, settings, pickedLot }: Division) =>
  lots.map(
    (lot, i): DrawnLot => ({
      ring: lot.ring,
      color: lot.color,
      fill: settings.fillStyle,
      isSelected: i === pickedLot,
      title: lot.name,
      detail: `${formatUnitArea(lot.areaM2, settings)} · ${formatSecondArea(lot.areaM2, settings)}`,
      shortDetail: formatUnitArea(lot.areaM2, settings),
    }),
  );

export const listDrawnAppliedLots = ({ layer, selectedLot }: Division) =>
  (layer?.parcels ?? []).map(
    (lot, i): DrawnLot => ({
      ring: lot.ring,
      color: lot.remanescente ? remainderColor : lot.color,
      fill: lot.remanescente ? 'faint' : layer!.params.fillStyle,
      isSelected: i === selectedLot,
      isDashed: lot.remanescente,
      hasVertices: true,
      title: lotName(lot),
      detail: formatHectares(lot.areaM2),
    }),
  );

export const labelHeight = 40;
/** So many pixels take the letters of both lines, with room at their sides. */
export const widthOfLabel = ({ title, detail }: Pick<DrawnLot, 'title' | 'detail'>) =>
  Math.round(Math.max(7.6 * title.length, 6.5 * detail.length) + 14);

interface Label {
  lot: DrawnLot;
  index: number;
  at: Pixel;
}

/** Labels in the middles of the lots, or short ones near there where not all have room. */
export function chooseLabels(lots: readonly DrawnLot[], stage: Stage): Label[] {
  const full = chooseFreeLabels(lots, stage, labelShifts.slice(0, 1));
  if (full.length === lots.length) return full;
  const short = lots.map(({ shortDetail, ...lot }) => ({ ...lot, detail: shortDetail ?? lot.detail }));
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
): Label[] {
  const shown: Label[] = [];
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
    const middle = meanOf(points);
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

function meanOf(points: readonly Pixel[]): Pixel {
  const sum = points.reduce((total, { x, y }) => ({ x: total.x + x, y: total.y + y }), { x: 0, y: 0 });
  return { x: sum.x / points.length, y: sum.y / points.length };
}

/** Where the labels of the lots stand, so that others can be placed beside them. */
export function findLotLabels(division: Division, stage: Stage): BoardArea[] {
  const lots = division.isOpen ? listDrawnPreviewLots(division) : listDrawnAppliedLots(division);
  return chooseLabels(lots, stage).map(({ lot, at }) => ({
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
  labels: readonly Label[],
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
