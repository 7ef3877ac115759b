/*
 * Draws a tract divided into lots as one upright sheet of SVG and, when the lots are too many for
 * the table on it, adds pages with all of them. The positions to show are gathered first and give
 * a fit, the mapping from ground to paper that every later step shares. Table, marks and graticule
 * labels then claim their places, and lot names are put where these leave room, followed by the
 * side lengths. The HTML variant wraps the same pages for printing.
 */
import { nameProperty } from '../../../core/memorial/propertyInfo';
import type { CompanyInfo, PlaneVertex, PropertyInfo, VertexSource } from '../../../core/records';
import { warnOfUnsurveyedSources } from '../../../core/survey/vertexSources';
import { readCoordinateSystem, type SurveySystem } from '../../../core/systems/coordinateSystem';
import { renderPaperSvg } from '../../../print/paperSvg';
import { nameCompany, unnamedCompany } from '../../../print/reportFacts';
import { growBox, type LabelBox } from '../../labels/labelBoxes';
import { type Backdrop, planSheetPalette as palette, resolveLotColor } from '../planColors';
import { renderPlanPage } from '../planHtml';
import { renderLine, renderPath } from '../sheetShapes';
import { fitToSheet, listMarkBoxes, type SheetFit } from '../upright/sheetFit';
import { laySheetGround, type PlanSheetImage, type SheetGround } from '../upright/sheetGround';
import { layoutLotTable } from '../upright/sheetTable';
import {
  listPropertyFields,
  listSheetFields,
  listSystemFields,
  listTechnicianFields,
  renderSheetTitleBlock,
} from '../upright/sheetTitleBlock';
import {
  describePropertyLine,
  type LegendEntry,
  type PropertyLine,
  renderSheetOutline,
  renderUprightSheet,
} from '../upright/uprightSheet';
import { type CadSheetEntity, listCadTextBoxes, renderCadEntity } from './cadSheetEntities';
import { besideLotsTestOf } from './figuresBesideLots';
import { type DrawnLot, placeLotLabels } from './lotLabels';
import { renderLotMeasures } from './lotMeasures';
import {
  formatTotalArea,
  measureShiftOffTable,
  mostTableLots,
  placeLotTable,
  renderLotTable,
  type SubdivisionSheetLot,
} from './lotTable';

/** A corner of the divided tract, which tells how it came about. */
export interface TractCorner extends PlaneVertex {
  /**
   * A corner without a source counts as read from a file when the sheet's notice is worded.
   */
  source?: VertexSource;
}

/** What the plan shows. */
export interface SubdivisionPlan {
  lots: readonly SubdivisionSheetLot[];
  perimeter: readonly TractCorner[];
  info: PropertyInfo;
  coordinateSystem: string;
  background?: PlanSheetImage;
  company?: CompanyInfo;
  cadEntities?: readonly CadSheetEntity[];
}

/** The subdivision plan as a printable page; the empty text when there is nothing to draw. */
export function renderSubdivisionPlanSheetHtml(
  lots: readonly SubdivisionSheetLot[],
  perimeterRing: readonly TractCorner[],
  info: PropertyInfo,
  coordinateSystem: string,
  background?: PlanSheetImage,
  company?: CompanyInfo,
  cadEntities?: readonly CadSheetEntity[],
): string {
  const svgs = renderSubdivisionPlanPages({
    lots,
    perimeter: perimeterRing,
    info,
    coordinateSystem,
    background,
    company,
    cadEntities,
  });
  if (svgs.length === 0) return '';
  const title = `Planta de Subdivisão — ${nameProperty(info, 'Loteamento')}`;
  return renderPlanPage({ title, orientation: 'portrait', svgs });
}

/** The same plan as the pages of a PDF, with the table of all lots where the sheet has no room for it. */
export function renderSubdivisionPlanPages(plan: SubdivisionPlan): string[] {
  const { lots, info } = plan;
  // One or two corners enclose nothing, so such a perimeter is dropped whole and the lots are
  // drawn without an outline.
  const perimeter = plan.perimeter.length >= 3 ? plan.perimeter : [];
  // Lots count beside the perimeter, so one that reaches beyond it still fits on the sheet.
  const corners = [...perimeter, ...lots.flatMap(({ ringUtm }) => ringUtm)];
  // A perimeter alone makes no plan, and neither do lots with fewer than three corners between
  // them.
  if (lots.length === 0 || corners.length < 3) return [];
  const table = lots.length > mostTableLots ? layoutLotTable(lots, info).map(renderPaperSvg) : [];
  // The first sheet states how many sheets there are, so the table pages have to be laid out
  // before it is drawn: thirteen lots with one table page make it "01/02".
  return [drawSheet({ ...plan, perimeter }, corners, 1 + table.length), ...table];
}

