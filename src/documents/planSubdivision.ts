/*
 * Builds the printable plan of a tract divided into lots. All positions, those of the tract, the
 * lots and the CAD entities, are fitted to the sheet together, and the drawing is moved if the lot
 * table would hide part of it. Labels are then placed around the furniture, the table and the CAD
 * texts, and the lots' measures around the labels. Everything drawn uses that one fit, so it must
 * be settled before any box or point is computed.
 */
import { readCoordinateSystem, type SurveySystem } from '../core/coordinateSystem';
import { formatArea, formatPlace } from '../core/format';
import type { CompanyInfo, PropertyInfo } from '../core/records';
import type { PlaneVertex } from '../core/ringGeometry';
import { type VertexSource, warnOfUnmeasuredGround } from '../core/vertexSources';
import { unnamedCompany } from '../print/companyIdentity';
import { nameCompany } from '../print/reportFacts';
import { measureText, renderOutlinedText, renderText } from '../print/sheetText';
import { buildGraticule } from './graticule';
import { growBox, type LabelBox } from './labelBoxes';
import { type DrawnLot, placeLotLabels } from './lotLabels';
import { renderLotMeasures } from './lotMeasures';
import { measureShiftOffTable, mostTableLots, placeLotTable, renderLotTable } from './lotTable';
import { planSheetPalette as palette, resolveLotColor, planSheetGeometry as sheet } from './planGeometry';
import { renderPlanPage } from './planHtml';
import { fitToSheet, formatScale, northArrowBox, type SheetFit, scaleBarBox } from './sheetFit';
import {
  describeSheetSystem,
  legendText,
  type PlanSheetImage,
  renderGraticuleMark,
  renderLegendLine,
  renderSheetLegend,
  renderSheetOutline,
  renderSheetTitleBlock,
  renderUprightSheet,
  type SheetSystem,
} from './sheetFrame';
import { renderCircle, renderLine, renderPath } from './sheetShapes';
import { countSheets, numberSheet } from './sheetTable';

/**
 * A lot whose ring has fewer than three points is not drawn, yet it still counts in the number of
 * lots, the total area and the table.
 */
export interface SubdivisionSheetLot {
  name: string;
  ringUtm: readonly PlaneVertex[];
  areaM2: number;
  color?: string;
}

/** A drawing entity of the CAD editor shown on the plan. */
export interface CadSheetEntity {
  kind: 'text' | 'point' | 'polygon' | 'polyline';
  ptsUtm: readonly PlaneVertex[];
  color: string;
  /**
   * Has an effect on polygons only; a polyline stays a line whatever is set here.
   */
  filled?: boolean;
  /**
   * Needed for the kind 'text'; an entity of that kind without it is left out of both the drawing
   * and the occupied boxes.
   */
  text?: string;
}

/** A corner of the divided tract, which tells how it came about. */
export interface TractCorner extends PlaneVertex {
  source?: VertexSource;
}

