/*
 * Lays out the table of lots that lies over the drawing of a subdivision plan. The table's height
 * follows from the number of lots; with it placeLotTable picks a corner, measureShiftOffTable
 * tells how far the drawing must give way, and renderLotTable fills the box. Placing and rendering
 * both take the end of the rows from measureRowsEnd, so the box must have been made for the same
 * lots, or the footer misses its lower edge. Inner positions are offsets from the table's top left
 * corner, with y growing downwards.
 */
import { countOf, formatArea, formatDecimal, squareMetresPerHectare } from '../../../core/format/format';
import type { PlaneVertex } from '../../../core/records';
import { renderText, renderTextWithin } from '../../../print/sheetText';
import { areaOfBox, boxOfPoints, growBox, type LabelBox, overlapsAnyBox } from '../../labels/labelBoxes';
import { type Backdrop, planSheetPalette as palette, resolveLotColor, sheetTableColors } from '../planColors';
import { computePointsCentroid, middleOf, type PagePoint, rightOf, type SheetArea } from '../planGeometry';
import { renderBox, renderLine } from '../sheetShapes';
import { drawingBox, drawingMiddle, type SheetFit } from '../upright/sheetFit';
import { renderPanelRule, renderTablePanel } from '../upright/uprightSheet';

/** A lot of a subdivision plan. */
export interface SubdivisionSheetLot {
  name: string;
  ringUtm: readonly PlaneVertex[];
  areaM2: number;
  /**
   * Without one, resolveLotColor gets the lot's index to choose by.
   */
  color?: string;
}

export const formatTotalArea = (lots: readonly SubdivisionSheetLot[]) =>
  formatArea(lots.reduce((sum, { areaM2 }) => sum + areaM2, 0));

/** A longer table goes on on a page of its own. */
export const mostTableLots = 12;
const tableWidth = 210;
const titleHeight = 16;
const rowHeight = 9.5;
const footerHeight = 13;
/** From the table's top to its column heads and to its first lot. */
const headStart = titleHeight + 1;
/**
 * 16 + 1 + 9.5 + 1 = 27.5 below the table's top.
 */
const rowsStart = headStart + rowHeight + 1;

const belowRows = 2;

/** In the corner farthest from the lots; the fourth corner holds the north arrow. */
export function placeLotTable(lots: readonly SubdivisionSheetLot[], fit: SheetFit): LabelBox {
  // Five lots give 27.5 + 5 × 9.5 = 75 to the end of the rows, and 75 + 2 + 13 = 90 in all.
  const height = measureRowsEnd(lots) + belowRows + footerHeight;
  // Each lot adds a single point, so one with many corners weighs no more than a square one. A
  // ring of fewer than three corners counts as the middle of the drawing.
  const middle = computePointsCentroid(
    lots.map(({ ringUtm }) =>
      ringUtm.length >= 3 ? computePointsCentroid(ringUtm.map(fit.toSheet)) : drawingMiddle,
    ),
  );
  const gap = 12;
  const [left, right] = [drawingBox.x0 + gap, drawingBox.x1 - gap - tableWidth];
  const [top, bottom] = [drawingBox.y0 + gap, drawingBox.y1 - gap];
  const corners = [
    { x: left, y: top },
    // Above the scale bar.
    { x: left, y: bottom - 22 - height },
    { x: right, y: bottom - height },
  ];
  const distance = ({ x, y }: PagePoint) =>
    Math.hypot(x + tableWidth / 2 - middle.x, y + height / 2 - middle.y);
  // The comparison is strict, so at equal distances the earlier corner in the list stays: top
  // left, then bottom left, then bottom right.
  const farthest = corners.reduce((best, corner) => (distance(corner) > distance(best) ? corner : best));
  return { x0: farthest.x, y0: farthest.y, x1: farthest.x + tableWidth, y1: farthest.y + height };
}

/** How far the rows reach: one for each lot that is listed, and one that counts the others. */
function measureRowsEnd(lots: readonly SubdivisionSheetLot[]): number {
  // 12 lots take 12 rows; 13 take 13, the last one reading as one more; 40 also take 13.
  const rowCount = Math.min(lots.length, mostTableLots + 1);
  return rowsStart + rowCount * rowHeight;
}

const clearance = 10;

/** How far the drawing moves down or up so that the table hides none of it. */
export function measureShiftOffTable(points: readonly PagePoint[], table: LabelBox): number {
  // The test uses the box around all points, so the drawing may move even where only an empty
  // corner of that box meets the table.
  const extent = boxOfPoints(points);
  if (!overlapsAnyBox(extent, [growBox(table, clearance)])) return 0;
  const isTableAtTop = table.y0 < drawingMiddle.y;
  // Positive is down, negative up. With a table from 40 to 130 at the top and a drawing that
  // starts at 100, the shift is 130 + 10 - 100 = 40. With a table that starts at 700 at the bottom
  // and a drawing that ends at 720, it is 700 - 10 - 720 = -30.
  return isTableAtTop ? table.y1 + clearance - extent.y0 : table.y0 - clearance - extent.y1;
}

const shadowOpacity: Record<Backdrop, number> = { paper: 0.13, picture: 0.22 };
const columnsStart = 5;
/**
 * 210 - 5 - 4 = 201, which puts the column ends at 93.44, 149.72 and 206.
 */
