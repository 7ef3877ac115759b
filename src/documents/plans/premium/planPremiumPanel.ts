/*
 * Lays out the side panel from top to bottom: coordinate table, technical cards and, if enough
 * room is left, the location picture. The fixed sizes are worked out at load by counting back from
 * the panel's bottom, which reserves the cards' height first and gives the table's row limit from
 * the rest. On a call, renderVertexTable comes first because the bottom it returns decides where
 * the cards start, and the cards decide where the picture starts. hasAppendix has a limit of its
 * own that must agree with the table's.
 */
import { formatArea, formatDistance } from '../../../core/format/format';
import { missingMark } from '../../../core/format/formatText';
import { clampValue } from '../../../core/numbers';
import type { LonLatBox, MemorialModel } from '../../../core/records';
import { nameHeights } from '../../../core/survey/vertexHeights';
import { isImageDataUrl } from '../../../print/reportFacts';
import { renderOutlinedText, renderText, renderTextWithin } from '../../../print/sheetText';
import { referToAppendix } from '../coordinateAppendix';
import { coordinateColumnsWidth, renderCoordinateTable } from '../coordinateTable';
import { fitGroundPicture, renderPictureCredit } from '../groundPicture';
import { white } from '../planColors';
import { bottomOf, computeMarkerScale, insetArea, middleOf, rightOf } from '../planGeometry';
import { premiumPlanAreas } from '../planLayout';
import type { PlanSheetContext } from '../planParts';
import { renderArea, renderBox, renderCircle, renderClipped, renderImage, renderPath } from '../sheetShapes';
import { nameDatum } from '../upright/sheetGround';

const { sidePanel: panel } = premiumPlanAreas;
const titleHeight = 22;
const padding = 6;
const contentBottom = bottomOf(panel) - padding;

const cardsPerRow = 2;
const cardRows = 4;
const cardGap = 6;
const cardsWidth = panel.width - 2 * padding;
/**
 * Adding one gap before dividing makes up for the last card having none after it: with 200 for the
 * cards, (200 + 6) / 2 - 6 = 97, and 97 + 6 + 97 = 200.
 */
const card = { width: (cardsWidth + cardGap) / cardsPerRow - cardGap, height: 30, gap: cardGap };
const cardPitch = card.height + card.gap;
/**
 * Four rows of 36 less the last gap make 138. Eight cards are the most that fit; a ninth would
 * start a fifth row below the reserved room.
 */
const cardsHeight = cardRows * cardPitch - card.gap;
/** Between the table and the cards, for the cards' title. */
const cardsTitleRoom = { usual: 24, least: 18 };

const tableTop = panel.y + titleHeight + 4;
const rowHeights = { least: 8, most: 14 };
/**
 * Counted with the least room for the cards' title, so this is the most the table may take, head
 * included. If it were 330, the lowest rows would give a head of 10 and (330 - 10) / 8 = 40 rows.
 */
const tableRoom = contentBottom - cardsHeight - cardsTitleRoom.least - tableTop;
const headHeightOf = (rowHeight: number) => rowHeight + 2;
/** The lowest rows that fit above the cards. */
const mostTableRows = Math.floor((tableRoom - headHeightOf(rowHeights.least)) / rowHeights.least);
/** What the table's rows take of the panel's height where they have a choice. */
const tableShare = 0.52;
/** Of a plan without an appendix: never more than the table holds, whose note refers to the appendix for the rest. */
const mostVerticesWithoutAppendix = 38;

/**
 * A plan with 38 vertices has no appendix, one with 39 has. The limit is a plain number, so after
 * a change to the panel, card or row sizes it has to be compared with mostTableRows again.
 */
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
  // After a short table the cards follow 24 below it; after a long one they are held at the
  // panel's bottom and their title gets less room. When they are held there, locationTop lies 12
  // below contentBottom, the height left is negative and the picture is left out.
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
  // If 40 rows fit, 40 vertices are all listed, but 41 give 39 rows and the note in place of the
  // fortieth.
  const { vertices, preserveNames } = polygon;
  // A table that is cut off has a note where its last row would stand.
  const count = vertices.length <= mostTableRows ? vertices.length : mostTableRows - 1;
  // The 1 added stands for the head. In a panel 600 high the share is 312: 23 rows get 312 / 24 =
  // 13, while 11 rows would get 26 and are held at 14.
  const rowHeight = clampValue((panel.height * tableShare) / (count + 1), rowHeights.least, rowHeights.most);
  const headHeight = headHeightOf(rowHeight);
  const nameWidth = preserveNames ? 56 : 28;
  const width = nameWidth + coordinateColumnsWidth;
  const left = panel.x + (panel.width - width) / 2;
  // Has to match what renderCoordinateTable draws from the same measures, as the note, the cards'
  // title and usually the cards are placed from it.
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
      // Cards fill the rows from left to right: the sixth, i = 5, goes to the second column of the
      // third row, 72 below top.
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

