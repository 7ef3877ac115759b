/*
 * Draws the panel of vertex coordinates as one string of markup: a band with the title and the
 * count, a body, and a footer that tells what the body leaves out. The panel comes with its box,
 * mode and capacity settled, and the mode alone picks the body: a whole table, a shortened one, or
 * one of two summaries. Both tables take the same path, where the columns are measured from the
 * texts first and then drawn, so that titles and cells share edges and scale. Strings are joined
 * in drawing order, so grounds must come before the texts that stand on them.
 */
import { measureText } from '../print/measureText';
import { renderText, renderTextWithin, type SheetTextStyle } from '../print/sheetText';
import { planSheetPalette as palette } from './planColors';
import { clampValue } from './planGeometry';
import { areaOfBox, bottomOf, rightOf, type SheetArea } from './sheetArea';
import type { Backdrop } from './sheetBackground';
import { renderBox, renderLine } from './sheetShapes';
import { type CoordinatePanel, panelMeasures } from './sigefPanelPlace';
import { isNumberColumn, type PlanSheetVertexRow, type SheetFigures } from './sigefVertexRows';
import { renderPanelRule, renderTablePanel } from './tablePanel';
import { unnamedVertexNote } from './vertexSpacing';

interface PanelContent {
  /**
   * The vertices of the whole survey, even where the panel shows a few: the count in the band and
   * the number in the gap note come from this length.
   */
  rows: readonly PlanSheetVertexRow[];
  figures: SheetFigures;
  /** The sheets after the first hold the whole table. */
  sheetCount: number;
  /**
   * Read outside the full mode only; when false, the footer adds the note on vertices without a
   * name.
   */
  isEachVertexNamed: boolean;
}

/**
 * A record over every backdrop, so a new kind of backdrop doesn't compile until it has a value
 * here.
 */
const shadowOpacity: Record<Backdrop, number> = { paper: 0.15, picture: 0.26 };

/** The coordinates of the vertices, or as much of them as the panel has room for. */
export function renderCoordinatePanel(
  panel: CoordinatePanel,
  content: PanelContent,
  backdrop: Backdrop,
): string {
  const area = areaOfBox(panel.box);
  const { x, y, width } = area;
  const bodyTop = y + panelMeasures.header;
  // The body is what lies between header and footer. The body renderers read its x, y and width
  // but not its height, so mode and capacity must already suit the room.
  const footerTop = bottomOf(area) - panelMeasures.footer;
  const titleStyle = { size: 7.5, bold: true, letterSpacing: 1, fill: palette.white };
  const countStyle = { size: 6.5, anchor: 'end', fill: '#cccccc' } as const;
  const footerStyle = { size: 5.5, fill: palette.soft };
  return renderTablePanel(
    { area, clipId: 'sigefPanel', groundOpacity: 0.97, shadowOpacity: shadowOpacity[backdrop] },
    [
      renderBox(x, y, width, panelMeasures.header, { fill: palette.band }),
      renderTextWithin(x + 8, y + 11, 'COORDENADAS DOS VÉRTICES', width - 44, titleStyle),
      renderText(rightOf(area) - 8, y + 11, `n=${content.rows.length}`, countStyle),
      renderPanelRule(area, bodyTop),
      renderBody(panel, content, { x, y: bodyTop, width, height: footerTop - bodyTop }),
      renderBox(x, footerTop, width, panelMeasures.footer, { fill: '#f2f2f2' }),
      renderTextWithin(x + 5, bottomOf(area) - 4, describeRest(panel, content), width - 10, footerStyle),
    ],
  );
}

/** The numbers of the sheets with the whole table: "02", or "02–05". */
function nameTableSheets({ sheetCount }: PanelContent): string {
  // The table starts on the second sheet: 5 sheets give "02–05", while 2 or fewer give "02" alone.
  return sheetCount > 2 ? `02–${String(sheetCount).padStart(2, '0')}` : '02';
}

/** What the panel itself doesn't show. */
function describeRest({ mode }: CoordinatePanel, content: PanelContent): string {
  // A full table leaves nothing to refer to, so its footer has room for the totals; the other
  // modes point to the sheets with the whole table.
  const { area, perimeter } = content.figures;
  if (mode === 'full') return `Área ${area} · Perím ${perimeter}`;
  const unnamed = content.isEachVertexNamed ? '' : ` · Vértice ${unnamedVertexNote}`;
  return `Tabela completa: Fl. ${nameTableSheets(content)}${unnamed}`;
}