const columnsWidth = tableWidth - columnsStart - 4;
/** Where the names, the hectares and the square metres end, from the table's left edge. */
const columnEnds = {
  name: columnsStart + 0.44 * columnsWidth,
  hectares: columnsStart + 0.72 * columnsWidth,
  metres: columnsStart + columnsWidth,
};
const columnGap = 2;
/** Where a lot's colour begins, and beside it the name. */
const markStart = columnsStart + 1;
const nameStart = columnsStart + 7;
/**
 * 93.44 - 2 - 12 = 79.44; renderRow passes it on as the room for a name.
 */
const nameWidth = columnEnds.name - columnGap - nameStart;
const numberEnds = { hectares: columnEnds.hectares - columnGap, metres: columnEnds.metres - columnGap };

export function renderLotTable(
  lots: readonly SubdivisionSheetLot[],
  box: LabelBox,
  backdrop: Backdrop,
): string {
  const area = areaOfBox(box);
  const { x, y, width } = area;
  // Cut from the front, so an index in the shown rows is also the lot's index in the full list, on
  // which its colour may depend.
  const shown = lots.slice(0, mostTableLots);
  const others = lots.length - shown.length;
  const rowsBottom = y + measureRowsEnd(lots);
  const footerTop = rowsBottom + belowRows;
  const titleStyle = { size: 7, bold: true, letterSpacing: 0.8, fill: palette.white };
  const countStyle = { size: 6, anchor: 'end', fill: sheetTableColors.onBand } as const;
  const footerStyle = { size: 5.5, fill: palette.soft };
  // Later parts paint over earlier ones, so bands and grounds come before their texts. The count
  // in the title and the total in the footer cover all lots, including those not listed.
  return renderTablePanel(
    { area, clipId: 'lotTable', groundOpacity: 0.95, shadowOpacity: shadowOpacity[backdrop] },
    [
      renderBox(x, y, width, titleHeight, { fill: palette.band }),
      renderText(x + 8, y + 11, 'QUADRO DE LOTES', titleStyle),
      renderText(rightOf(area) - 5, y + 11, `n=${lots.length}`, countStyle),
      renderHead(area),
      ...shown.map((lot, i) => renderRow(lot, i, area)),
      renderDividers(area, shown.length),
      others > 0 ? renderOthers(others, area) : '',
      renderBox(x, footerTop, width, footerHeight, { fill: sheetTableColors.foot }),
      renderTextWithin(x + 5, footerTop + 9, `Total: ${formatTotalArea(lots)}`, width - 10, footerStyle),
    ],
  );
}

/** Below the title and its rule. */
function renderHead(area: SheetArea): string {
  const { x, y, width } = area;
  const top = y + headStart;
  const baseline = top + 7;
  const style = { size: 5.5, bold: true, fill: palette.soft };
  return [
    renderBox(x, top, width, rowHeight, { fill: palette.fill }),
    renderPanelRule(area, y + titleHeight),
    renderText(x + markStart, baseline, 'LOTE', style),
    renderText(x + numberEnds.hectares, baseline, 'ha', { ...style, anchor: 'end' }),
    renderText(x + numberEnds.metres, baseline, 'm²', { ...style, anchor: 'end' }),
  ].join('');
}

function renderRow(lot: SubdivisionSheetLot, i: number, { x, y, width }: SheetArea): string {
  const top = y + rowsStart + i * rowHeight;
  const baseline = top + 7.5;
  // The same area twice: 340 m² reads 0.03 in hectares, too coarse to tell small lots apart, and
  // in full beside it.
  const [hectares, metres] = [lot.areaM2 / squareMetresPerHectare, lot.areaM2];
  const number = { size: 6.2, anchor: 'end', fill: palette.ink } as const;
  // The stripe, on every second row from the second on, goes under the colour mark and the texts.
  return [
    i % 2 ? renderBox(x, top, width, rowHeight, { fill: sheetTableColors.stripe }) : '',
    renderBox(x + markStart, top + 2, 4.5, 4.5, { fill: resolveLotColor(lot, i), opacity: 0.75, radius: 1 }),
    renderTextWithin(x + nameStart, baseline, lot.name, nameWidth, {
      size: 6.2,
      bold: true,
      fill: palette.ink,
    }),
    renderText(x + numberEnds.hectares, baseline, formatDecimal(hectares, 2), number),
    renderText(x + numberEnds.metres, baseline, formatDecimal(metres, 2), number),
  ].join('');
}

/** From the column heads to the last lot that is listed. */
function renderDividers({ x, y }: SheetArea, rowCount: number): string {
  const top = y + headStart;
  // Stops before the row that counts the other lots, whose centred text would otherwise be
  // crossed.
  const bottom = y + rowsStart + rowCount * rowHeight;
  return [columnEnds.name, columnEnds.hectares]
    .map((end) => renderLine(x + end, top, x + end, bottom, { stroke: palette.line, strokeWidth: 0.25 }))
    .join('');
}

/** In the row after the last lot that is listed. */
function renderOthers(count: number, area: SheetArea): string {
  // That row exists only when the list is full, so its place is fixed: 27.5 + 12 × 9.5 + 7 = 148.5
  // below the top.
  const baseline = area.y + rowsStart + mostTableLots * rowHeight + 7;
  const style = { size: 5.5, italic: true, anchor: 'middle', fill: palette.soft } as const;
  return renderText(middleOf(area).x, baseline, `… +${countOf(count, 'lote')}`, style);
}
