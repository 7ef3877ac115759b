import { formatArea, formatCoordinateSystemLabel, formatDecimal, formatDistance } from '../core/format';
import type { MemorialModel } from '../core/records';
import type { LonLatBox } from '../core/webMercator';
import { isImageDataUrl } from '../print/companyIdentity';
import { renderOutlinedText, renderText, renderTextWithin } from '../print/sheetText';
import { coordinateColumnsWidth, renderCoordinateTable } from './coordinateColumns';
import { fitGroundPicture, renderPictureCredit } from './groundPicture';
import { clampValue, classicPlanColors as colors, computeMarkerScale, type PagePoint } from './planGeometry';
import { bottomOf, rightOf, type SheetArea } from './sheetArea';
import { renderBox, renderCircle, renderImage, renderLine, renderPath, type ShapePaint } from './sheetShapes';
import { measureExtent, placeOnSheet, type SurveyExtent } from './surveyExtent';

export const panel = { x: 883, y: 68, width: 295, height: 638 } as const;
const panelMiddleX = panel.x + panel.width / 2;
const panelPaint = { fill: colors.white, stroke: colors.navy, strokeWidth: 0.8 } as const;
const titleHeight = 26;
const tableTop = panel.y + titleHeight + 10;
const tableHeaderHeight = 16;
const highestTableRow = 14;
const lowestTableRow = 8;
/** More vertices are listed in an appendix. */
export const maxTableRows = 43;
/** Leaves room for the survey's data below the table. */
const tallestTable = 344;

/** The panel beside the classic plan's drawing: table of coordinates, data of the survey, picture of the place. */
export function renderClassicPanel(
  polygon: MemorialModel,
  coordinateSystem: string,
  locationImage: string | undefined,
  locationExtent: LonLatBox | undefined,
): string[] {
  const division = dividePanel(polygon);
  const extent = measureExtent(polygon.vertices);
  const area = {
    x: panel.x + 10,
    y: division.locationTop + 16,
    width: panel.width - 20,
    height: locationBottom - division.locationTop - 16,
  };
  return [
    renderCoordinatePanel(polygon, formatCoordinateSystemLabel(coordinateSystem), division),
    renderLocation(
      division.locationTop,
      extent,
      isImageDataUrl(locationImage)
        ? renderLocationPicture(polygon, coordinateSystem, locationImage, locationExtent, area)
        : renderLocationSketch(polygon, extent, area),
    ),
  ];
}

/** Table, survey data and location picture share the side panel: the picture takes what the others leave. */
function dividePanel({ vertices }: MemorialModel) {
  const count = Math.min(vertices.length, maxTableRows);
  const rowHeight = clampValue(tallestTable / count, lowestTableRow, highestTableRow);
  const surveyTop = tableTop + tableHeaderHeight + count * rowHeight + 8;
  const surveyHeight = vertices.length > maxTableRows ? 80 : 64;
  return { count, rowHeight, surveyTop, surveyHeight, locationTop: surveyTop + surveyHeight + 6 };
}

type PanelDivision = ReturnType<typeof dividePanel>;

function renderCoordinatePanel(polygon: MemorialModel, systemLabel: string, division: PanelDivision): string {
  const { count, rowHeight } = division;
  return [
    renderBox(panel.x, panel.y, panel.width, panel.height, panelPaint),
    renderBox(panel.x, panel.y, panel.width, titleHeight, { fill: colors.tableHead }),
    renderText(panelMiddleX, panel.y + 16, 'QUADRO DE COORDENADAS', {
      size: 9,
      bold: true,
      letterSpacing: 1,
      anchor: 'middle',
      fill: colors.white,
    }),
    renderBox(panel.x, tableTop - 10, panel.width, 10, { fill: colors.navyMid, fillOpacity: 0.15 }),
    renderTextWithin(panelMiddleX, tableTop - 3, systemLabel, panel.width - 12, {
      size: 6.5,
      anchor: 'middle',
      fill: colors.navyMid,
    }),
    renderCoordinateTable(polygon, {
      left: panel.x,
      top: tableTop,
      nameWidth: panel.width - coordinateColumnsWidth,
      headHeight: tableHeaderHeight,
      rowHeight,
      count,
      colors: {
        head: colors.tableHead,
        stripe: colors.tableAlt,
        name: colors.blue,
        number: colors.textDark,
      },
    }),
    renderSurveyData(polygon, division),
  ].join('');
}

function renderSurveyData(
  { area, perimeter, vertices, segments }: MemorialModel,
  { surveyTop: top, surveyHeight }: PanelDivision,
): string {
  const x = panel.x + 6;
  const caption = { size: 7, bold: true, fill: colors.textMid };
  const value = { size: 8, bold: true, fill: colors.textDark };
  const firstUnlisted = segments[maxTableRows]?.fromLabel;
  const lastUnlisted = segments[vertices.length - 1]?.fromLabel;
  return [
    renderBox(panel.x, top, panel.width, surveyHeight, { stroke: colors.navy, strokeWidth: 0.6 }),
    renderBox(panel.x, top, panel.width, 16, { fill: colors.navy, fillOpacity: 0.85 }),
    renderText(panelMiddleX, top + 10, 'DADOS DO LEVANTAMENTO', {
      size: 8,
      bold: true,
      letterSpacing: 0.5,
      anchor: 'middle',
      fill: colors.white,
    }),
    renderText(x, top + 26, 'Área Total:', caption),
    renderText(x, top + 35, formatArea(area), value),
    renderText(x, top + 48, 'Perímetro:', caption),
    renderText(x, top + 57, formatDistance(perimeter), value),
    // The table itself doesn't show that it is cut off.
    vertices.length > maxTableRows
      ? renderTextWithin(
          x,
          top + 72,
          `Quadro com ${maxTableRows} de ${vertices.length} vértices; ${firstUnlisted} a ${lastUnlisted}: ver apêndice de coordenadas`,
          panel.width - 12,
          { size: 7, fill: colors.textMid },
        )
      : '',
  ].join('');
}