function renderBody(panel: CoordinatePanel, content: PanelContent, body: SheetArea): string {
  const { rows, figures } = content;
  switch (panel.mode) {
    case 'full':
      return renderTable(fullColumns, rows.map(toLine), body);
    case 'compact':
      return renderTable(compactColumns, pickLines(content, panel.capacity), body);
    case 'summary':
      return renderSummary(rows.length, figures, body);
    case 'mini':
      return renderShortSummary(rows.length, figures, body);
  }
}

/** A vertex, or the note that stands for those left out in the middle. */
type TableLine = { kind: 'vertex'; row: PlanSheetVertexRow } | { kind: 'gap'; note: string };

const toLine = (row: PlanSheetVertexRow): TableLine => ({ kind: 'vertex', row });

/**
 * Keeps the first and last vertices with a note between them. The note takes one line of the
 * capacity: with 30 rows and a capacity of 10, floor(9 / 2) = 4 stay at each end, the note says
 * +22, and 9 lines are drawn.
 */
function pickLines(content: PanelContent, capacity: number): TableLine[] {
  const { rows } = content;
  if (rows.length <= capacity) return rows.map(toLine);
  // At least 1, because slice(-0) is slice(0) and would bring back every row. So a shortened table
  // never has fewer than three lines, even for a capacity below 3.
  const shownAtEnds = Math.max(1, Math.floor((capacity - 1) / 2));
  const note = `… +${rows.length - 2 * shownAtEnds} → Fl. ${nameTableSheets(content)} …`;
  return [
    ...rows.slice(0, shownAtEnds).map(toLine),
    { kind: 'gap', note },
    ...rows.slice(-shownAtEnds).map(toLine),
  ];
}

interface PanelColumn {
  title: string;
  key: keyof PlanSheetVertexRow;
}

const fullColumns: readonly PanelColumn[] = [
  { title: 'Vért', key: 'label' },
  { title: 'Azimute', key: 'azi' },
  { title: 'Dist', key: 'dist' },
  { title: 'Lat', key: 'lat' },
  { title: 'Lon', key: 'lon' },
  { title: 'E', key: 'e' },
  { title: 'N', key: 'nn' },
  { title: 'Z', key: 'z' },
];
const compactColumns: readonly PanelColumn[] = [
  { title: 'Vért', key: 'label' },
  { title: 'E (m)', key: 'e' },
  { title: 'N (m)', key: 'nn' },
  { title: 'Dist', key: 'dist' },
];

/**
 * Sizes at scale 1. placeColumns measures with them and renderTable draws with them times the
 * scale, so both must use the same ones.
 */
const headSize = 6;
const cellSize = 6.2;
/**
 * Room beside the widest text of a column; at scale 1 it is the sum of the insets in renderCell, 1
 * at the left and 2 at the right.
 */
const cellMargin = 3;

interface PlacedColumn extends PanelColumn {
  left: number;
  right: number;
}

/** Each column gets what its texts need and a share of the rest; a table too wide for the panel is set smaller. */
function placeColumns(
  columns: readonly PanelColumn[],
  lines: readonly TableLine[],
  left: number,
  available: number,
): { placed: PlacedColumn[]; scale: number; spare: number } {
  // Gap notes are not measured: they run across the columns and must not widen one.
  const rows = lines.flatMap((line) => (line.kind === 'vertex' ? [line.row] : []));
  const needed = columns.map(({ title, key }) => {
    const texts = rows.map((row) => measureText(row[key], { size: cellSize, bold: key === 'label' }));
    return Math.max(measureText(title, { size: headSize, bold: true }), ...texts) + cellMargin;
  });
  const neededWidth = needed.reduce((sum, width) => sum + width, 0);
  // Either the scale or the spare room changes, not both. With 200 available, four columns that
  // need 160 keep scale 1 and get 10 more each; if they need 250, the scale is 0.8 and the spare
  // 0.
  const scale = Math.min(1, available / neededWidth);
  const spare = Math.max(0, available - neededWidth) / columns.length;
  let edge = left;
  const placed = columns.map((column, i) => {
    const columnLeft = edge;
    // Each column starts where the one before ends, and the last ends at left + available in both
    // cases.
    edge += needed[i]! * scale + spare;
    return { ...column, left: columnLeft, right: edge };
  });
  return { placed, scale, spare };
}