/** The subdivision plan as a printable page; the empty text when there is nothing to draw. */
export function renderSubdivisionPlanSheetHtml(
  lots: readonly SubdivisionSheetLot[],
  perimeterRing: readonly TractCorner[],
  info: PropertyInfo,
  coordinateSystem: string,
  background?: PlanSheetImage,
  company?: CompanyInfo,
  cadEntities: readonly CadSheetEntity[] = [],
): string {
  const hasPerimeter = perimeterRing.length >= 3;
  // Without a usable perimeter the corners of all lots stand in for it, so the plan can still be
  // drawn. No outer outline is drawn in that case.
  const outline = hasPerimeter ? perimeterRing : lots.flatMap(({ ringUtm }) => ringUtm);
  if (lots.length === 0 || outline.length < 3) return '';

  // CAD entities may lie outside the tract, so they take part in the fit; otherwise they could
  // fall off the drawing.
  const positions = [
    ...outline,
    ...lots.flatMap(({ ringUtm }) => ringUtm),
    ...cadEntities.flatMap(({ ptsUtm }) => ptsUtm),
  ];
  const { fit, tableBox } = fitBesideTable(positions, lots, readCoordinateSystem(coordinateSystem));

  const system = describeSheetSystem(coordinateSystem);
  const companyName = nameCompany(company, unnamedCompany).toUpperCase();
  const withBackground = background !== undefined;
  // The colour is chosen by the lot's index before short rings are dropped. Filtering first would
  // shift the indexes and change the colours of the lots that follow.
  const drawnLots = lots
    .map((lot, i) => ({ lot, color: resolveLotColor(lot, i), ring: lot.ringUtm.map(fit.toSheet) }))
    .filter(({ ring }) => ring.length >= 3);
  const graticule = buildGraticule(fit, withBackground);
  // Formatted once and handed to both the table and the title block, so the two cannot differ.
  const totalArea = formatArea(lots.reduce((sum, { areaM2 }) => sum + areaM2, 0));
  const title = `PLANTA DE SUBDIVISÃO — ${companyName}`;
  const furniture = [
    northArrowBox,
    scaleBarBox(fit),
    growBox(tableBox, 3),
    ...graticule.labels.map(({ box }) => box),
  ];

  // CAD texts stand where their author put them, so the lot labels have to give way to them. The
  // boxes that the labels take up are passed on to the lots' measures below.
  const lotLabels = placeLotLabels(drawnLots, [...furniture, ...listCadTextBoxes(cadEntities, fit)]);

  // The lots lie lowest, so the tract's outline, the CAD entities and the labels stay readable on
  // top of their fill. The lot table is drawn over all of these, in the box that the fit has kept
  // free.
  const svg = renderUprightSheet({
    clipId: 'subdivisionDrawing',
    header: [
      title,
      `${warnOfUnmeasuredTract(perimeterRing)}Documento técnico — não substitui a certificação oficial do INCRA`,
      system.label,
      numberSheet(1, lots.length > mostTableLots ? countSheets(lots.length) : 1),
    ],
    fit,
    background,
    graticule,
    drawing: [
      ...drawnLots.map((lot) => renderLot(lot, withBackground)),
      hasPerimeter ? renderSheetOutline(perimeterRing.map(fit.toSheet), withBackground, 2.2) : '',
      ...cadEntities.map((entity) => renderCadEntity(entity, fit)),
      lotLabels.svg,
      renderLotMeasures(
        drawnLots.map(({ lot, ring }) => ({ ringUtm: lot.ringUtm, ring })),
        lotLabels.occupied,
      ),
    ],
    tableBoxes: [growBox(tableBox, 3)],
    over: [renderLotTable(lots, totalArea, tableBox, withBackground)],
    legend: renderLegend(system, withBackground),
    titleBlock: renderTitleBlock(title, info, system, fit, lots.length, totalArea),
  });
  return renderPlanPage({
    title: `Planta de Subdivisão — ${info.nomeImovel.trim() || 'Loteamento'}`,
    orientation: 'portrait',
    svgs: [svg],
  });
}

/** The drawing in the middle of the sheet, or above or below the table that would hide a part of it. */
function fitBesideTable(
  positions: readonly PlaneVertex[],
  lots: readonly SubdivisionSheetLot[],
  system: SurveySystem,
): { fit: SheetFit; tableBox: LabelBox } {
  // Works in two passes. The first fit centres the drawing and shows where the table can stand;
  // the shift is then measured against that table, and a second fit applies it. The table box from
  // the first pass is kept, because the shift was worked out to clear exactly that box.
  const middle = fitToSheet(positions, system);
  const tableBox = placeLotTable(lots, middle);
  const shiftY = measureShiftOffTable(positions.map(middle.toSheet), tableBox);
  return { fit: shiftY === 0 ? middle : fitToSheet(positions, system, shiftY), tableBox };
}

/**
 * The corners know only their source, while the shared warning takes full survey vertices. The
 * other fields are filled alike for each corner, so only the source can tell one corner from
 * another.
 */
function warnOfUnmeasuredTract(corners: readonly TractCorner[]): string {
  return warnOfUnmeasuredGround(
    corners.map(({ source }) => ({ solution: '', pdop: 0, hrms: 0, vrms: 0, source })),
  );
}

function renderLot({ ring, color }: DrawnLot, withBackground: boolean): string {
  return [
    renderPath(ring, { fill: color, fillOpacity: 0.28 }),
    withBackground ? renderPath(ring, { stroke: palette.white, strokeWidth: 2.4, opacity: 0.6 }) : '',
    renderPath(ring, { stroke: color, strokeWidth: 1.2, roundJoins: true }),
  ].join('');
}

/**
 * Used both to draw the texts and to measure the room they take, so the two stay in step.
 */
const cadTextSize = 8;

/**
 * Gives the empty text for an entity with too little to show: a text without words or place, a
 * point without a position, or a line or polygon with fewer than two points.
 */
