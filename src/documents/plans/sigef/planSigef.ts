import { readCoordinateSystem } from '../../../core/coordinateSystem';
import { warnOfUnmeasuredGround } from '../../../core/describeVertexSources';
import { formatArea, formatDistance } from '../../../core/format';
import { nameProperty } from '../../../core/propertyInfo';
import type { NeighbourParcel } from '../../../core/publicFeature';
import type { CompanyInfo, MemorialModel, PropertyInfo } from '../../../core/records';
import { nameSigefHeights } from '../../../core/vertexHeights';
import { renderPaperSvg } from '../../../print/paperSvg';
import { nameCompany, unnamedCompany } from '../../../print/reportFacts';
import { growBox } from '../../labels/labelBoxes';
import { placeNeighbourNames, renderNeighbourNames } from '../../labels/placeNeighbourNames';
import { placeVertexNames, renderVertexNames } from '../../labels/sheetVertexNames';
import { unnamedVertexNote } from '../../labels/vertexSpacing';
import { planSheetPalette as palette } from '../planColors';
import { renderPlanPage } from '../planHtml';
import { renderPath } from '../sheetShapes';
import type { Backdrop, PlanSheetImage } from '../upright/sheetBackground';
import { drawingBox, fitToSheet } from '../upright/sheetFit';
import { laySheetGround, type SheetGround } from '../upright/sheetGround';
import { listMarkBoxes } from '../upright/sheetMarks';
import { describePropertyLine, renderSheetOutline } from '../upright/sheetOutline';
import { countSheets, layoutCoordinateTable } from '../upright/sheetTable';
import {
  listPropertyFields,
  listSheetFields,
  listSystemFields,
  listTechnicianFields,
  renderSheetTitleBlock,
} from '../upright/sheetTitleBlock';
import { renderUprightSheet } from '../upright/uprightSheet';
import { renderParcelsAround } from './parcelsAround';
import { renderCoordinatePanel } from './sigefCoordinatePanel';
import { placeCoordinatePanel } from './sigefPanelPlace';
import { renderTableSheets } from './sigefTableHtml';
import { explainVertexMarks, renderVertexMarks } from './sigefVertexMarks';
import { buildPlanSheetVertexRows, describeFigures, type PlanSheetVertexRow } from './sigefVertexRows';

const neighbourColors: Record<Backdrop, { fill: string; outline: string }> = {
  paper: { fill: palette.ink, outline: palette.white },
  picture: { fill: palette.white, outline: palette.ink },
};

/** What the plan shows. */
export interface SigefPlan {
  model: MemorialModel;
  info: PropertyInfo;
  coordinateSystem: string;
  company?: CompanyInfo;
  background?: PlanSheetImage;
  neighbours?: readonly NeighbourParcel[];
}

/** The SIGEF plan sheet as a printable page; the empty text for fewer than 3 vertices. */
export function renderSigefPlanSheetHtml(
  model: MemorialModel,
  info: PropertyInfo,
  coordinateSystem: string,
  company?: CompanyInfo,
  background?: PlanSheetImage,
  neighbours: readonly NeighbourParcel[] = [],
): string {
  const sheet = drawSigefSheet({ model, info, coordinateSystem, company, background, neighbours });
  if (!sheet) return '';
  const { svg, tableRows } = sheet;
  const propertyName = nameProperty(info);
  return renderPlanPage({
    title: `Planta SIGEF — ${propertyName}`,
    orientation: 'portrait',
    svgs: [svg],
    sheets: tableRows.length > 0 ? renderTableSheets(tableRows, model, propertyName, coordinateSystem) : [],
  });
}

/** The same plan as the pages of a PDF; none for fewer than 3 vertices. */
export function renderSigefPlanPages(plan: SigefPlan): string[] {
  const { model, info, coordinateSystem } = plan;
  const sheet = drawSigefSheet(plan);
  if (!sheet) return [];
  const { svg, tableRows } = sheet;
  const table = tableRows.length > 0 ? layoutCoordinateTable(tableRows, model, info, coordinateSystem) : [];
  return [svg, ...table.map(renderPaperSvg)];
}

interface SigefSheet {
  svg: string;
  /** The whole table, for further sheets; empty when this one has room for it. */
  tableRows: readonly PlanSheetVertexRow[];
}