function renderTable(
  columns: readonly PanelColumn[],
  lines: readonly TableLine[],
  { x, y: top, width }: SheetArea,
): string {
  const { placed, scale, spare } = placeColumns(columns, lines, x + 5, width - 10);
  // Half the spare room goes to either side of the text. Numbers end at a common right edge so
  // that their digits line up; titles pass through here too and so follow their column.
  const renderCell = (column: PlacedColumn, baseline: number, text: string, style: SheetTextStyle) =>
    isNumberColumn(column.key)
      ? renderText(column.right - 2 - spare / 2, baseline, text, { ...style, anchor: 'end' })
      : renderText(column.left + 1 + spare / 2, baseline, text, style);
  const headStyle = { size: headSize * scale, bold: true, fill: palette.soft };
  const firstRow = top + panelMeasures.tableHead;
  const headBottom = firstRow - 1;
  return [
    renderBox(x, top + 1, width, headBottom - top - 1, { fill: palette.fill }),
    ...placed.map((column) => renderCell(column, top + 9, column.title, headStyle)),
    renderLine(x, headBottom, x + width, headBottom, { stroke: palette.ink, strokeWidth: 0.8 }),
    ...lines.map((line, i) => {
      // Row height doesn't follow the scale: a table set smaller has smaller letters but as many
      // rows to the panel.
      const lineTop = firstRow + i * panelMeasures.row;
      const baseline = lineTop + 6.6;
      const stripe = i % 2 ? renderBox(x, lineTop, width, panelMeasures.row, { fill: '#f4f6f8' }) : '';
      if (line.kind === 'gap') {
        const style = { size: 6, italic: true, anchor: 'middle', fill: palette.ink } as const;
        return stripe + renderText(x + width / 2, baseline, line.note, style);
      }
      const cells = placed.map((column) =>
        renderCell(column, baseline, line.row[column.key], {
          size: cellSize * scale,
          bold: column.key === 'label',
          fill: palette.ink,
        }),
      );
      return stripe + cells.join('');
    }),
  ].join('');
}

const summaryCaption = { size: 6, fill: palette.soft };

function renderSummary(vertexCount: number, figures: SheetFigures, { x, y, width }: SheetArea): string {
  const lines: [caption: string, value: string][] = [
    ['VÉRTICES', String(vertexCount)],
    ['ÁREA', figures.area],
    ['PERÍMETRO', figures.perimeter],
    ['EXTENSÃO E', figures.extentE],
    ['EXTENSÃO N', figures.extentN],
    ['AZ. MAIOR LADO', figures.longestSideAzimuth],
  ];
  const captionStyle = { ...summaryCaption, bold: true };
  return lines
    .map(([caption, value], i) => {
      const baseline = y + 16 + 13 * i;
      // The 24 is a margin of 8 at both ends and 8 between caption and value: a width of 150 and a
      // caption of 50 leave 76. The lower bound of 40 holds even where the caption leaves less.
      const valueWidth = clampValue(width - 24 - measureText(caption, captionStyle), 40, width);
      return (
        renderText(x + 8, baseline, caption, captionStyle) +
        renderTextWithin(x + width - 8, baseline, value, valueWidth, {
          size: 7.5,
          anchor: 'end',
          fill: palette.ink,
        })
      );
    })
    .join('');
}

function renderShortSummary(
  vertexCount: number,
  { area, perimeter }: SheetFigures,
  { x, y, width }: SheetArea,
): string {
  const countStyle = { size: 7, bold: true, fill: palette.ink };
  return [
    renderText(x + 8, y + 16, `${vertexCount} vértices`, countStyle),
    renderTextWithin(x + 8, y + 29, `Área ${area}`, width - 16, summaryCaption),
    renderTextWithin(x + 8, y + 40, `Perím. ${perimeter}`, width - 16, summaryCaption),
  ].join('');
}
