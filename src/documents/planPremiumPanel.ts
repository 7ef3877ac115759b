/*
 * Builds the side panel of the themed plan as one SVG string, stacking the coordinate table, the
 * technical cards and the location picture. The table comes first, because its lower edge decides
 * where the cards and the picture begin. The picture gets whatever height is left and is dropped
 * when that is too little, so a long table costs the picture and not the technical data.
 */
import {
  formatArea,
  formatCoordinateSystemLabel,
  formatDistance,
  formatTextOrDash,
  missingMark,
} from '../core/format';
import type { LonLatBox } from '../core/webMercator';
import { isImageDataUrl } from '../print/companyIdentity';
import { renderOutlinedText, renderText, renderTextWithin } from '../print/sheetText';
import { coordinateColumnsWidth, renderCoordinateTable } from './coordinateColumns';
import { fitGroundPicture, renderPictureCredit } from './groundPicture';
import { clampValue, computeMarkerScale, premiumPlanLayout as page } from './planGeometry';
import { listVertexLabels, type PlanSheetContext } from './planSheetContext';
import { renderBox, renderCircle, renderImage, renderPath } from './sheetShapes';

/** More rows would push the technical data out of the panel. */
const mostTableRows = 49;
/**
 * Up to 49 vertices are all listed. From 50 on the table shows 48 and a note names the rest, so
 * the note covers at least two vertices.
 */
const cappedTableRows = 48;
const bottom = page.drawingY + page.drawingHeight;

/** Table of coordinates, technical data and picture of the place, from top to bottom. */
export function renderSidePanel(
  context: PlanSheetContext,
  locationImage: string | undefined,
  locationExtent: LonLatBox | undefined,
): string {
  const { t } = context;
  const { sidePanelX: x, sidePanelWidth: width, drawingY: top } = page;
  const table = renderVertexTable(context);
  // The cards start 24 below the table and take 3 * 36 + 30 = 138 units, so they end at 162 and 12
  // units stay free above the picture. Another row of cards needs a larger number here.
  const insetTop = table.bottom + 174;
  // Below 72 units of height the picture is left out. This also covers a table so long that the
  // cards had to move up: the height is negative then, so the picture can't land on them.
  const insetBottom = bottom - 6;
  return [
    renderBox(x, top, width, page.drawingHeight, { fill: '#ffffff', stroke: t.primary, strokeWidth: 0.8 }),
    renderBox(x, top, width, 22, { fill: t.primary }),
    renderText(x + width / 2, top + 15, 'QUADRO DE COORDENADAS', {
      size: 9,
      bold: true,
      letterSpacing: 1.2,
      anchor: 'middle',
      fill: '#ffffff',
    }),
    table.svg,
    renderTechnicalCards(context, table.bottom),
    isImageDataUrl(locationImage) && locationExtent && insetBottom - insetTop >= 72
      ? renderLocationInset(locationImage, locationExtent, context, insetTop, insetBottom)
      : '',
  ].join('');
}

/**
 * Returns the lower edge along with the drawing, because the caller places everything else in the
 * panel from it.
 */
function renderVertexTable({ polygon, t }: PlanSheetContext): { svg: string; bottom: number } {
  const { vertices, preserveNames } = polygon;
  const count = vertices.length <= mostTableRows ? vertices.length : cappedTableRows;
  // The extra one in the divisor stands for the head, so the table aims at 52% of the drawing's
  // height, with rows held between 8 and 14. At 14, four vertices take 16 + 4 * 14 = 72 units.
  const rowHeight = clampValue((page.drawingHeight * 0.52) / (count + 1), 8, 14);
  // Names kept from the survey get twice the room of the short numbered ones.
  const nameWidth = preserveNames ? 56 : 28;
  const width = nameWidth + coordinateColumnsWidth;
  const left = page.sidePanelX + (page.sidePanelWidth - width) / 2;
  const top = page.drawingY + 26;
  const headHeight = rowHeight + 2;
  const tableBottom = top + headHeight + count * rowHeight;
  // The index count is the first vertex without a row: with 60 vertices labelled P1 to P60, the
  // note reads from P49 to P60.
  const labels = listVertexLabels(polygon);
  const colors = { head: t.primary, stripe: t.soft, name: t.primary, number: t.ink };
  const svg = [
    renderCoordinateTable(polygon, { left, top, nameWidth, headHeight, rowHeight, count, colors }),
    count < vertices.length
      ? renderTextWithin(
          left + width / 2,
          tableBottom + 6.5,
          `${labels[count]} a ${labels[vertices.length - 1]}: ver apêndice de coordenadas`,
          width,
          { size: 6.2, anchor: 'middle', fill: t.ink },
        )
      : '',
  ].join('');
  // The edge of the last row, without the note 6.5 below it. The heading of the cards stands 15
  // below this edge and so clears the note.
  return { svg, bottom: tableBottom };
}

const cardRows = 4;
const cardPitch = 36;
const cardHeight = 30;
/**
 * The lowest start at which four rows still end 6 units above the drawing's lower edge. Seven
 * cards in two columns need those four rows, and a ninth card would need cardRows raised.
 */
const lowestCardsTop = bottom - 6 - (cardRows - 1) * cardPitch - cardHeight;

