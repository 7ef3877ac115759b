/*
 * Draws the SIGEF plan's coordinate panel as one string, from a box and a mode settled beforehand.
 * A title band and a footer frame the body, and the mode decides whether the body is a table or a
 * short list of figures. Both kinds of table take the same path: the texts are measured, the
 * columns fitted to the width, then the lines drawn one below the other. The body's height is not
 * checked while drawing. Everything steps down by panelMeasures, the numbers that also sized the
 * box in placeCoordinatePanel, so drawing and placing have to change together.
 */
import { clampValue } from '../../../core/numbers';
import { measureText } from '../../../print/measureText';
import { renderText, renderTextWithin, type SheetTextStyle } from '../../../print/sheetText';
import { areaOfBox } from '../../labels/labelBoxes';
import { type Backdrop, planSheetPalette as palette, sheetTableColors } from '../planColors';
import { bottomOf, rightOf, type SheetArea } from '../planGeometry';
import { renderBox, renderLine } from '../sheetShapes';
import { renderPanelRule, renderTablePanel } from '../upright/uprightSheet';
import { type CoordinatePanel, panelMeasures } from './sigefPanelPlace';
import { isNumberColumn, type PlanSheetVertexRow, type SheetFigures } from './sigefVertexRows';

/**
 * The rows matter in every mode, if only for their number in the title. The figures go to the
 * footer of a full table and to both summaries.
 */
interface PanelContent {
  rows: readonly PlanSheetVertexRow[];
  figures: SheetFigures;
  /** The sheets after the first hold the whole table. */
  sheetCount: number;
}

const shadowOpacity: Record<Backdrop, number> = { paper: 0.15, picture: 0.26 };

/** From the panel's sides to its texts. */
const inset = 8;
/** In the title's line, for the number of vertices. */
const countRoom = 28;

/** The coordinates of the vertices, or as much of them as the panel has room for. */
export function renderCoordinatePanel(
  panel: CoordinatePanel,
  content: PanelContent,
  backdrop: Backdrop,
): string {
  const area = areaOfBox(panel.box);
  const { x, y, width } = area;
  const bodyTop = y + panelMeasures.header;
  // Counted up from the bottom edge, so the spare height that placeCoordinatePanel may leave, up
  // to 8, falls between the body and the footer.
  const footerTop = bottomOf(area) - panelMeasures.footer;
  const titleBaseline = y + 11;
  // The count stands at the right end of the same line, so its room is taken off first: a panel
  // 140 wide leaves 140 - 16 - 28 = 96 for the title.
  const titleWidth = width - 2 * inset - countRoom;
  const titleStyle = { size: 7.5, bold: true, letterSpacing: 1, fill: palette.white };
  const countStyle = { size: 6.5, anchor: 'end', fill: sheetTableColors.onBand } as const;
  const footerStyle = { size: 5.5, fill: palette.soft };
  return renderTablePanel(
    { area, clipId: 'sigefPanel', groundOpacity: 0.97, shadowOpacity: shadowOpacity[backdrop] },
    [
      renderBox(x, y, width, panelMeasures.header, { fill: palette.band }),
      renderTextWithin(x + inset, titleBaseline, 'COORDENADAS DOS VÉRTICES', titleWidth, titleStyle),
      renderText(rightOf(area) - inset, titleBaseline, `n=${content.rows.length}`, countStyle),
      renderPanelRule(area, bodyTop),
      renderBody(panel, content, { x, y: bodyTop, width, height: footerTop - bodyTop }),
      renderBox(x, footerTop, width, panelMeasures.footer, { fill: sheetTableColors.foot }),
      renderTextWithin(x + 5, bottomOf(area) - 4, describeRest(panel, content), width - 10, footerStyle),
    ],
  );
}

/** What the panel itself doesn't show. */
function describeRest({ mode }: CoordinatePanel, content: PanelContent): string {
  const { area, perimeter } = content.figures;
  // Only a full table leaves nothing out, so its footer is free for the totals. The other modes
  // point to the sheets that hold the whole table.
  return mode === 'full'
    ? `Área ${area} · Perím ${perimeter}`
    : `Tabela completa: Fl. ${nameTableSheets(content)}`;
}

/** The numbers of the sheets with the whole table: "02", or "02–05". */
function nameTableSheets({ sheetCount }: PanelContent): string {
  // The count includes the first sheet, so the table starts on 02: with 2 sheets it is "02" alone,
  // with 12 it is "02–12".
  return sheetCount > 2 ? `02–${String(sheetCount).padStart(2, '0')}` : '02';
}

function renderBody(panel: CoordinatePanel, content: PanelContent, body: SheetArea): string {
  const { rows, figures } = content;
  // There is no default case: with strict checks, a new mode without a branch fails to compile
  // here. The switch also narrows the panel, which has a lineCount in compact mode only.
  switch (panel.mode) {
    case 'full':
      return renderPanelTable(fullColumns, rows.map(toLine), body);
    case 'compact':
      return renderPanelTable(compactColumns, pickLines(content, panel.lineCount), body);
    case 'summary':
      return renderSummary(rows.length, figures, body);
    case 'mini':
      return renderShortSummary(rows.length, figures, body);
  }
}

function pickLines(content: PanelContent, lineCount: number): TableLine[] {
  const { rows } = content;
  if (rows.length <= lineCount) return rows.map(toLine);
  // Once rows are left out, lineCount is odd and one line goes to the note, so this is a whole
  // number. Compact mode needs room for 6 rows, which gives at least 5 lines and 2 vertices at
  // each end. It must not reach 0, since slice(-0) would return all the rows.
  const shownAtEnds = (lineCount - 1) / 2;
  // With 20 rows and 7 lines, 3 stay at each end and the note says +14.
  const note = `… +${rows.length - 2 * shownAtEnds} → Fl. ${nameTableSheets(content)} …`;
  return [
    ...rows.slice(0, shownAtEnds).map(toLine),
    { kind: 'gap', note },
    ...rows.slice(-shownAtEnds).map(toLine),
  ];
}

