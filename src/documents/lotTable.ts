/*
 * Places and draws the lot table of a subdivision sheet. The table's height follows from the
 * number of lots, and its box goes to the free corner farthest from them. The same box then tells
 * how far the drawing must shift and where the table is painted. Placing and painting both reckon
 * the footer from the lot list, so they need the same lots.
 */
import { countOf, formatDecimal, squareMetresPerHectare } from '../core/format';
import type { PlaneVertex } from '../core/ringGeometry';
import { renderText, renderTextWithin } from '../print/sheetText';
import { growBox, type LabelBox, overlapsAnyBox } from './labelBoxes';
import {
  computePointsCentroid,
  type PagePoint,
  planSheetPalette as palette,
  resolveLotColor,
} from './planGeometry';
import type { Backdrop } from './sheetBackground';
import { drawingFrame, drawingMiddle, type SheetFit } from './sheetFit';
import { renderBox, renderLine } from './sheetShapes';

/** A lot of a subdivision plan. */
export interface SubdivisionSheetLot {
  name: string;
  ringUtm: readonly PlaneVertex[];
  areaM2: number;
  color?: string;
}

/** A longer table goes on on a page of its own. */
export const mostTableLots = 12;
const tableWidth = 210;
const titleHeight = 16;
const rowHeight = 9.5;
const footerHeight = 13;
/** From the table's top to its first lot, below title and column heads. */
const rowsStart = titleHeight + 2 + rowHeight;

/** The lots that have a row, and one more that counts the others. */
function countRows(lots: readonly SubdivisionSheetLot[]): number {
  // 12 lots take 12 rows; 15 take 13, the last one for the three left over.
  return Math.min(lots.length, mostTableLots) + (lots.length > mostTableLots ? 1 : 0);
}

/**
 * Measured from the table's top: three lots give 27.5 + 28.5 + 2 = 58, and with the footer a table
 * 71 high.
 */
const footerStart = (lots: readonly SubdivisionSheetLot[]) => rowsStart + countRows(lots) * rowHeight + 2;

/** In the corner farthest from the lots; the fourth corner holds the north arrow. */
export function placeLotTable(lots: readonly SubdivisionSheetLot[], fit: SheetFit): LabelBox {
  const height = footerStart(lots) + footerHeight;
  // The middle of the lots' own middles, so a lot with many corners weighs no more than another. A
  // ring of fewer than three corners counts as the middle of the drawing.
  const middle = computePointsCentroid(
    lots.map(({ ringUtm }) =>
      ringUtm.length >= 3 ? computePointsCentroid(ringUtm.map(fit.toSheet)) : drawingMiddle,
    ),
  );
  const gap = 12;
  const [left, right] = [drawingFrame.left + gap, drawingFrame.right - gap - tableWidth];
  const [top, bottom] = [drawingFrame.top + gap, drawingFrame.bottom - gap];
  const corners = [
    { x: left, y: top },
    // Above the scale bar.
    { x: left, y: bottom - 22 - height },
    { x: right, y: bottom - height },
  ];
  const distance = ({ x, y }: PagePoint) =>
    Math.hypot(x + tableWidth / 2 - middle.x, y + height / 2 - middle.y);
  // On a tie the earlier corner in the list stays.
  const farthest = corners.reduce((best, corner) => (distance(corner) > distance(best) ? corner : best));
  return { x0: farthest.x, y0: farthest.y, x1: farthest.x + tableWidth, y1: farthest.y + height };
}

const clearance = 10;

/** How far the drawing moves down or up so that the table hides none of it. */
export function measureShiftOffTable(points: readonly PagePoint[], table: LabelBox): number {
  // Points must be in the same sheet units as the table. Their bounding box is tested, not the
  // outline, so a shift can come about even where only an empty corner of that box meets the
  // table.
  const xs = points.map(({ x }) => x);
  const ys = points.map(({ y }) => y);
  const extent = { x0: Math.min(...xs), y0: Math.min(...ys), x1: Math.max(...xs), y1: Math.max(...ys) };
  if (!overlapsAnyBox(extent, [growBox(table, clearance)])) return 0;
  const isTableAtTop = table.y0 < (drawingFrame.top + drawingFrame.bottom) / 2;
  // Positive moves down, negative up. With a table ending at 111 and a drawing starting at 100,
  // the shift is 111 + 10 - 100 = 21, which leaves exactly the clearance between them.
  return isTableAtTop ? table.y1 + clearance - extent.y0 : table.y0 - clearance - extent.y1;
}

/**
 * Expects the box from `placeLotTable` for these lots; its right edge is not read, since the width
 * is fixed. `totalArea` is printed as given, not summed from the rows.
 */
