import { clampValue } from '../../../core/numbers';
import { growBox, isCrossedByAny, type LabelBox, listSides, overlapsAnyBox } from '../../labels/labelBoxes';
import type { PagePoint } from '../planGeometry';
import { drawingBox } from '../upright/sheetFit';

/** What the panel shows: the whole table, a part of it, six figures or three lines. */
type PanelMode = 'full' | 'compact' | 'summary' | 'mini';

/** The SIGEF plan's panel of coordinates, where it has room over the drawing. */
export type CoordinatePanel = { box: LabelBox } & (
  | { mode: 'full' | 'summary' | 'mini' }
  /** As many as there are vertices, or an odd number: some from each end, and a note between them. */
  | { mode: 'compact'; lineCount: number }
);

/** From top to bottom: a title, the table's head and rows or some figures, a note. */
export const panelMeasures = { header: 16, tableHead: 13, row: 9.5, firstFigure: 16, figure: 13, footer: 13 };
/** Between the last line and the note, where there is room for it. */
const belowBody = 8;

/** Lines with figures, in the place of a table. Letters reach a little below the last baseline. */
function measureFigures(count: number): number {
  return panelMeasures.firstFigure + (count - 1) * panelMeasures.figure + 2;
}

const figureHeights = { summary: measureFigures(6), mini: measureFigures(3) };
const aroundBody = panelMeasures.header + panelMeasures.footer;
/** So much of the free space around a panel may go to one more row. */
const overhang = 2;
const besideRows = aroundBody + panelMeasures.tableHead - overhang;

const largest = { width: 338, height: 430 };
const smallest = { width: 140, height: aroundBody + figureHeights.mini };
const sizeStep = 6;
/** From the drawing's edges. */
const cornerGap = 12;

interface PanelSize {
  width: number;
  height: number;
}

interface Corner {
  isLeft: boolean;
  isTop: boolean;
}

const corners: readonly Corner[] = [
  { isLeft: true, isTop: true },
  { isLeft: false, isTop: true },
  { isLeft: true, isTop: false },
  { isLeft: false, isTop: false },
];

/** In the free corner with the most room, or nowhere when no corner has any. */
export function placeCoordinatePanel(
  rowCount: number,
  points: readonly PagePoint[],
  obstacles: readonly LabelBox[],
): CoordinatePanel | undefined {
  const outline = listSides(points);
  const isFree = (box: LabelBox) =>
    !overlapsAnyBox(growBox(box, 4), obstacles) && !isCrossedByAny(growBox(box, 8), outline);
  const rooms = corners.flatMap((corner) => {
    const size = findLargestSize((candidate) => isFree(boxInCorner(corner, candidate)));
    return size ? [{ corner, ...size }] : [];
  });
  const areaOf = ({ width, height }: PanelSize) => width * height;
  const [best] = rooms.sort((one, other) => areaOf(other) - areaOf(one));
  if (!best) return undefined;

  const { width, height, corner } = best;
  const capacity = Math.max(0, Math.floor((height - besideRows) / panelMeasures.row));
  const mode = choosePanelMode(rowCount, capacity, width, height);
  if (!mode) return undefined;
  const lineCount = rowCount <= capacity ? rowCount : 2 * Math.ceil(capacity / 2) - 1;
  const neededHeight = aroundBody + measureBody(mode, lineCount);
  const boxHeight = clampValue(height, neededHeight, neededHeight + belowBody);
  const box = boxInCorner(corner, { width, height: boxHeight });
  return mode === 'compact' ? { mode, box, lineCount } : { mode, box };
}

/** What each mode needs to be read. */
const leastRoom = {
  full: { width: 315 },
  compact: { width: 168, rows: 6 },
  summary: { width: 150, height: aroundBody + figureHeights.summary },
  mini: smallest,
};

/** The most that a panel of this size, with room for so many rows, can show. */
export function choosePanelMode(
  rowCount: number,
  capacity: number,
  width: number,
  height: number,
): PanelMode | undefined {
  const { full, compact, summary, mini } = leastRoom;
  if (width >= full.width && capacity >= rowCount) return 'full';
  if (width >= compact.width && capacity >= compact.rows) return 'compact';
  if (width >= summary.width && height >= summary.height) return 'summary';
  return width >= mini.width && height >= mini.height ? 'mini' : undefined;
}

function measureBody(mode: PanelMode, lineCount: number): number {
  if (mode === 'summary' || mode === 'mini') return figureHeights[mode];
  return panelMeasures.tableHead + lineCount * panelMeasures.row;
}

function boxInCorner({ isLeft, isTop }: Corner, { width, height }: PanelSize): LabelBox {
  const x0 = isLeft ? drawingBox.x0 + cornerGap : drawingBox.x1 - cornerGap - width;
  const y0 = isTop ? drawingBox.y0 + cornerGap : drawingBox.y1 - cornerGap - height;
  return { x0, y0, x1: x0 + width, y1: y0 + height };
}

/** Takes from the longer side, as long as it may get shorter. */
function findLargestSize(isFree: (size: PanelSize) => boolean): PanelSize | undefined {
  let { width, height } = largest;
  while (!isFree({ width, height })) {
    const mayNarrow = width - sizeStep >= smallest.width;
    const mayLower = height - sizeStep >= smallest.height;
    if (!mayNarrow && !mayLower) return undefined;
    if (mayNarrow && (width >= height || !mayLower)) width -= sizeStep;
    else height -= sizeStep;
  }
  return { width, height };
}
