import { nameDegreeColumns, readCoordinateSystem, surveyToLatLon } from '../core/coordinateSystem';
import {
  formatArea,
  formatCoordinate,
  formatDecimal,
  formatDistance,
  formatDmsPrecise,
  formatPlace,
  formatSheetDms,
  missingMark,
} from '../core/format';
import { sidesOf, valueAround } from '../core/geometry/ring';
import type { NeighbourParcel } from '../core/publicFeature';
import type { CompanyInfo, MemorialModel, PropertyInfo, SurveyPoint } from '../core/records';
import { computeSideAzimuth, computeSideDistance } from '../core/ringGeometry';
import { isEasting } from '../core/utmRanges';
import { formatSigefHeights, warnOfUnmeasuredGround } from '../core/vertexSources';
import { unnamedCompany } from '../print/companyIdentity';
import { nameCompany } from '../print/reportFacts';
import { escapeSheetText, renderText } from '../print/sheetText';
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
import { drawingFrame, fitToSheet, formatScale, northArrowBox, type SheetFit, scaleBarBox } from './sheetFit';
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
import { countSheets, numberSheet, rowsPerSheet } from './sheetTable';
import { findLeaderEnd, placeVertexNames, renderVertexNames } from './sheetVertexNames';
import {
  type PanelFigures,
  type PlanSheetVertexRow,
  placeCoordinatePanel,
  renderCoordinatePanel,
} from './sigefCoordinatePanel';
import { measureExtent } from './surveyExtent';

function nameOnSheet({ name }: SurveyPoint, index: number, { segments }: MemorialModel): string {
  return segments[index]?.fromLabel || name || `P${index + 1}`;
}

const formatNumber = (value: number) => (Number.isFinite(value) ? formatDecimal(value, 2) : missingMark);
const formatAngle = (degrees: number) => (Number.isFinite(degrees) ? formatSheetDms(degrees) : missingMark);

/** With thousandths of a second: a tenth is three metres on the ground. */
const formatDegrees = (degrees: number) =>
  Number.isFinite(degrees) ? (degrees < 0 ? '-' : '') + formatDmsPrecise(Math.abs(degrees)) : missingMark;
const formatMetres = (metres: number) => (Number.isFinite(metres) ? formatCoordinate(metres) : missingMark);

/** An azimuth that would print as 360° is north. */
const formatSheetAzimuth = (degrees: number) => formatAngle(degrees >= 360 - 0.05 / 3600 ? 0 : degrees);

export function buildPlanSheetVertexRows(
  model: MemorialModel,
  coordinateSystem: string,
): PlanSheetVertexRow[] {
  const system = readCoordinateSystem(coordinateSystem);
  const isPlaced = isEasting(model.centroid.e);
  const heights = formatSigefHeights(model.vertices, 2);
  return sidesOf(model.vertices).map(([vertex, next], i) => {
    const { lat, lon } = surveyToLatLon(vertex, system);
    return {
      label: nameOnSheet(vertex, i, model),
      azi: formatSheetAzimuth(computeSideAzimuth(vertex, next)),
      dist: formatNumber(computeSideDistance(vertex, next)),
      lat: isPlaced ? formatDegrees(lat) : missingMark,
      lon: isPlaced ? formatDegrees(lon) : missingMark,
      e: formatMetres(vertex.e),
      nn: formatMetres(vertex.n),
      z: heights[i]!,
    };
  });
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
  const sheetCount = panel?.mode === 'full' ? 1 : countSheets(rows.length);
  const areAllNamed = vertexNames.length === points.length;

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
  const taken = [...furniture, ...graticuleBoxes, ...nameBoxes, ...(panel ? [panel.box] : [])];
  const sideNames = placeNeighbourNames(
    points,
    segments,
    { x0: drawingFrame.left, y0: drawingFrame.top, x1: drawingFrame.right, y1: drawingFrame.bottom },
    taken,
    vertexNames.map((name) => lineBetween(name.vertex, findLeaderEnd(name))),
  );
  return { points, vertexNames, panel, sideNames, occupied: [...taken, ...sideNames.map(({ box }) => box)] };
}