export function renderLotTable(
  lots: readonly SubdivisionSheetLot[],
  totalArea: string,
  { x0: x, y0: y, y1 }: LabelBox,
  backdrop: Backdrop,
): string {
  const height = y1 - y;
  const shown = lots.slice(0, mostTableLots);
  const extra = lots.length - shown.length;
  const left = x + 5;
  // Right ends of the three columns. Numbers are anchored 2 units before them, so their decimals
  // line up.
  const [nameEnd, hectaresEnd, metresEnd] = [left + 88.44, left + 144.72, left + 201];
  const head = { size: 5.5, bold: true, fill: palette.soft };
  const number = { size: 6.2, anchor: 'end', fill: palette.ink } as const;
  const radius = 6;
  const divider = { stroke: palette.line, strokeWidth: 0.25 };
  const dividerEnd = y + titleHeight + countRows(lots) * rowHeight + 2;
  const footerTop = y + footerStart(lots);
  // The name starts at `left + 7` and is held to 78 units, so it ends at `left + 85`, short of the
  // divider at `left + 88.44`.
  const renderRow = (lot: SubdivisionSheetLot, i: number) => {
    const top = y + rowsStart + i * rowHeight;
    return [
      i % 2 ? renderBox(x, top, tableWidth, rowHeight, { fill: '#f4f6f8' }) : '',
      renderBox(left + 1, top + 2, 4.5, 4.5, { fill: resolveLotColor(lot, i), opacity: 0.75, radius: 1 }),
      renderTextWithin(left + 7, top + 7.5, lot.name, 78, { size: 6.2, bold: true, fill: palette.ink }),
      renderText(hectaresEnd - 2, top + 7.5, formatDecimal(lot.areaM2 / squareMetresPerHectare, 2), number),
      renderText(metresEnd - 2, top + 7.5, formatDecimal(lot.areaM2, 2), number),
    ].join('');
  };
  // Painted from back to front. The shadow stands outside the clipped group because it reaches 2
  // units past the table. The group cuts the square bands to the rounded corners. The two outlines
  // follow the group, so that no band covers them and the clip does not halve their strokes; the
  // wider white one shows as a thin rim on both sides of the dark one. The clip's id must be
  // unique within the page that takes this markup.
  return [
    renderBox(x + 2, y + 2, tableWidth, height, {
      fill: '#000000',
      opacity: backdrop === 'picture' ? 0.22 : 0.13,
      radius,
    }),
    renderBox(x, y, tableWidth, height, { fill: palette.white, opacity: 0.95, radius }),
    `<clipPath id="lotTable"><rect x="${x}" y="${y}" width="${tableWidth}" height="${height}" rx="${radius}"/></clipPath>`,
    '<g clip-path="url(#lotTable)">',
    renderBox(x, y, tableWidth, titleHeight, { fill: palette.band }),
    renderText(x + 8, y + 11, 'QUADRO DE LOTES', {
      size: 7,
      bold: true,
      letterSpacing: 0.8,
      fill: palette.white,
    }),
    renderText(x + 205, y + 11, `n=${lots.length}`, { size: 6, anchor: 'end', fill: '#cccccc' }),
    renderBox(x, y + 17, tableWidth, rowHeight, { fill: palette.fill }),
    renderLine(x, y + titleHeight, x + tableWidth, y + titleHeight, { stroke: '#ffd400', strokeWidth: 2 }),
    renderText(left + 1, y + 24, 'LOTE', head),
    renderText(hectaresEnd - 2, y + 24, 'ha', { ...head, anchor: 'end' }),
    renderText(metresEnd - 2, y + 24, 'm²', { ...head, anchor: 'end' }),
    ...shown.map(renderRow),
    renderLine(nameEnd, y + 17, nameEnd, dividerEnd, divider),
    renderLine(hectaresEnd, y + 17, hectaresEnd, dividerEnd, divider),
    extra > 0
      ? renderText(x + 105, y + rowsStart + shown.length * rowHeight + 7, `… +${countOf(extra, 'lote')}`, {
          size: 5.5,
          italic: true,
          anchor: 'middle',
          fill: palette.soft,
        })
      : '',
    renderBox(x, footerTop, tableWidth, footerHeight, { fill: '#f2f2f2' }),
    renderTextWithin(x + 5, footerTop + 9, `Total: ${totalArea}`, 200, { size: 5.5, fill: palette.soft }),
    '</g>',
    renderBox(x, y, tableWidth, height, { stroke: palette.white, strokeWidth: 1.6, radius }),
    renderBox(x, y, tableWidth, height, { stroke: palette.ink, strokeWidth: 0.8, radius }),
  ].join('');
}