/**
 * Without utm the meridian's card shows missingMark and the datum stands without a zone. Without
 * heights the last card is left out, so there are seven or eight cards, within the four rows
 * reserved for them.
 */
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

const groundColor = '#16324f';
const insetTitleHeight = 15;
/** More dots than this would only make the outline on the small picture thicker. */
const mostDots = 200;

/** The satellite picture with the perimeter where it lies on the ground, in the side panel. */
export function renderLocationInset(
  imageDataUrl: string,
  extent: LonLatBox,
  { polygon, t: theme, coordSystem }: PlanSheetContext,
  top: number,
  bottom: number,
): string {
  const { x: left, width } = premiumPlanAreas.sidePanel;
  const frame = { x: left, y: top, width, height: bottom - top };
  const belowTitle = { ...frame, y: top + insetTitleHeight, height: frame.height - insetTitleHeight };
  const groundArea = { ...insetArea(belowTitle, 1), radius: 3 };
  const { picture, points } = fitGroundPicture(extent, polygon, coordSystem, insetArea(belowTitle, 4));
  const dotRadius = 1.5 * computeMarkerScale(points, 4);
  // Later pieces paint over earlier ones, so the order is ground colour, picture, tint, outline,
  // dots, credit. With 200 points the dots are still drawn, with 201 none are.
  return [
    renderArea(frame, { fill: white, stroke: theme.primary, strokeWidth: 0.8, radius: 5 }),
    // The title's band is round above and straight below.
    renderBox(left, top, width, insetTitleHeight, { fill: theme.primary, radius: 5 }),
    renderBox(left, top + insetTitleHeight - 7, width, 7, { fill: theme.primary }),
    renderText(left + width / 2, top + 10.5, 'QUADRO DE LOCALIZAÇÃO', {
      size: 7.5,
      bold: true,
      letterSpacing: 0.8,
      anchor: 'middle',
      fill: white,
    }),
    renderClipped('locationGround', groundArea, [
      renderArea(groundArea, { fill: groundColor }),
      renderImage(imageDataUrl, picture, 'stretch'),
      renderPath(points, { fill: theme.accent, fillOpacity: 0.18 }),
      renderPath(points, { stroke: '#ffe08a', strokeWidth: 1.4, roundJoins: true }),
      ...(points.length > mostDots ? [] : points).map(({ x, y }) =>
        renderCircle(x, y, dotRadius, { fill: theme.accent, stroke: white, strokeWidth: 0.5 }),
      ),
      renderPictureCredit(rightOf(frame) - 2, bottom - 1),
    ]),
    renderSmallNorthArrow(rightOf(frame) - 13, top + 34, theme.primary),
  ].join('');
}

function renderSmallNorthArrow(x: number, y: number, color: string): string {
  // The tip is 4.5 above the centre, the notch 1 below it and the wings 2.5 below, so the whole
  // head stays within the disc of radius 6.5.
  const arrowhead = [
    { x: 0, y: -4.5 },
    { x: -2, y: 2.5 },
    { x: 0, y: 1 },
    { x: 2, y: 2.5 },
  ];
  return [
    `<g transform="translate(${x} ${y})">`,
    renderCircle(0, 0, 6.5, { fill: white, stroke: color, strokeWidth: 0.5, opacity: 0.88 }),
    renderPath(arrowhead, { fill: color }),
    renderOutlinedText(
      0,
      -8.2,
      'N',
      { size: 7, bold: true, anchor: 'middle', fill: white },
      { color: groundColor, width: 1.2 },
    ),
    '</g>',
  ].join('');
}
