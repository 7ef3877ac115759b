import { measureText, renderText, renderTextWithin, type SheetTextStyle } from '../print/sheetText';
import { growBox, isCrossedByAny, type LabelBox, listSides, overlapsAnyBox } from './labelBoxes';
import { unnamedVertexNote } from './labelLayout';
import { clampValue, type PagePoint, planSheetPalette as palette } from './planGeometry';
import { drawingFrame } from './sheetFit';
import { renderBox, renderLine } from './sheetShapes';
import type { PlanSheetVertexRow, SheetFigures } from './sigefVertexRows';

/** What the panel shows: the whole table, a part of it, six figures or three lines. */
type PanelMode = 'full' | 'compact' | 'summary' | 'mini';

interface CoordinatePanel {
  mode: PanelMode;
  box: LabelBox;
  /** Table rows that fit. */
  capacity: number;
}

const headerHeight = 16;
const footerHeight = 13;
const rowHeight = 9.5;
const widest = 338;
const tallest = 430;
const narrowest = 140;
const lowest = 56;
const sizeStep = 6;
const mostSizes = 400;

interface PanelSize {
  width: number;
  height: number;
}

/** The panel in the free corner with the most room, or nothing when no corner has any. */
export function placeCoordinatePanel(
  rows: readonly PlanSheetVertexRow[],
  points: readonly PagePoint[],
  obstacles: readonly LabelBox[],
): CoordinatePanel | undefined {
  const corners = [
    { isLeft: true, isTop: true },
    { isLeft: false, isTop: true },
    { isLeft: true, isTop: false },
    { isLeft: false, isTop: false },
  ];
  let best: { size: PanelSize; corner: (typeof corners)[number] } | undefined;
  for (const corner of corners) {
    const size = findLargestSize((candidate) => isFree(boxInCorner(corner, candidate), points, obstacles));
    if (size && (!best || size.width * size.height > best.size.width * best.size.height)) {
      best = { size, corner };
    }
  }
  if (!best) return undefined;
  const { width, height } = best.size;
  const capacity = Math.max(0, Math.floor((height - 40) / rowHeight));
  const mode = choosePanelMode(rows.length, capacity, width, height);
  if (!mode) return undefined;
  const usedHeight = Math.min(
    height,
    headerHeight + bodyHeight(mode, rows.length, capacity) + footerHeight + 4,
  );
  return { mode, capacity, box: boxInCorner(best.corner, { width, height: usedHeight }) };
}

export function choosePanelMode(
  rowCount: number,
  capacity: number,
  width: number,
  height: number,
): PanelMode | undefined {
  if (rowCount <= capacity && width >= 315) return 'full';
  if (width >= 168 && capacity >= 6) return 'compact';
  if (width >= 150 && height >= 108) return 'summary';
  return width >= narrowest && height >= lowest ? 'mini' : undefined;
}

function bodyHeight(mode: PanelMode, rowCount: number, capacity: number): number {
  if (mode === 'summary') return 86;
  if (mode === 'mini') return 46;
  return 13 + Math.min(rowCount, capacity) * rowHeight + 4;
}

function boxInCorner(
  { isLeft, isTop }: { isLeft: boolean; isTop: boolean },
  { width, height }: PanelSize,
): LabelBox {
  const x0 = isLeft ? drawingFrame.left + 12 : drawingFrame.right - 12 - width;
  const y0 = isTop ? drawingFrame.top + 12 : drawingFrame.bottom - 12 - height;
  return { x0, y0, x1: x0 + width, y1: y0 + height };
}

function findLargestSize(isFreeSize: (size: PanelSize) => boolean): PanelSize | undefined {
  let [width, height] = [widest, tallest];
  for (let tried = 0; tried < mostSizes; tried++) {
    if (isFreeSize({ width, height })) return { width, height };
    if (width >= height && width > narrowest) width -= sizeStep;
    else if (height > lowest) height -= sizeStep;
    else if (width > narrowest) width -= sizeStep;
    else return undefined;
  }
  return undefined;
}

function isFree(box: LabelBox, points: readonly PagePoint[], obstacles: readonly LabelBox[]): boolean {
  return !overlapsAnyBox(growBox(box, 4), obstacles) && !isCrossedByAny(growBox(box, 8), listSides(points));
}