function renderCadEntity({ kind, ptsUtm, color, filled, text }: CadSheetEntity, fit: SheetFit): string {
  const points = ptsUtm.map(fit.toSheet);
  const [first] = points;
  if (kind === 'text') {
    if (!first || !text) return '';
    const style = { size: cadTextSize, bold: true, fill: color };
    return renderOutlinedText(first.x, first.y, text, style, { color: palette.white, width: 1.2 });
  }
  if (kind === 'point') {
    const paint = { fill: color, stroke: palette.white, strokeWidth: 0.6 };
    return first ? renderCircle(first.x, first.y, 2.4, paint) : '';
  }
  if (points.length < 2) return '';
  const isFilled = kind === 'polygon' && filled === true;
  // The wider white line goes first so that the coloured one stands out on any ground: 2.2 against
  // 1.2 leaves 0.5 on either side.
  return [
    renderPath(points, {
      open: true,
      stroke: palette.white,
      strokeWidth: 2.2,
      opacity: 0.55,
      roundJoins: true,
    }),
    renderPath(points, {
      open: kind !== 'polygon',
      fill: isFilled ? color : undefined,
      fillOpacity: isFilled ? 0.85 : undefined,
      stroke: color,
      strokeWidth: 1.2,
      roundJoins: true,
    }),
  ].join('');
}

function listCadTextBoxes(entities: readonly CadSheetEntity[], fit: SheetFit): LabelBox[] {
  return entities.flatMap(({ kind, ptsUtm, text }) => {
    const [place] = ptsUtm;
    // The same conditions as for drawing a text, so that no room is kept for one that does not
    // appear.
    if (kind !== 'text' || !text || !place) return [];
    const { x, y } = fit.toSheet(place);
    const width = measureText(text, { size: cadTextSize, bold: true });
    // The text starts at its point and stands on it as its baseline. At (100, 50) with a width of
    // 30 the box runs from 99 to 131 across and from 42 to 52 down; the 2 below leave room for
    // letters that hang under the line.
    return [{ x0: x - 1, y0: y - cadTextSize, x1: x + width + 1, y1: y + 2 }];
  });
}

function renderLegend(system: SheetSystem, withBackground: boolean): string {
  const [x, y] = [sheet.margin, sheet.legendTop];
  // The line widths of 2.2 and 1.2 repeat those of the tract's outline and the lots. The lot
  // sample takes the colour that a first lot without a colour of its own would get, so it stands
  // for lots in general.
  const marks = [
    renderLegendLine(x + 8, x + 28, y + 8, withBackground, 2.2),
    renderText(x + 34, y + 11, 'Limite do imóvel', legendText),
    renderLine(x + 130, y + 8, x + 150, y + 8, { stroke: resolveLotColor({}, 0), strokeWidth: 1.2 }),
    renderText(x + 156, y + 11, 'Limite de lote', legendText),
    renderGraticuleMark(x + 255, x + 264, system),
  ];
  return renderSheetLegend(marks, withBackground);
}

/**
 * Takes the title already made for the header, so both read the same. The scale comes from the
 * final fit, after any shift off the table.
 */
function renderTitleBlock(
  title: string,
  info: PropertyInfo,
  system: SheetSystem,
  fit: SheetFit,
  lotCount: number,
  totalArea: string,
): string {
  return renderSheetTitleBlock({
    title,
    fieldsBelowBand: 20,
    left: [
      ['DENOMINAÇÃO', info.nomeImovel],
      ['PROPRIETÁRIO(A)', info.proprietario],
      ['CPF/CNPJ', info.cpfCnpj],
      ['MATRÍCULA', info.matricula],
      ['COMARCA / CARTÓRIO', info.comarca],
      ['MUNICÍPIO / UF', formatPlace(info, ' / ')],
    ],
    right: [
      ['RESPONSÁVEL TÉCNICO(A)', info.tecnico],
      ['CONSELHO / REGISTRO', info.crea],
      ['DOCUMENTO DE RT (ART/TRT)', info.art],
      ['SISTEMA GEODÉSICO', system.geodetic],
      ['SISTEMA DE COORDENADAS', system.coordinates],
    ],
    strip: [
      ['Nº DE LOTES', String(lotCount)],
      ['ÁREA TOTAL', totalArea],
      ['ESCALA', formatScale(fit)],
      ['DATA', info.dataLaudo],
    ],
  });
}