function describeFigures({ vertices, area, perimeter }: MemorialModel): PanelFigures {
  const { minE, maxE, minN, maxN } = measureExtent(vertices);
  const lengths = sidesOf(vertices).map(([from, to]) => computeSideDistance(from, to));
  const longest = lengths.indexOf(Math.max(...lengths));
  const azimuth = computeSideAzimuth(valueAround(vertices, longest), valueAround(vertices, longest + 1));
  // Measured like a side, so that a rectangular lot's extent reads the same as the length of its sides.
  const southWest = { e: minE, n: minN };
  const extentE = computeSideDistance(southWest, { e: maxE, n: minN });
  const extentN = computeSideDistance(southWest, { e: minE, n: maxN });
  return {
    area: formatArea(area),
    perimeter: formatDistance(perimeter),
    extentE: formatDistance(extentE),
    extentN: formatDistance(extentN),
    longestSideAzimuth: formatSheetAzimuth(azimuth),
  };
}

/** Whether SIGEF's letter for a monument stands by itself in a name: "ABCD-M-0102", "M 12", but not "MARCO1". */
const isMonument = (names: string) => /(^|[-\s])m(?=$|[-\s])/i.test(names);

function renderMonument(x: number, tipY: number, baseY: number, halfWidth: number): string {
  const corners = [
    { x, y: tipY },
    { x: x - halfWidth, y: baseY },
    { x: x + halfWidth, y: baseY },
  ];
  return renderPath(corners, { fill: palette.ink });
}

function renderVertexMarks(
  { vertices }: MemorialModel,
  rows: readonly PlanSheetVertexRow[],
  points: readonly PagePoint[],
): string[] {
  const scale = computeMarkerScale(points, 6);
  return points.map(({ x, y }, i) =>
    // Where the sheet numbers the vertices itself, the survey's own name tells what stands there.
    isMonument(`${rows[i]!.label} ${vertices[i]!.name}`)
      ? renderMonument(x, y - 3 * scale, y + 2.5 * scale, 3 * scale)
      : renderCircle(x, y, 2.1 * scale, { fill: palette.white, stroke: palette.ink, strokeWidth: scale }),
  );
}

function renderLegend(system: SheetSystem, withBackground: boolean): string {
  const [x, y] = [sheet.margin, sheet.legendTop];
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

interface TableColumn {
  title: string;
  key: keyof PlanSheetVertexRow;
  isNumber?: boolean;
}

const listTableColumns = ([latitude, longitude]: readonly [string, string]): TableColumn[] => [
  { title: 'Vértice', key: 'label' },
  { title: 'Azimute', key: 'azi' },
  { title: 'Dist. (m)', key: 'dist', isNumber: true },
  { title: latitude, key: 'lat' },
  { title: longitude, key: 'lon' },
  { title: 'E (m)', key: 'e', isNumber: true },
  { title: 'N (m)', key: 'nn', isNumber: true },
  { title: 'Z (m)', key: 'z', isNumber: true },
];

/** The whole table of coordinates on sheets of its own, the totals under its last row. */
function renderTableSheets(
  rows: readonly PlanSheetVertexRow[],
  { area, perimeter }: MemorialModel,
  propertyName: string,
  coordinateSystem: string,
): string[] {
  const columns = listTableColumns(nameDegreeColumns(coordinateSystem));
  const head = columns
    .map(({ title, isNumber }) => (isNumber ? `<th class="number">${title}</th>` : `<th>${title}</th>`))
    .join('');
  const renderRow = (row: PlanSheetVertexRow) => {
    const cells = columns.map(({ key, isNumber }) => {
      const text = escapeSheetText(row[key]);
      if (key === 'label') return `<td><b>${text}</b></td>`;
      return isNumber ? `<td class="number">${text}</td>` : `<td>${text}</td>`;
    });
    return `<tr>${cells.join('')}</tr>`;
  };
  const sheetCount = countSheets(rows.length);
  return Array.from({ length: sheetCount - 1 }, (_, i) => {
    const isLast = i === sheetCount - 2;
    return `<section class="sheet">
<h2><span>TABELA DE COORDENADAS — ${escapeSheetText(propertyName)}</span><span>${numberSheet(i + 2, sheetCount)}</span></h2>
<table><thead><tr>${head}</tr></thead><tbody>
${rows
  .slice(i * rowsPerSheet, (i + 1) * rowsPerSheet)
  .map(renderRow)
  .join('\n')}
</tbody></table>
${isLast ? `<p>Área total: ${formatArea(area)} · Perímetro: ${formatDistance(perimeter)}</p>` : ''}</section>`;
  });
}