interface PanelColumn {
  title: string;
  key: keyof PlanSheetVertexRow;
  isNumber?: boolean;
}

const fullColumns: PanelColumn[] = [
  { title: 'Vért', key: 'label' },
  { title: 'Azimute', key: 'azi' },
  { title: 'Dist', key: 'dist', isNumber: true },
  { title: 'Lat', key: 'lat' },
  { title: 'Lon', key: 'lon' },
  { title: 'E', key: 'e', isNumber: true },
  { title: 'N', key: 'nn', isNumber: true },
  { title: 'Z', key: 'z', isNumber: true },
];
const compactColumns: PanelColumn[] = [
  { title: 'Vért', key: 'label' },
  { title: 'E (m)', key: 'e', isNumber: true },
  { title: 'N (m)', key: 'nn', isNumber: true },
  { title: 'Dist', key: 'dist', isNumber: true },
];

const headSize = 6;
const cellSize = 6.2;
const cellMargin = 3;

export function renderCoordinatePanel(
  { mode, box, capacity }: CoordinatePanel,
  rows: readonly PlanSheetVertexRow[],
  figures: SheetFigures,
  sheetCount: number,
  withBackground: boolean,
  isEachVertexNamed: boolean,
): string {
  const { x0: x, y0: y } = box;
  const width = box.x1 - x;
  const height = box.y1 - y;
  const lastSheet = String(sheetCount).padStart(2, '0');
  const tableSheets = sheetCount > 2 ? `02–${lastSheet}` : '02';
  const footer =
    mode === 'full'
      ? `Área ${figures.area} · Perím ${figures.perimeter}`
      : `Tabela completa: Fl. ${tableSheets}${isEachVertexNamed ? '' : ` · Vértice ${unnamedVertexNote}`}`;
  const bodyTop = y + headerHeight;
  const body =
    mode === 'full' || mode === 'compact'
      ? renderTable(rows, mode, capacity, tableSheets, x, bodyTop, width)
      : renderSummary(mode, rows.length, figures, x, bodyTop, width);
  const radius = 6;
  return [
    renderBox(x + 2, y + 2, width, height, {
      fill: '#000000',
      opacity: withBackground ? 0.26 : 0.15,
      radius,
    }),
    renderBox(x, y, width, height, { fill: palette.white, opacity: 0.97, radius }),
    `<clipPath id="sigefPanel"><rect x="${x}" y="${y}" width="${width}" height="${height}" rx="${radius}"/></clipPath>`,
    '<g clip-path="url(#sigefPanel)">',
    renderBox(x, y, width, headerHeight, { fill: palette.band }),
    renderTextWithin(x + 8, y + 11, 'COORDENADAS DOS VÉRTICES', width - 44, {
      size: 7.5,
      bold: true,
      letterSpacing: 1,
      fill: palette.white,
    }),
    renderText(x + width - 8, y + 11, `n=${rows.length}`, { size: 6.5, anchor: 'end', fill: '#cccccc' }),
    renderLine(x, bodyTop, x + width, bodyTop, { stroke: '#ffd400', strokeWidth: 2 }),
    body,
    renderBox(x, y + height - footerHeight, width, footerHeight, { fill: '#f2f2f2' }),
    renderTextWithin(x + 5, y + height - 4, footer, width - 10, { size: 5.5, fill: palette.soft }),
    '</g>',
    renderBox(x, y, width, height, { stroke: palette.white, strokeWidth: 1.6, radius }),
    renderBox(x, y, width, height, { stroke: palette.ink, strokeWidth: 0.8, radius }),
  ].join('');
}

interface PlacedColumn extends PanelColumn {
  left: number;
  right: number;
}

/** Each column gets what its texts need and a share of the rest; a table too wide for the panel is set smaller. */
function placeColumns(
  columns: readonly PanelColumn[],
  rows: readonly PlanSheetVertexRow[],
  x: number,
  available: number,
): { placed: PlacedColumn[]; scale: number; spare: number } {
  const needed = columns.map(({ title, key }) => {
    const texts = rows.map((row) => measureText(row[key], { size: cellSize, bold: key === 'label' }));
    return Math.max(measureText(title, { size: headSize, bold: true }), ...texts) + cellMargin;
  });
  const neededWidth = needed.reduce((sum, width) => sum + width, 0);
  const scale = Math.min(1, available / neededWidth);
  const spare = Math.max(0, available - neededWidth) / columns.length;
  let edge = x;
  const placed = columns.map((column, i) => {
    const left = edge;
    edge = edge + needed[i]! * scale + spare;
    return { ...column, left, right: edge };
  });
  return { placed, scale, spare };
}

