/*
 * Builds the printable SIGEF plan sheet from a surveyed ring. The vertices are fitted to the
 * sheet, and a layout step decides where vertex names, the coordinate panel and neighbour names go
 * before anything is drawn, because the drawing needs the list of occupied boxes. The panel's
 * outcome also sets the number of sheets: unless it holds the full table, table sheets may follow.
 * Points, vertices and vertex rows are matched by index throughout, so they must keep the same
 * order and length.
 */
import { readCoordinateSystem } from '../core/coordinateSystem';
import { formatArea, formatDistance, formatPlace } from '../core/format';
import type { NeighbourParcel } from '../core/publicFeature';
import type { CompanyInfo, MemorialModel, PropertyInfo } from '../core/records';
import { warnOfUnmeasuredGround } from '../core/vertexSources';
import { unnamedCompany } from '../print/companyIdentity';
import { nameCompany } from '../print/reportFacts';
import { renderText } from '../print/sheetText';
import { buildGraticule, type Graticule } from './graticule';
import { growBox, lineBetween } from './labelBoxes';
import { placeNeighbourNames, renderNeighbourNames } from './neighbourNames';
import { renderParcelsAround } from './parcelsAround';
import {
  computeMarkerScale,
  type PagePoint,
  planSheetPalette as palette,
  planSheetGeometry as sheet,
} from './planGeometry';
import { renderPlanPage } from './planHtml';
import { drawingBox, fitToSheet, formatScale, northArrowBox, type SheetFit, scaleBarBox } from './sheetFit';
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
import { renderCircle, renderPath } from './sheetShapes';
import { countSheets, numberSheet } from './sheetTable';
import { findLeaderEnd, placeVertexNames, renderVertexNames } from './sheetVertexNames';
import { placeCoordinatePanel, renderCoordinatePanel } from './sigefCoordinatePanel';
import { renderTableSheets } from './sigefTableHtml';
import { buildPlanSheetVertexRows, describeFigures, type PlanSheetVertexRow } from './sigefVertexRows';

/** The SIGEF plan sheet as a printable page; the empty text for fewer than 3 vertices. */
export function renderSigefPlanSheetHtml(
  model: MemorialModel,
  info: PropertyInfo,
  coordinateSystem: string,
  company?: CompanyInfo,
  background?: PlanSheetImage,
  neighbours: readonly NeighbourParcel[] = [],
): string {
  if (model.vertices.length < 3) return '';
  const fit = fitToSheet(model.vertices, readCoordinateSystem(coordinateSystem));
  const system = describeSheetSystem(coordinateSystem);
  const companyName = nameCompany(company, unnamedCompany);
  const propertyName = info.nomeImovel.trim() || 'Imóvel';
  const rows = buildPlanSheetVertexRows(model, coordinateSystem);
  const withBackground = background !== undefined;
  const graticule = buildGraticule(fit, withBackground);
  const layout = layoutDrawing(model, rows, fit, graticule);
  const { points, vertexNames, panel } = layout;
  // Only a full panel makes the table sheets needless. With a reduced panel or none at all, the
  // count follows from the number of rows, and the header, the panel and the page below all use
  // this one figure.
  const sheetCount = panel?.mode === 'full' ? 1 : countSheets(rows.length);
  // Placing may leave names out, so fewer names than points means that some vertices stand unnamed
  // on the drawing. The panel is told so.
  const areAllNamed = vertexNames.length === points.length;

  // Within the drawing, later entries cover earlier ones: the parcels around lie lowest, then the
  // fill, the outline, the vertex marks and the neighbours' names. Over a background image the
  // fill is left out so that the image stays visible, and the names turn from dark on white to
  // white on dark.
  const svg = renderUprightSheet({
    clipId: 'sigefDrawing',
    header: [
      'PLANTA — PADRÃO SIGEF',
      `${warnOfUnmeasuredGround(model.vertices)}Documento técnico ${companyName} — não substitui a certificação oficial do INCRA`,
      system.label,
      numberSheet(1, sheetCount),
    ],
    fit,
    background,
    graticule,
    drawing: [
      renderParcelsAround(neighbours, fit, points, withBackground, layout.occupied),
      withBackground ? '' : renderPath(points, { fill: palette.fill }),
      renderSheetOutline(points, withBackground, 1.4),
      ...renderVertexMarks(model, rows, points),
      renderNeighbourNames(
        layout.sideNames,
        withBackground
          ? { fill: palette.white, outline: palette.ink }
          : { fill: palette.ink, outline: palette.white },
      ),
    ],
    tableBoxes: panel ? [growBox(panel.box, 3)] : [],
    over: [
      renderVertexNames(vertexNames, withBackground),
      panel
        ? renderCoordinatePanel(panel, rows, describeFigures(model), sheetCount, withBackground, areAllNamed)
        : '',
    ],
    legend: renderLegend(system, withBackground),
    titleBlock: renderTitleBlock(model, info, system, fit, companyName),
  });
  // The table sheets are added under the same count that the header prints, so a sheet numbered as
  // the only one has none after it.
  return renderPlanPage({
    title: `Planta SIGEF — ${propertyName}`,
    orientation: 'portrait',
    svgs: [svg],
    sheets: sheetCount > 1 ? renderTableSheets(rows, model, propertyName, coordinateSystem) : [],
  });
}

