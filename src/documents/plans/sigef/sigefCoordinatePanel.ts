import { clampValue } from '../../../core/clampValue';
import { measureText } from '../../../print/measureText';
import { renderText, renderTextWithin } from '../../../print/sheetText';
import { planSheetPalette as palette, sheetTableColors } from '../planColors';
import { areaOfBox, bottomOf, rightOf, type SheetArea } from '../sheetArea';
import { renderBox } from '../sheetShapes';
import type { Backdrop } from '../upright/sheetBackground';
import { renderPanelRule, renderTablePanel } from '../upright/tablePanel';
import { type CoordinatePanel, panelMeasures } from './sigefPanelPlace';
import { compactColumns, fullColumns, renderPanelTable, type TableLine, toLine } from './sigefPanelTable';
import type { PlanSheetVertexRow, SheetFigures } from './sigefVertexRows';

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
  const footerTop = bottomOf(area) - panelMeasures.footer;
  const titleBaseline = y + 11;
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

/** The numbers of the sheets with the whole table: "02", or "02–05". */
function nameTableSheets({ sheetCount }: PanelContent): string {
  return sheetCount > 2 ? `02–${String(sheetCount).padStart(2, '0')}` : '02';
}

/** What the panel itself doesn't show. */
function describeRest({ mode }: CoordinatePanel, content: PanelContent): string {
  const { area, perimeter } = content.figures;
  return mode === 'full'
    ? `Área ${area} · Perím ${perimeter}`
    : `Tabela completa: Fl. ${nameTableSheets(content)}`;
}

function renderBody(panel: CoordinatePanel, content: PanelContent, body: SheetArea): string {
  const { rows, figures } = content;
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
  const shownAtEnds = (lineCount - 1) / 2;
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
      const baseline = figureBaseline(y, i);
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
  const textWidth = width - 2 * inset;
  return [
    renderText(x + inset, figureBaseline(y, 0), `${vertexCount} vértices`, countStyle),
    renderTextWithin(x + inset, figureBaseline(y, 1), `Área ${area}`, textWidth, summaryCaption),
    renderTextWithin(x + inset, figureBaseline(y, 2), `Perím. ${perimeter}`, textWidth, summaryCaption),
  ].join('');
}