function drawSigefSheet(plan: SigefPlan): SigefSheet | undefined {
  const { model, info, coordinateSystem, neighbours = [] } = plan;
  if (model.vertices.length < 3) return undefined;
  const fit = fitToSheet(model.vertices, readCoordinateSystem(coordinateSystem));
  const ground = laySheetGround(fit, coordinateSystem, plan.background);
  const { backdrop } = ground;
  const propertyLine = { backdrop, inkWidth: 1.4 } as const;
  const companyName = nameCompany(plan.company, unnamedCompany);
  const rows = buildPlanSheetVertexRows(model, coordinateSystem);
  const { points, vertexNames, panel, sideNames, occupied } = layoutDrawing(model, rows, ground);
  const tableRows = panel?.mode === 'full' ? [] : rows;
  const sheetCount = countSheets(tableRows.length);
  const panelContent = { rows, figures: describeFigures(model), sheetCount };
  const isEachVertexNamed = vertexNames.length === points.length;

  const svg = renderUprightSheet({
    clipId: 'sigefDrawing',
    header: {
      title: 'PLANTA — PADRÃO SIGEF',
      note: `${warnOfUnmeasuredGround(model.vertices)}Documento técnico ${companyName} — não substitui a certificação oficial do INCRA`,
      sheetCount,
    },
    ground,
    drawing: [
      renderParcelsAround(neighbours, fit, points, backdrop, occupied),
      backdrop === 'paper' ? renderPath(points, { fill: palette.fill }) : '',
      renderSheetOutline(points, propertyLine),
      ...renderVertexMarks(model, rows, points),
      renderNeighbourNames(sideNames, neighbourColors[backdrop]),
    ],
    tableBoxes: panel ? [growBox(panel.box, 3)] : [],
    over: [
      renderVertexNames(vertexNames, backdrop),
      panel ? renderCoordinatePanel(panel, panelContent, backdrop) : '',
    ],
    legend: [
      ...explainVertexMarks(model),
      ...(isEachVertexNamed ? [] : [{ text: `Vértice ${unnamedVertexNote}` }]),
      describePropertyLine(propertyLine),
    ],
    titleBlock: renderTitleBlock(model, info, companyName, ground),
  });
  return { svg, tableRows };
}

function renderTitleBlock(
  { area, perimeter, vertices }: MemorialModel,
  info: PropertyInfo,
  companyName: string,
  { system, fit }: SheetGround,
): string {
  const heights = nameSigefHeights(vertices);
  const geodetic = system.geodetic + (heights ? ` · altitudes ${heights}` : '');
  return renderSheetTitleBlock({
    title: `SELO TÉCNICO — ${companyName.toUpperCase()}`,
    fieldsBelowBand: 22,
    left: listPropertyFields(info, 'MATRÍCULA DO IMÓVEL'),
    right: [
      ...listTechnicianFields(info),
      ['NATUREZA / TIPO DE SERVIÇO', info.tipoServico],
      ...listSystemFields({ ...system, geodetic }),
    ],
    strip: [
      ['ÁREA', formatArea(area)],
      ['PERÍMETRO', formatDistance(perimeter)],
      ...listSheetFields(fit, info),
    ],
  });
}

/** Where names and coordinates stand, none on another. What is placed first keeps its place. */
function layoutDrawing(
  { vertices, segments }: MemorialModel,
  rows: readonly PlanSheetVertexRow[],
  { fit, graticule }: SheetGround,
) {
  const points = vertices.map(fit.toSheet);
  const marks = listMarkBoxes(fit);
  const graticuleBoxes = graticule.labels.map(({ box }) => box);
  const labels = rows.map(({ label }) => label);
  const vertexNames = placeVertexNames(points, labels, [...marks, ...graticuleBoxes]);
  const nameBoxes = vertexNames.map(({ box }) => box);
  // The panel may cover the graticule's labels, which are left out under it.
  const panel = placeCoordinatePanel(rows.length, points, [...marks, ...nameBoxes]);
  const taken = [...marks, ...graticuleBoxes, ...nameBoxes, ...(panel ? [panel.box] : [])];
  const leaders = vertexNames.flatMap((name) => name.leaders);
  const sideNames = placeNeighbourNames(points, segments, { frame: drawingBox, obstacles: taken, leaders });
  return { points, vertexNames, panel, sideNames, occupied: [...taken, ...sideNames.map(({ box }) => box)] };
}