/** The rows that are shown; `undefined` stands for those left out in the middle. */
function pickRows(rows: readonly PlanSheetVertexRow[], capacity: number): (PlanSheetVertexRow | undefined)[] {
  if (rows.length <= capacity) return [...rows];
  const shownAtEnds = Math.max(1, Math.floor((capacity - 1) / 2));
  return [...rows.slice(0, shownAtEnds), undefined, ...rows.slice(-shownAtEnds)];
}

function renderTable(
  rows: readonly PlanSheetVertexRow[],
  mode: 'full' | 'compact',
  capacity: number,
  tableSheets: string,
  x: number,
  top: number,
  width: number,
): string {
  const shown = pickRows(rows, capacity);
  const listed = shown.filter((row) => row !== undefined);
  const columns = mode === 'full' ? fullColumns : compactColumns;
  const { placed, scale, spare } = placeColumns(columns, listed, x + 5, width - 10);
  const cell = (
    { isNumber, left, right }: PlacedColumn,
    baseline: number,
    text: string,
    style: SheetTextStyle,
  ) =>
    isNumber
      ? renderText(right - 2 - spare / 2, baseline, text, { ...style, anchor: 'end' })
      : renderText(left + 1 + spare / 2, baseline, text, style);

  return [
    renderBox(x, top + 1, width, 11, { fill: palette.fill }),
    ...placed.map((column) =>
      cell(column, top + 9, column.title, { size: headSize * scale, bold: true, fill: palette.soft }),
    ),
    renderLine(x, top + 12, x + width, top + 12, { stroke: palette.ink, strokeWidth: 0.8 }),
    ...shown.map((row, r) => {
      const rowTop = top + 13 + r * rowHeight;
      const baseline = rowTop + 6.6;
      const stripe = r % 2 ? renderBox(x, rowTop, width, rowHeight, { fill: '#f4f6f8' }) : '';
      if (!row) {
        const text = `… +${rows.length - listed.length} → Fl. ${tableSheets} …`;
        const style = { size: 6, italic: true, anchor: 'middle', fill: palette.ink } as const;
        return stripe + renderText(x + width / 2, baseline, text, style);
      }
      const cells = placed.map((column) =>
        cell(column, baseline, row[column.key], {
          size: cellSize * scale,
          bold: column.key === 'label',
          fill: palette.ink,
        }),
      );
      return stripe + cells.join('');
    }),
  ].join('');
}

function renderSummary(
  mode: 'summary' | 'mini',
  vertexCount: number,
  { area, perimeter, extentE, extentN, longestSideAzimuth }: SheetFigures,
  x: number,
  top: number,
  width: number,
): string {
  const ink = { fill: palette.ink };
  const soft = { size: 6, fill: palette.soft };
  if (mode === 'mini') {
    const available = width - 16;
    return [
      renderText(x + 8, top + 16, `${vertexCount} vértices`, { ...ink, size: 7, bold: true }),
      renderTextWithin(x + 8, top + 29, `Área ${area}`, available, soft),
      renderTextWithin(x + 8, top + 40, `Perím. ${perimeter}`, available, soft),
    ].join('');
  }
  const lines: [caption: string, value: string][] = [
    ['VÉRTICES', String(vertexCount)],
    ['ÁREA', area],
    ['PERÍMETRO', perimeter],
    ['EXTENSÃO E', extentE],
    ['EXTENSÃO N', extentN],
    ['AZ. MAIOR LADO', longestSideAzimuth],
  ];
  return lines
    .map(([caption, value], i) => {
      const baseline = top + 16 + 13 * i;
      const captionStyle = { ...soft, bold: true };
      const valueWidth = clampValue(width - 24 - measureText(caption, captionStyle), 40, width);
      return (
        renderText(x + 8, baseline, caption, captionStyle) +
        renderTextWithin(x + width - 8, baseline, value, valueWidth, { ...ink, size: 7.5, anchor: 'end' })
      );
    })
    .join('');
}
