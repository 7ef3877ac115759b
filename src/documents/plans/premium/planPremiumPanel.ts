import { clampValue } from '../../../core/clampValue';
import { formatArea, formatDistance } from '../../../core/format';
import { missingMark } from '../../../core/formatText';
import type { MemorialModel } from '../../../core/records';
import { nameHeights } from '../../../core/vertexHeights';
import type { LonLatBox } from '../../../core/webMercator';
import { isImageDataUrl } from '../../../print/reportFacts';
import { renderText, renderTextWithin } from '../../../print/sheetText';
import { referToAppendix } from '../coordinateAppendix';
import { coordinateColumnsWidth, renderCoordinateTable } from '../coordinateTable';
import { white } from '../planColors';
import { premiumPlanAreas } from '../planLayout';
import type { PlanSheetContext } from '../planSheetContext';
import { bottomOf, middleOf } from '../sheetArea';
import { renderArea, renderBox } from '../sheetShapes';
import { nameDatum } from '../upright/sheetSystem';
import { renderLocationInset } from './planPremiumLocation';

const { sidePanel: panel } = premiumPlanAreas;
const titleHeight = 22;
const padding = 6;
const contentBottom = bottomOf(panel) - padding;

const cardsPerRow = 2;
const cardRows = 4;
const cardGap = 6;
const cardsWidth = panel.width - 2 * padding;
const card = { width: (cardsWidth + cardGap) / cardsPerRow - cardGap, height: 30, gap: cardGap };
const cardPitch = card.height + card.gap;
const cardsHeight = cardRows * cardPitch - card.gap;
/** Between the table and the cards, for the cards' title. */
const cardsTitleRoom = { usual: 24, least: 18 };

const tableTop = panel.y + titleHeight + 4;
const rowHeights = { least: 8, most: 14 };
const tableRoom = contentBottom - cardsHeight - cardsTitleRoom.least - tableTop;
const headHeightOf = (rowHeight: number) => rowHeight + 2;
/** The lowest rows that fit above the cards. */
const mostTableRows = Math.floor((tableRoom - headHeightOf(rowHeights.least)) / rowHeights.least);
/** What the table's rows take of the panel's height where they have a choice. */
const tableShare = 0.52;
/** Of a plan without an appendix: never more than the table holds, whose note refers to the appendix for the rest. */
const mostVerticesWithoutAppendix = 38;

export const hasAppendix = ({ vertices }: MemorialModel) => vertices.length > mostVerticesWithoutAppendix;

const lowestLocation = 72;

/** Table of coordinates, technical data and picture of the place, from top to bottom. */
export function renderSidePanel(
  context: PlanSheetContext,
  locationImage: string | undefined,
  locationExtent: LonLatBox | undefined,
): string {
  const { t: theme } = context;
  const table = renderVertexTable(context);
  const cardsTop = Math.min(table.bottom + cardsTitleRoom.usual, contentBottom - cardsHeight);
  const locationTop = cardsTop + cardsHeight + 12;
  return [
    renderArea(panel, { fill: white, stroke: theme.primary, strokeWidth: 0.8 }),
    renderBox(panel.x, panel.y, panel.width, titleHeight, { fill: theme.primary }),
    renderText(middleOf(panel).x, panel.y + 15, 'QUADRO DE COORDENADAS', {
      size: 9,
      bold: true,
      letterSpacing: 1.2,
      anchor: 'middle',
      fill: white,
    }),
    table.svg,
    renderText(panel.x + padding, table.bottom + 15, 'DADOS TÉCNICOS', {
      size: 7,
      bold: true,
      letterSpacing: 0.5,
      fill: theme.muted,
    }),
    renderTechnicalCards(context, cardsTop),
    isImageDataUrl(locationImage) && locationExtent && contentBottom - locationTop >= lowestLocation
      ? renderLocationInset(locationImage, locationExtent, context, locationTop, contentBottom)
      : '',
  ].join('');
}

function renderVertexTable({ polygon, t: theme }: PlanSheetContext): { svg: string; bottom: number } {
  const { vertices, preserveNames } = polygon;
  // A table that is cut off has a note where its last row would stand.
  const count = vertices.length <= mostTableRows ? vertices.length : mostTableRows - 1;
  const rowHeight = clampValue((panel.height * tableShare) / (count + 1), rowHeights.least, rowHeights.most);
  const headHeight = headHeightOf(rowHeight);
  const nameWidth = preserveNames ? 56 : 28;
  const width = nameWidth + coordinateColumnsWidth;
  const left = panel.x + (panel.width - width) / 2;
  const bottom = tableTop + headHeight + count * rowHeight;
  const colors = { head: theme.primary, stripe: theme.soft, name: theme.primary, number: theme.ink };
  const table = { left, top: tableTop, nameWidth, headHeight, rowHeight, count, colors };
  const noteStyle = { size: 6.2, anchor: 'middle', fill: theme.ink } as const;
  const svg = [
    renderCoordinateTable(polygon, table),
    count < vertices.length
      ? renderTextWithin(left + width / 2, bottom + 6.5, referToAppendix(polygon, count), width, noteStyle)
      : '',
  ].join('');
  return { svg, bottom };
}

function renderTechnicalCards(context: PlanSheetContext, top: number): string {
  const { t: theme } = context;
  const captionStyle = { size: 6, bold: true, letterSpacing: 0.3, fill: theme.muted };
  const valueStyle = { size: 9.5, bold: true, fill: theme.primary };
  return listTechnicalData(context)
    .map(([caption, value], i) => {
      const x = panel.x + padding + (i % cardsPerRow) * (card.width + card.gap);
      const y = top + Math.floor(i / cardsPerRow) * cardPitch;
      return [
        renderBox(x, y, card.width, card.height, { fill: theme.soft, radius: 4 }),
        renderBox(x, y, card.width, 2.4, { fill: theme.accent }),
        renderText(x + 7, y + 13, caption, captionStyle),
        renderTextWithin(x + 7, y + 25, value, card.width - 14, valueStyle),
      ].join('');
    })
    .join('');
}

function listTechnicalData({
  polygon,
  projection: { utm, scaleFactor, convergence },
  coordSystem,
}: PlanSheetContext): [caption: string, value: string][] {
  const datum = nameDatum(coordSystem);
  const heights = nameHeights(polygon.vertices);
  return [
    ['ÁREA', formatArea(polygon.area)],
    ['PERÍMETRO', formatDistance(polygon.perimeter)],
    ['Nº DE VÉRTICES', String(polygon.vertices.length)],
    ['FATOR DE ESCALA (K)', scaleFactor],
    ['CONVERGÊNCIA (γ)', convergence],
    ['MERIDIANO CENTRAL', utm ? `${utm.meridian}°` : missingMark],
    ['DATUM / FUSO', utm ? `${datum} · ${utm.zone}` : datum],
    ...(heights
      ? [['ALTITUDES', heights.replace(/^./, (first) => first.toUpperCase())] satisfies [string, string]]
      : []),
  ];
}