const smallArrowHalf = (side: number) => [
  { x: 0, y: -6 },
  { x: 2.5 * side, y: 2 },
  { x: 0, y: 0 },
];

const locationBottom = bottomOf(panel) - 14;
function renderLocationPicture(
  polygon: MemorialModel,
  coordinateSystem: string,
  dataUrl: string,
  extent: LonLatBox | undefined,
  area: SheetArea,
): string[] {
  const { x, y, width, height } = area;
  const credit = renderPictureCredit(x + width, y + height);
  if (!extent) return [renderImage(dataUrl, area, 'cover'), credit];
  const { picture, points } = fitGroundPicture(extent, polygon, coordinateSystem, area);
  return [
    renderBox(x, y, width, height, { fill: colors.navyMid }),
    renderImage(dataUrl, picture, 'stretch'),
    renderPath(points, {
      fill: 'rgba(30, 64, 175, 0.12)',
      stroke: '#60a5fa',
      strokeWidth: 2,
      roundJoins: true,
    }),
    ...renderLocationDots(points, 2.5, { fill: '#60a5fa', stroke: colors.white, strokeWidth: 0.8 }),
    credit,
  ];
}

function renderLocationSketch(
  { vertices }: MemorialModel,
  extent: SurveyExtent,
  { x, y, width, height }: SheetArea,
): string[] {
  const gridPaint = { stroke: '#c8d4e8', strokeWidth: 0.4 };
  const scale = Math.min((width - 20) / extent.spanE, (height - 20) / extent.spanN) * 0.82;
  const points = placeOnSheet(vertices, extent, scale, { x: panelMiddleX, y: y + height / 2 });
  return [
    renderBox(x, y, width, height, { fill: '#e4eaf5', radius: 2 }),
    ...[1, 2, 3]
      .map((k) => x + (k * width) / 4)
      .map((lineX) => renderLine(lineX, y, lineX, y + height, gridPaint)),
    ...[1, 2]
      .map((k) => y + (k * height) / 3)
      .map((lineY) => renderLine(x, lineY, x + width, lineY, gridPaint)),
    renderPath(points, { fill: 'rgba(30, 64, 175, 0.15)', stroke: colors.blue, strokeWidth: 1.5 }),
    ...renderLocationDots(points, 2, { fill: colors.blue }),
  ];
}

function renderLocationDots(points: readonly PagePoint[], radius: number, paint: ShapePaint): string[] {
  const scale = computeMarkerScale(points, 6);
  return points.map(({ x, y }) => renderCircle(x, y, radius * scale, paint));
}

function renderLocation(top: number, extent: SurveyExtent, ground: readonly string[]): string {
  const small = { size: 5.5, fill: colors.textLight };
  const footer = (name: string, from: number, to: number) =>
    `${name}: ${formatDecimal(from, 0)}–${formatDecimal(to, 0)} m`;
  return [
    renderBox(panel.x, top, panel.width, bottomOf(panel) - top, { ...panelPaint, strokeWidth: 0.6 }),
    renderBox(panel.x, top, panel.width, 16, { fill: colors.tableHead }),
    renderText(panelMiddleX, top + 10, 'QUADRO DE LOCALIZAÇÃO', {
      size: 8,
      bold: true,
      letterSpacing: 1,
      anchor: 'middle',
      fill: colors.white,
    }),
    ...ground,
    `<g transform="translate(${rightOf(panel) - 18} ${top + 29})">`,
    renderCircle(0, 0, 8, { fill: colors.white, stroke: colors.navy, strokeWidth: 0.8, opacity: 0.9 }),
    renderPath(smallArrowHalf(-1), { fill: colors.navy }),
    renderPath(smallArrowHalf(1), { fill: colors.white, stroke: colors.navy, strokeWidth: 0.3 }),
    renderOutlinedText(
      0,
      -9.2,
      'N',
      { size: 5, bold: true, anchor: 'middle', fill: colors.navy },
      { color: colors.white, width: 1.2 },
    ),
    '</g>',
    renderBox(panel.x, locationBottom, panel.width, 14, { fill: colors.bg }),
    renderLine(panel.x, locationBottom, rightOf(panel), locationBottom, {
      stroke: colors.border,
      strokeWidth: 0.5,
    }),
    renderText(panel.x + 4, locationBottom + 10, footer('E', extent.minE, extent.maxE), small),
    renderText(rightOf(panel) - 4, locationBottom + 10, footer('N', extent.minN, extent.maxN), {
      ...small,
      anchor: 'end',
    }),
  ].join('');
}
