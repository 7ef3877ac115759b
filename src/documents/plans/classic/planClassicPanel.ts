/*
 * Stacks the classic plan's side panel from top to bottom: title, coordinate system, table of
 * vertices, survey data and location. Each top edge is worked out from the part above it, so the
 * number and height of the table's rows must be known first. They decide where the survey data
 * begins, and the location box gets the height that remains. A perimeter too long for the table is
 * cut off there, and a note in the survey box refers to the appendix.
 */
import { formatArea, formatDistance } from '../../../core/format/format';
import { formatCoordinateSystemLabel } from '../../../core/format/formatText';
import { clampValue } from '../../../core/numbers';
import type { LonLatBox, MemorialModel } from '../../../core/records';
import { nameHeights } from '../../../core/survey/vertexHeights';
import { renderText, renderTextWithin } from '../../../print/sheetText';
import { referToAppendix } from '../coordinateAppendix';
import { coordinateColumnsWidth, renderCoordinateTable } from '../coordinateTable';
import { classicPlanColors as colors } from '../planColors';
import { middleOf } from '../planGeometry';
import { classicPlanAreas } from '../planLayout';
import { renderArea, renderBox } from '../sheetShapes';
import { renderClassicLocation } from './planClassicLocation';

const { sidePanel: panel } = classicPlanAreas;
const middleX = middleOf(panel).x;
const titleHeight = 26;
const systemHeight = 10;
/**
 * 36 units below the panel's top; `renderPanelTitle` fills exactly these with its two bands of 26
 * and 10.
 */
const tableTop = panel.y + titleHeight + systemHeight;
const tableHeadHeight = 16;
/** Leaves room for the survey's data below the table. */
const tallestRows = 344;
/**
 * The least height also fixes the longest table: 344 / 8 gives 43 rows.
 */
const rowHeights = { least: 8, most: 14 };
/** More vertices are listed in an appendix. */
const mostTableRows = Math.floor(tallestRows / rowHeights.least);

/**
 * True up to 43 vertices, false from 44 on. The survey box takes both its height and its note from
 * this one test, so the two can't disagree.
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
  // Few vertices get high rows, many get low ones: 20 would allow 17.2 and are held at 14, 30 get
  // about 11.5, and 43 get 8. As `count` stops at 43, the rows together never exceed 344 units.
  const rowHeight = clampValue(tallestRows / count, rowHeights.least, rowHeights.most);
  // With 20 vertices the rows take 280 units, so the survey box begins 16 + 280 + 8 = 304 below
  // the table's top. `survey` is declared further down, which works because it is read when the
  // function is called, not while the module loads.
  const surveyTop = tableTop + tableHeadHeight + count * rowHeight + survey.above;
  const surveyHeight = listsAllVertices(polygon) ? survey.height : survey.heightWithNote;
  // The picture takes what the others leave.
  const locationTop = surveyTop + surveyHeight + survey.below;
  // The white panel comes first because later pieces are painted over earlier ones.
  return [
    renderArea(panel, { fill: colors.white, stroke: colors.navy, strokeWidth: 0.8 }),
    renderPanelTitle(polygon, coordinateSystem),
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

function renderPanelTitle({ vertices }: MemorialModel, coordinateSystem: string): string {
  // Where this gives no name, the line ends after the coordinate system instead of trailing off in
  // an empty "altitudes".
  const heights = nameHeights(vertices);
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
      formatCoordinateSystemLabel(coordinateSystem) + (heights ? ` · altitudes ${heights}` : ''),
      panel.width - 12,
      { size: 6.5, anchor: 'middle', fill: colors.navyMid },
    ),
  ].join('');
}

/** The box of the survey's data, and the baselines in it, from its top. */
const survey = {
  above: 8,
  below: 6,
  titleHeight: 16,
  firstCaption: 26,
  fieldPitch: 22,
  /** From a caption down to its value. */
  valueDrop: 9,
  note: 72,
  height: 64,
  heightWithNote: 80,
};

/**
 * Area and perimeter are taken from the model as they are, not measured again from the vertices.
 * `height` must be the one chosen by `listsAllVertices`, because the note needs the taller box.
 */
function renderSurveyData(polygon: MemorialModel, top: number, height: number): string {
  const x = panel.x + 6;
  const captionStyle = { size: 7, bold: true, fill: colors.textMid };
  const valueStyle = { size: 8, bold: true, fill: colors.textDark };
  const fields = [
    ['Área Total:', formatArea(polygon.area)],
    ['Perímetro:', formatDistance(polygon.perimeter)],
  ] as const;
  return [
    renderBox(panel.x, top, panel.width, height, { stroke: colors.navy, strokeWidth: 0.6 }),
    renderBox(panel.x, top, panel.width, survey.titleHeight, { fill: colors.navy, fillOpacity: 0.85 }),
    renderText(middleX, top + 10, 'DADOS DO LEVANTAMENTO', {
      size: 8,
      bold: true,
      letterSpacing: 0.5,
      anchor: 'middle',
      fill: colors.white,
    }),
    ...fields.map(([caption, value], i) => {
      // The captions stand 26 and 48 units below the top and their values at 35 and 57, inside the
      // lower box of 64. The note at 72 would fall out of it, hence the box of 80.
      const baseline = top + survey.firstCaption + i * survey.fieldPitch;
      return (
        renderText(x, baseline, caption, captionStyle) +
        renderText(x, baseline + survey.valueDrop, value, valueStyle)
      );
    }),
    // The table itself doesn't show that it is cut off.
    listsAllVertices(polygon)
      ? ''
      : renderTextWithin(
          x,
          top + survey.note,
          `Quadro com ${mostTableRows} de ${polygon.vertices.length} vértices; ${referToAppendix(polygon, mostTableRows)}`,
          panel.width - 12,
          { size: 7, fill: colors.textMid },
        ),
  ].join('');
}