/** Where names and coordinates stand, none on another. What is placed first keeps its place. */
function layoutDrawing(
  { vertices, segments }: MemorialModel,
  rows: readonly PlanSheetVertexRow[],
  fit: SheetFit,
  graticule: Graticule,
) {
  // The steps below depend on their order. Vertex names avoid the fixed furniture and the
  // graticule's labels, the panel avoids the furniture and the names, and the neighbours' names
  // avoid all of these and the leaders too.
  const points = vertices.map(fit.toSheet);
  const furniture = [northArrowBox, scaleBarBox(fit)];
  const graticuleBoxes = graticule.labels.map(({ box }) => box);
  const vertexNames = placeVertexNames(
    points,
    rows.map(({ label }) => label),
    [...furniture, ...graticuleBoxes],
  );
  const nameBoxes = vertexNames.map(({ box }) => box);
  // The panel may cover the graticule's labels, which are left out under it.
  const panel = placeCoordinatePanel(rows, points, [...furniture, ...nameBoxes]);
  // Unlike the panel, the neighbours' names must keep off the graticule's labels, so those boxes
  // come back into the list here.
  const taken = [...furniture, ...graticuleBoxes, ...nameBoxes, ...(panel ? [panel.box] : [])];
  const sideNames = placeNeighbourNames(
    points,
    segments,
    drawingBox,
    taken,
    vertexNames.map((name) => lineBetween(name.vertex, findLeaderEnd(name))),
  );
  // The occupied boxes include the neighbours' names just placed, so that the parcels drawn around
  // can keep clear of them.
  return { points, vertexNames, panel, sideNames, occupied: [...taken, ...sideNames.map(({ box }) => box)] };
}

/** Whether SIGEF's letter for a monument stands by itself in a name: "ABCD-M-0102", "M 12", but not "MARCO1". */
const isMonument = (names: string) => /(^|[-\s])m(?=$|[-\s])/i.test(names);

/**
 * The tip points up: y grows downwards, so tipY has to be the smaller of the two.
 */
function renderMonument(x: number, tipY: number, baseY: number, halfWidth: number): string {
  const corners = [
    { x, y: tipY },
    { x: x - halfWidth, y: baseY },
    { x: x + halfWidth, y: baseY },
  ];
  return renderPath(corners, { fill: palette.ink });
}

/**
 * Draws a filled triangle for a monument and a white circle for any other vertex. Both grow and
 * shrink with one scale taken from all the points, so the marks on a sheet stay alike in size.
 */
function renderVertexMarks(
  { vertices }: MemorialModel,
  rows: readonly PlanSheetVertexRow[],
  points: readonly PagePoint[],
): string[] {
  const scale = computeMarkerScale(points, 6);
  // The label and the survey's name are joined with a space, which lets the letter be found at the
  // end of one or the start of the other. Label "3" with name "M-01" gives "3 M-01", a monument;
  // "3 MARCO1" is drawn as a circle.
  return points.map(({ x, y }, i) =>
    // Where the sheet numbers the vertices itself, the survey's own name tells what stands there.
    isMonument(`${rows[i]!.label} ${vertices[i]!.name}`)
      ? renderMonument(x, y - 3 * scale, y + 2.5 * scale, 3 * scale)
      : renderCircle(x, y, 2.1 * scale, { fill: palette.white, stroke: palette.ink, strokeWidth: scale }),
  );
}

function renderLegend(system: SheetSystem, withBackground: boolean): string {
  const [x, y] = [sheet.margin, sheet.legendTop];
  // The samples have fixed sizes and do not follow the marker scale. The line sample has the width
  // of 1.4 used for the outline, so the two should be changed together.
  const marks = [
    renderMonument(x + 11, y + 4, y + 10, 3),
    renderText(x + 18, y + 11, 'Vértice tipo M (marco)', legendText),
    renderCircle(x + 135, y + 8, 2.1, { fill: palette.white, stroke: palette.ink }),
    renderText(x + 142, y + 11, 'Vértice tipo P (ponto)', legendText),
    renderLegendLine(x + 252, x + 278, y + 8, withBackground, 1.4),
    renderText(x + 284, y + 11, 'Limite do imóvel', legendText),
    renderGraticuleMark(x + 398, x + 408, system),
  ];
  return renderSheetLegend(marks, withBackground);
}

/**
 * Gathers captions and values; the shared sheet frame does the drawing. Area and perimeter come
 * from the model, the scale from the same fit as the drawing, and the rest from the property
 * record and the coordinate system.
 */
function renderTitleBlock(
  { area, perimeter }: MemorialModel,
  info: PropertyInfo,
  system: SheetSystem,
  fit: SheetFit,
  companyName: string,
): string {
  return renderSheetTitleBlock({
    title: `SELO TÉCNICO — ${companyName.toUpperCase()}`,
    fieldsBelowBand: 22,
    left: [
      ['DENOMINAÇÃO', info.nomeImovel],
      ['PROPRIETÁRIO(A)', info.proprietario],
      ['CPF/CNPJ', info.cpfCnpj],
      ['MATRÍCULA DO IMÓVEL', info.matricula],
      ['COMARCA / CARTÓRIO', info.comarca],
      ['MUNICÍPIO / UF', formatPlace(info, ' / ')],
    ],
    right: [
      ['RESPONSÁVEL TÉCNICO(A)', info.tecnico],
      ['CONSELHO / REGISTRO', info.crea],
      ['DOCUMENTO DE RT (ART/TRT)', info.art],
      ['NATUREZA / TIPO DE SERVIÇO', info.tipoServico],
      ['SISTEMA GEODÉSICO', system.geodetic],
      ['SISTEMA DE COORDENADAS', system.coordinates],
    ],
    strip: [
      ['ÁREA', formatArea(area)],
      ['PERÍMETRO', formatDistance(perimeter)],
      ['ESCALA', formatScale(fit)],
      ['DATA', info.dataLaudo],
    ],
  });
}
