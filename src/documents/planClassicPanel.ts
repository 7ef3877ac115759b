/*
 * Stacks the classic plan's side panel from top to bottom: title, coordinate system, vertex table,
 * survey data and location picture. The top of the lower blocks follows from the number and height
 * of the table's rows, so a change to one height moves what comes below it. Whether the table
 * holds all vertices is decided in one place, listsAllVertices, which also governs the height of
 * the survey box and the notice in it.
 */
import { clampValue } from '../core/clampValue';
import { formatArea, formatDistance } from '../core/format';
import { formatCoordinateSystemLabel } from '../core/formatText';
import type { MemorialModel } from '../core/records';
import type { LonLatBox } from '../core/webMercator';
import { renderText, renderTextWithin } from '../print/sheetText';
import { referToAppendix } from './coordinateAppendix';
import { coordinateColumnsWidth, renderCoordinateTable } from './coordinateColumns';
import { renderClassicLocation } from './planClassicLocation';
import { classicPlanColors as colors } from './planColors';
import { classicPlanAreas } from './planLayout';
import { middleOf } from './sheetArea';
import { renderArea, renderBox } from './sheetShapes';

const { sidePanel: panel } = classicPlanAreas;
const middleX = middleOf(panel).x;
const titleHeight = 26;
const systemHeight = 10;
/**
 * Comes to 68 + 26 + 10 = 104, directly below the title and the coordinate system's strip.
 */
const tableTop = panel.y + titleHeight + systemHeight;
const tableHeadHeight = 16;
/** Leaves room for the survey's data below the table. */
const tallestRows = 344;
/**
 * Rows shrink from 14 to 8 units as vertices are added; the lower bound also fixes how many rows
 * fit.
 */
const rowHeights = { least: 8, most: 14 };
/** More vertices are listed in an appendix. */
const mostTableRows = Math.floor(tallestRows / rowHeights.least);

/**
 * The limit is 344 / 8 = 43 rows: 43 vertices still fit, 44 do not.
 */
export const listsAllVertices = ({ vertices }: MemorialModel) => vertices.length <= mostTableRows;

/** The panel beside the classic plan's drawing: table of coordinates, data of the survey, picture of the place. */
export function renderClassicPanel(
  polygon: MemorialModel,
  coordinateSystem: string,
  locationImage: string | undefined,
  locationExtent: LonLatBox | undefined,
): string {
  const count = Math.min(polygon.vertices.length, mostTableRows);
  // Few rows stop at 14 units instead of stretching over the full height. 30 rows get 344 / 30 =
  // 11.47 each, and 43 get exactly 8, so the rows together stay within 344.
  const rowHeight = clampValue(tallestRows / count, rowHeights.least, rowHeights.most);
  // With 43 rows this is 104 + 16 + 344 + 8 = 472, the lowest the survey box can start; 10 rows of
  // 14 put it at 268.
  const surveyTop = tableTop + tableHeadHeight + count * rowHeight + 8;
  // The taller box has room for the notice at 72 units below its top; without it the last line
  // stands at 57. In the tightest case the picture starts at 472 + 80 + 6 = 558, with the panel
  // ending at 706.
  const surveyHeight = listsAllVertices(polygon) ? 64 : 80;
  // The picture takes what the others leave.
  const locationTop = surveyTop + surveyHeight + 6;
  return [
    renderArea(panel, { fill: colors.white, stroke: colors.navy, strokeWidth: 0.8 }),
    renderPanelTitle(coordinateSystem),
    renderCoordinateTable(polygon, {
      left: panel.x,
      top: tableTop,
      nameWidth: panel.width - coordinateColumnsWidth,
      headHeight: tableHeadHeight,
      rowHeight,
      count,
      colors: {
        head: colors.tableHead,
        stripe: colors.tableAlt,
        name: colors.blue,
        number: colors.textDark,
      },
    }),
    renderSurveyData(polygon, surveyTop, surveyHeight),
    renderClassicLocation(polygon, coordinateSystem, locationTop, locationImage, locationExtent),
  ].join('');
}

function renderPanelTitle(coordinateSystem: string): string {
  // The strip's top must agree with tableTop, which adds the same two heights.
  const systemTop = panel.y + titleHeight;
  return [
    renderBox(panel.x, panel.y, panel.width, titleHeight, { fill: colors.tableHead }),
    renderText(middleX, panel.y + 16, 'QUADRO DE COORDENADAS', {
      size: 9,
      bold: true,
      letterSpacing: 1,
      anchor: 'middle',
      fill: colors.white,
    }),
    renderBox(panel.x, systemTop, panel.width, systemHeight, { fill: colors.navyMid, fillOpacity: 0.15 }),
    renderTextWithin(
      middleX,
      systemTop + 7,
      formatCoordinateSystemLabel(coordinateSystem),
      panel.width - 12,
      { size: 6.5, anchor: 'middle', fill: colors.navyMid },
    ),
  ].join('');
}

function renderSurveyData(polygon: MemorialModel, top: number, height: number): string {
  const { area, perimeter, vertices } = polygon;
  // The inset of 6 is kept on both sides: the notice below may be panel.width - 12 wide.
  const x = panel.x + 6;
  const caption = { size: 7, bold: true, fill: colors.textMid };
  const value = { size: 8, bold: true, fill: colors.textDark };
  return [
    renderBox(panel.x, top, panel.width, height, { stroke: colors.navy, strokeWidth: 0.6 }),
    renderBox(panel.x, top, panel.width, 16, { fill: colors.navy, fillOpacity: 0.85 }),
    renderText(middleX, top + 10, 'DADOS DO LEVANTAMENTO', {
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
    listsAllVertices(polygon)
      ? ''
      : renderTextWithin(
          x,
          top + 72,
          `Quadro com ${mostTableRows} de ${vertices.length} vértices; ${referToAppendix(polygon, mostTableRows)}`,
          panel.width - 12,
          { size: 7, fill: colors.textMid },
        ),
  ].join('');
}