/** Where figures stand in the place of a table. */
const figureBaseline = (bodyTop: number, line: number) =>
  bodyTop + panelMeasures.firstFigure + panelMeasures.figure * line;

/**
 * Shared by both summaries; the longer one makes its own bold copy.
 */
const summaryCaption = { size: 6, fill: palette.soft };

function renderSummary(vertexCount: number, figures: SheetFigures, { x, y, width }: SheetArea): string {
  // Six lines, the number that figureHeights.summary is measured for. One more would need that
  // height changed too.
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
      const baseline = figureBaseline(y, i);
      // The value gets what the caption leaves after three insets: one at each side and one
      // between the two. With a width of 150 and a caption of 40 that is 150 - 24 - 40 = 86. It
      // never drops below 40, however long the caption is.
      const valueWidth = clampValue(width - 3 * inset - measureText(caption, captionStyle), 40, width);
      return (
        renderText(x + inset, baseline, caption, captionStyle) +
        renderTextWithin(x + width - inset, baseline, value, valueWidth, {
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
  // Caption and value are one text here, so only the insets at the sides come off. The three lines
  // below match figureHeights.mini.
  const textWidth = width - 2 * inset;
  return [
    renderText(x + inset, figureBaseline(y, 0), `${vertexCount} vértices`, countStyle),
    renderTextWithin(x + inset, figureBaseline(y, 1), `Área ${area}`, textWidth, summaryCaption),
    renderTextWithin(x + inset, figureBaseline(y, 2), `Perím. ${perimeter}`, textWidth, summaryCaption),
  ].join('');
}

/** A vertex, or the note that stands for those left out in the middle. */
export type TableLine = { kind: 'vertex'; row: PlanSheetVertexRow } | { kind: 'gap'; note: string };

export const toLine = (row: PlanSheetVertexRow): TableLine => ({ kind: 'vertex', row });

/**
 * The key does more than find the cell's text: it also sets the side the text is aligned to and
 * whether it is bold.
 */
interface PanelColumn {
  title: string;
  key: keyof PlanSheetVertexRow;
}

export const fullColumns: readonly PanelColumn[] = [
  { title: 'Vért', key: 'label' },
  { title: 'Azimute', key: 'azi' },
  { title: 'Dist', key: 'dist' },
  { title: 'Lat', key: 'lat' },
  { title: 'Lon', key: 'lon' },
  { title: 'E', key: 'e' },
  { title: 'N', key: 'nn' },
  { title: 'Z', key: 'z' },
];
export const compactColumns: readonly PanelColumn[] = [
  { title: 'Vért', key: 'label' },
  { title: 'E (m)', key: 'e' },
  { title: 'N (m)', key: 'nn' },
  { title: 'Dist', key: 'dist' },
];

const headSize = 6;
const cellSize = 6.2;
/**
 * Covers the 1 at the left and the 2 at the right that renderCell keeps between a text and its
 * column's edges.
 */
const cellMargin = 3;

interface PlacedColumn extends PanelColumn {
  left: number;
  right: number;
}

/** The panel's table, with columns as wide as their texts. */
export function renderPanelTable(
  columns: readonly PanelColumn[],
  lines: readonly TableLine[],
  { x, y: top, width }: SheetArea,
): string {
  const { placed, scale, spare } = fitColumnsToPanel(columns, lines, x + 5, width - 10);
  // Half of the spare width goes on either side of the text, so a roomy column doesn't push its
  // text against one edge. Titles pass through here as well and line up with their cells.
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
      const lineTop = firstRow + i * panelMeasures.row;
      const baseline = lineTop + 6.6;
      // Goes by the line's place in the panel, so the note counts as a line too. It comes first in
      // the returned string to lie behind the texts.
      const stripe =
        i % 2 ? renderBox(x, lineTop, width, panelMeasures.row, { fill: sheetTableColors.stripe }) : '';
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

/** Each column gets what its texts need and a share of the rest; a table too wide for the panel is set smaller. */
function fitColumnsToPanel(
  columns: readonly PanelColumn[],
  lines: readonly TableLine[],
  left: number,
  available: number,
): { placed: PlacedColumn[]; scale: number; spare: number } {
  // The note is centred across the whole panel, so its length must not widen a column.
  const rows = lines.flatMap((line) => (line.kind === 'vertex' ? [line.row] : []));
  const needed = columns.map(({ title, key }) => {
    // Size and weight have to match those the cells are drawn with, or the texts would not fit
    // their columns.
    const texts = rows.map((row) => measureText(row[key], { size: cellSize, bold: key === 'label' }));
    return Math.max(measureText(title, { size: headSize, bold: true }), ...texts) + cellMargin;
  });
  const neededWidth = needed.reduce((sum, width) => sum + width, 0);
  const scale = Math.min(1, available / neededWidth);
  // Either this or the scale takes effect, not both. With 328 available, 8 columns that need 288
  // get 5 more each at scale 1; if they need 400, the scale is 0.82 and nothing is spare.
  const spare = Math.max(0, available - neededWidth) / columns.length;
  let edge = left;
  const placed = columns.map((column, i) => {
    const columnLeft = edge;
    // Each column starts where the one before ends, and the last one ends at left + available.
    edge += needed[i]! * scale + spare;
    return { ...column, left: columnLeft, right: edge };
  });
  return { placed, scale, spare };
}