function renderTechnicalCards(context: PlanSheetContext, tableBottom: number): string {
  const { polygon, t, projection, coordSystem } = context;
  const { utm, scaleFactor, convergence } = projection;
  // Cuts the label at its first slash, so "A / B" becomes "A"; the zone is added separately from
  // the projection.
  const datum = formatCoordinateSystemLabel(coordSystem).replace(/\/.*/, '').trim();
  const cards: [caption: string, value: string][] = [
    ['ÁREA', formatArea(polygon.area)],
    ['PERÍMETRO', formatDistance(polygon.perimeter)],
    ['Nº DE VÉRTICES', String(polygon.vertices.length)],
    ['FATOR DE ESCALA (K)', scaleFactor],
    ['CONVERGÊNCIA (γ)', convergence],
    ['MERIDIANO CENTRAL', utm ? `${utm.meridian}°` : missingMark],
    ['DATUM / FUSO', utm ? `${datum} · ${utm.zone}` : formatTextOrDash(datum)],
  ];
  const left = page.sidePanelX + 6;
  const width = 148;
  // Follows the table until the last row of cards would leave the panel, then stays at the limit.
  const top = Math.min(tableBottom + 24, lowestCardsTop);
  return [
    renderText(left, tableBottom + 15, 'DADOS TÉCNICOS', {
      size: 7,
      bold: true,
      letterSpacing: 0.5,
      fill: t.muted,
    }),
    ...cards.map(([caption, value], i) => {
      // Cards fill from left to right, then downwards: card 3 stands in the second column, 154 to
      // the right, and in the second row, 36 down.
      const x = left + (i % 2) * (width + 6);
      const y = top + Math.floor(i / 2) * cardPitch;
      return [
        renderBox(x, y, width, cardHeight, { fill: t.soft, radius: 4 }),
        renderBox(x, y, width, 2.4, { fill: t.accent }),
        renderText(x + 7, y + 13, caption, { size: 6, bold: true, letterSpacing: 0.3, fill: t.muted }),
        renderTextWithin(x + 7, y + 25, value, width - 14, { size: 9.5, bold: true, fill: t.primary }),
      ].join('');
    }),
  ].join('');
}

/** More dots than this would only make the outline on the small picture thicker. */
const mostDots = 200;

/**
 * Shows wherever the picture does not fill its window, and outlines the N of the small north mark.
 */
const locationGround = '#16324f';

/** The satellite picture with the perimeter where it lies on the ground, in the side panel. */
export function renderLocationInset(
  imageDataUrl: string,
  extent: LonLatBox,
  { polygon, t, coordSystem }: PlanSheetContext,
  top: number,
  bottom: number,
): string {
  const { sidePanelX: left, sidePanelWidth: width } = page;
  const height = bottom - top;
  // Lies 3 units inside the clipped window on all four sides, below the title bar.
  const area = { x: left + 4, y: top + 19, width: width - 8, height: height - 23 };
  // The picture's rectangle and the perimeter's points come from the same fit. The image is
  // stretched to exactly that rectangle, otherwise the perimeter would no longer lie on the right
  // ground.
  const { picture, points } = fitGroundPicture(extent, polygon, coordSystem, area);
  const dotScale = computeMarkerScale(points, 4);
  const arrowhead = [
    { x: 0, y: -4.5 },
    { x: -2, y: 2.5 },
    { x: 0, y: 1 },
    { x: 2, y: 2.5 },
  ];
  // Used for both the clip and the ground colour, so the two can't drift apart.
  const pictureArea = `x="${left + 1}" y="${top + 16}" width="${width - 2}" height="${height - 17}" rx="3"`;
  // The title bar is rounded on all corners, so a square strip over its lower 7 units makes the
  // bottom edge straight and leaves the upper corners round.
  return [
    renderBox(left, top, width, height, { fill: '#ffffff', stroke: t.primary, strokeWidth: 0.8, radius: 5 }),
    renderBox(left, top, width, 15, { fill: t.primary, radius: 5 }),
    renderBox(left, top + 8, width, 7, { fill: t.primary }),
    renderText(left + width / 2, top + 10.5, 'QUADRO DE LOCALIZAÇÃO', {
      size: 7.5,
      bold: true,
      letterSpacing: 0.8,
      anchor: 'middle',
      fill: '#ffffff',
    }),
    `<clipPath id="premLocClip"><rect ${pictureArea}/></clipPath>`,
    '<g clip-path="url(#premLocClip)">',
    `<rect ${pictureArea} fill="${locationGround}"/>`,
    renderImage(imageDataUrl, picture.x, picture.y, picture.width, picture.height, 'stretch'),
    renderPath(points, { fill: t.accent, fillOpacity: 0.18 }),
    renderPath(points, { stroke: '#ffe08a', strokeWidth: 1.4, roundJoins: true }),
    ...(points.length > mostDots ? [] : points).map(({ x, y }) =>
      renderCircle(x, y, 1.5 * dotScale, { fill: t.accent, stroke: '#ffffff', strokeWidth: 0.5 }),
    ),
    renderPictureCredit(left + width - 2, bottom - 1),
    '</g>',
    `<g transform="translate(${left + width - 13} ${top + 34})">`,
    renderCircle(0, 0, 6.5, { fill: '#ffffff', stroke: t.primary, strokeWidth: 0.5, opacity: 0.88 }),
    renderPath(arrowhead, { fill: t.primary }),
    renderOutlinedText(
      0,
      -8.2,
      'N',
      { size: 7, bold: true, anchor: 'middle', fill: '#ffffff' },
      { color: locationGround, width: 1.2 },
    ),
    '</g>',
  ].join('');
}