function drawSheet(plan: SubdivisionPlan, corners: readonly PlaneVertex[], sheetCount: number): string {
  const { lots, perimeter, coordinateSystem, cadEntities = [] } = plan;
  // Only figures that pass this test widen the extent; otherwise a drawing kilometres away would
  // shrink the lots to a speck. All CAD entities are still handed on to be drawn.
  const wholeFigures = cadEntities.filter(besideLotsTestOf(corners));
  const positions = [...corners, ...wholeFigures.flatMap(({ ptsUtm }) => ptsUtm)];
  const { fit, tableBox } = fitBesideTable(positions, lots, readCoordinateSystem(coordinateSystem));
  // Three units of air around the table, kept free of names and graticule labels alike.
  const tableRoom = growBox(tableBox, 3);
  const ground = laySheetGround(fit, coordinateSystem, plan.background);
  const { backdrop, graticule } = ground;
  const propertyLine = { backdrop, inkWidth: 2.2 } as const;
  const title = `PLANTA DE SUBDIVISÃO — ${nameCompany(plan.company, unnamedCompany).toUpperCase()}`;
  const notice = warnOfUnsurveyedSources(perimeter.map(({ source = 'file' }) => source));
  // Everything lot names must keep clear of, in sheet units. The ground has to be laid first,
  // since its graticule labels are among it.
  const obstacles = [...listMarkBoxes(fit), tableRoom, ...graticule.labels.map(({ box }) => box)];

  return renderUprightSheet({
    clipId: 'subdivisionDrawing',
    header: {
      title,
      note: `${notice}Documento técnico — não substitui a certificação oficial do INCRA`,
      sheetCount,
    },
    ground,
    drawing: renderTract(plan, fit, propertyLine, obstacles),
    tableBoxes: [tableRoom],
    over: [renderLotTable(lots, tableBox, backdrop)],
    legend: [describePropertyLine(propertyLine), lotLineEntry],
    titleBlock: renderTitleBlock(plan, title, ground),
  });
}

/** The drawing in the middle of the sheet, or above or below the table that would hide a part of it. */
function fitBesideTable(
  positions: readonly PlaneVertex[],
  lots: readonly SubdivisionSheetLot[],
  system: SurveySystem,
): { fit: SheetFit; tableBox: LabelBox } {
  // Works in two passes: the table is placed against a drawing in the middle, then the drawing is
  // moved if the table would hide part of it. The move changes only the middle and leaves the
  // scale alone, and the table stays where the first pass put it.
  const middle = fitToSheet(positions, system);
  const tableBox = placeLotTable(lots, middle);
  const shiftY = measureShiftOffTable(positions.map(middle.toSheet), tableBox);
  return { fit: shiftY === 0 ? middle : fitToSheet(positions, system, shiftY), tableBox };
}

/** Lots, outline and the CAD editor's drawing, under the names and measures of the lots. */
function renderTract(
  { lots, perimeter, cadEntities = [] }: SubdivisionPlan,
  fit: SheetFit,
  propertyLine: PropertyLine,
  obstacles: readonly LabelBox[],
): string[] {
  // The colour is chosen by the lot's place in the full list, before short rings are filtered out.
  // If the second of three lots has only two corners, the third keeps the colour of index 2.
  const drawnLots = lots
    .map((lot, i) => ({ lot, color: resolveLotColor(lot, i), ring: lot.ringUtm.map(fit.toSheet) }))
    .filter(({ ring }) => ring.length >= 3);
  // Names come before measures because the lengths of sides must avoid the room that names have
  // taken.
  const lotLabels = placeLotLabels(drawnLots, [...obstacles, ...listCadTextBoxes(cadEntities, fit)]);
  // The order is the order of painting, later over earlier: fills must not cover the outline, nor
  // CAD figures the names.
  return [
    ...drawnLots.map((lot) => renderLot(lot, propertyLine.backdrop)),
    perimeter.length > 0 ? renderSheetOutline(perimeter.map(fit.toSheet), propertyLine) : '',
    ...cadEntities.map((entity) => renderCadEntity(entity, fit)),
    lotLabels.svg,
    renderLotMeasures(drawnLots, lotLabels.occupied),
  ];
}

/**
 * The first lot colour serves as the sample in the legend; lots on the drawing replace the stroke
 * with their own.
 */
const lotLine = { stroke: resolveLotColor({}, 0), strokeWidth: 1.2 };
const lotLineEntry: LegendEntry = {
  text: 'Limite de lote',
  mark: { width: 20, render: ({ x, y }) => renderLine(x - 10, y, x + 10, y, lotLine) },
};

function renderLot({ ring, color }: DrawnLot, backdrop: Backdrop): string {
  // The halo is twice as wide as the lot line, 2.4 against 1.2, so 0.6 shows on either side of it.
  // It is drawn between fill and line, and only over a picture, where a coloured line could get
  // lost.
  const halo = { stroke: palette.white, strokeWidth: 2.4, opacity: 0.6 };
  return [
    renderPath(ring, { fill: color, fillOpacity: 0.28 }),
    backdrop === 'picture' ? renderPath(ring, halo) : '',
    renderPath(ring, { ...lotLine, stroke: color, roundJoins: true }),
  ].join('');
}

function renderTitleBlock(
  { lots, info }: SubdivisionPlan,
  title: string,
  { system, fit }: SheetGround,
): string {
  // Number and total area are taken from all lots given, including those whose ring is too short
  // to be drawn.
  return renderSheetTitleBlock({
    title,
    fieldsBelowBand: 20,
    left: listPropertyFields(info, 'MATRÍCULA'),
    right: [...listTechnicianFields(info), ...listSystemFields(system)],
    strip: [
      ['Nº DE LOTES', String(lots.length)],
      ['ÁREA TOTAL', formatTotalArea(lots)],
      ...listSheetFields(fit, info),
    ],
  });
}
