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
import { isEasting } from '../core/utmCoordinates';
import { formatSigefHeights, warnOfUnmeasuredGround } from '../core/vertexSources';
import { unnamedCompany } from '../print/companyIdentity';
import { escapeSheetText, measureText, renderOutlinedText, renderText, wrapText } from '../print/sheetText';
import { boxAround, growBox, type LabelBox, leaderBetween, overlapsAnyBox } from './labelBoxes';
import { placeNeighbourNames, renderNeighbourNames } from './neighbourNames';
import {
  clampValue,
  computeMarkerScale,
  computePointsCentroid,
  isPointInsidePolygon,
  type PagePoint,
  planSheetPalette as palette,
  planSheetGeometry as sheet,
} from './planGeometry';
import { renderPlanPage } from './planHtml';
import {
  buildGraticule,
  describeSheetSystem,
  drawingFrame,
  fitToSheet,
  formatScale,
  legendText,
  northArrowBox,
  type PlanSheetImage,
  renderGraticuleMark,
  renderLegendLine,
  renderSheetLegend,
  renderSheetOutline,
  renderSheetTitleBlock,
  renderUprightSheet,
  type SheetFit,
  type SheetSystem,
  scaleBarBox,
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
  const companyName = company?.nomeEmpresa.trim() || unnamedCompany;
  const points = model.vertices.map(fit.toSheet);
  const labels = model.vertices.map((vertex, i) => nameOnSheet(vertex, i, model));
  const rows = buildPlanSheetVertexRows(model, coordinateSystem);
  const withBackground = background !== undefined;

  const graticule = buildGraticule(fit, withBackground);
  const graticuleBoxes = graticule.labels.map(({ box }) => box);
  const furniture = [northArrowBox, scaleBarBox(fit)];
  const names = placeVertexNames(points, labels, [...furniture, ...graticuleBoxes]);
  const nameBoxes = names.map(({ box }) => box);
  const panel = placeCoordinatePanel(rows, points, [...furniture, ...nameBoxes]);
  const sheetCount = panel?.mode === 'full' ? 1 : countSheets(rows.length);
  const markScale = computeMarkerScale(points, 6);
  const occupied = [...furniture, ...graticuleBoxes, ...nameBoxes, ...(panel ? [panel.box] : [])];
  const ownNames = placeNeighbourNames(
    points,
    model.segments,
    { x0: drawingFrame.left, y0: drawingFrame.top, x1: drawingFrame.right, y1: drawingFrame.bottom },
    occupied,
    names.map((name) => leaderBetween(name.vertex, findLeaderEnd(name))),
  );
  occupied.push(...ownNames.map(({ box }) => box));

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
      renderNeighbours(neighbours, fit, points, withBackground, occupied),
      withBackground ? '' : renderPath(points, { fill: palette.fill }),
      renderSheetOutline(points, withBackground, 1.4),
      ...model.vertices.map((vertex, i) =>
        // Where the sheet numbers the vertices itself, the survey's own name tells what stands there.
        renderVertexMark(fit.toSheet(vertex), `${labels[i]} ${vertex.name}`, markScale),
      ),
      renderNeighbourNames(
        ownNames,
        withBackground
          ? { fill: palette.white, outline: palette.ink }
          : { fill: palette.ink, outline: palette.white },
      ),
    ],
    tableBoxes: panel ? [growBox(panel.box, 3)] : [],
    over: [
      renderVertexNames(names, withBackground),
      panel
        ? renderCoordinatePanel(
            panel,
            rows,
            describeFigures(model),
            sheetCount,
            withBackground,
            names.length === points.length,
          )
        : '',
    ],
    legend: renderLegend(system, withBackground),
    titleBlock: renderTitleBlock(model, info, system, fit, companyName),
  });
  const propertyName = info.nomeImovel.trim() || 'Imóvel';
  return renderPlanPage({
    title: `Planta SIGEF — ${propertyName}`,
    orientation: 'portrait',
    svgs: [svg],
    sheets: Array.from({ length: sheetCount - 1 }, (_, index) => {
      const sheetRows = rows.slice(index * rowsPerSheet, (index + 1) * rowsPerSheet);
      const total =
        index === sheetCount - 2
          ? `<p>Área total: ${formatArea(model.area)} · Perímetro: ${formatDistance(model.perimeter)}</p>`
          : '';
      return renderOverflowSheet(
        propertyName,
        numberSheet(index + 2, sheetCount),
        sheetRows,
        total,
        coordinateSystem,
      );
    }),
  });
}

function describeFigures({ vertices, area, perimeter }: MemorialModel): PanelFigures {
  const eastings = vertices.map(({ e }) => e);
  const northings = vertices.map(({ n }) => n);
  const lengths = sidesOf(vertices).map(([from, to]) => computeSideDistance(from, to));
  const longest = lengths.indexOf(Math.max(...lengths));
  const azimuth = computeSideAzimuth(valueAround(vertices, longest), valueAround(vertices, longest + 1));
  // Measured like a side, so that a rectangular lot's extent reads the same as the length of its sides.
  const southWest = { e: Math.min(...eastings), n: Math.min(...northings) };
  const extentE = computeSideDistance(southWest, { ...southWest, e: Math.max(...eastings) });
  const extentN = computeSideDistance(southWest, { ...southWest, n: Math.max(...northings) });
  return {
    area: formatArea(area),
    perimeter: formatDistance(perimeter),
    extentE: formatDistance(extentE),
    extentN: formatDistance(extentN),
    longestSideAzimuth: formatSheetAzimuth(azimuth),
  };
}

const isMonument = (names: string) => /(^|[-\s])m(?=$|[-\s])/i.test(names);

function renderMonument(x: number, tipY: number, baseY: number, halfWidth: number): string {
  const corners = [
    { x, y: tipY },
    { x: x - halfWidth, y: baseY },
    { x: x + halfWidth, y: baseY },
  ];
  return renderPath(corners, { fill: palette.ink });
}

function renderVertexMark({ x, y }: PagePoint, names: string, scale: number): string {
  if (isMonument(names)) return renderMonument(x, y - 3 * scale, y + 2.5 * scale, 3 * scale);
  return renderCircle(x, y, 2.1 * scale, { fill: palette.white, stroke: palette.ink, strokeWidth: scale });
}

const neighbourFontSize = 5.5;
const neighbourLineWidth = 62;

/** Parcels around the property, each with its whole name where the drawing has room for it. */
function renderNeighbours(
  neighbours: readonly NeighbourParcel[],
  fit: SheetFit,
  property: readonly PagePoint[],
  withBackground: boolean,
  occupied: readonly LabelBox[],
): string {
  const paint = {
    fill: 'rgba(255,255,255,0.04)',
    stroke: withBackground ? 'rgba(255,255,255,0.6)' : 'rgba(40,40,40,0.55)',
    strokeWidth: 0.7,
    dashes: '3,2',
  };
  const colors = withBackground
    ? { fill: palette.white, outline: palette.ink }
    : { fill: palette.soft, outline: palette.white };
  const taken = [...occupied];
  const shapes: string[] = [];
  const texts: string[] = [];
  for (const { label, ringsLatLon } of neighbours) {
    const rings = ringsLatLon
      .filter((ring) => ring.length >= 3)
      .map((ring) => ring.map(([lon, lat]) => fit.geoToSheet(lat, lon)));
    shapes.push(...rings.map((ring) => renderPath(ring, paint)));
    const name = label.trim();
    const [outline] = rings;
    if (!name || !outline) continue;
    const font = { size: neighbourFontSize };
    const lines = wrapText(name, neighbourLineWidth, font, true);
    const halfWidth = Math.max(...lines.map((line) => measureText(line, font))) / 2 + 2;
    const halfHeight = (lines.length * neighbourFontSize * 1.15) / 2 + 1;
    const place = findNeighbourPlace(outline, property, halfWidth, halfHeight, taken);
    if (!place) continue;
    taken.push(boxAround(place, halfWidth, halfHeight));
    const firstY = place.y - ((lines.length - 1) * neighbourFontSize * 1.15) / 2;
    texts.push(
      ...lines.map((line, i) =>
        renderOutlinedText(
          place.x,
          firstY + i * neighbourFontSize * 1.15,
          line,
          { ...font, anchor: 'middle', central: true, fill: colors.fill },
          { color: colors.outline, width: 0.5 },
        ),
      ),
    );
  }
  return [...shapes, ...texts].join('');
}

/** The free place nearest to the parcel's middle, inside its visible part and outside the property. */
function findNeighbourPlace(
  ring: readonly PagePoint[],
  property: readonly PagePoint[],
  halfWidth: number,
  halfHeight: number,
  taken: readonly LabelBox[],
): PagePoint | undefined {
  const minX = drawingFrame.left + halfWidth + 2;
  const maxX = drawingFrame.right - halfWidth - 2;
  const minY = drawingFrame.top + halfHeight + 2;
  const maxY = drawingFrame.bottom - halfHeight - 2;
  const mean = computePointsCentroid(ring);
  const middle = { x: clampValue(mean.x, minX, maxX), y: clampValue(mean.y, minY, maxY) };
  const xs = ring.map(({ x }) => clampValue(x, minX, maxX));
  const ys = ring.map(({ y }) => clampValue(y, minY, maxY));
  const [left, right, top, bottom] = [Math.min(...xs), Math.max(...xs), Math.min(...ys), Math.max(...ys)];
  const places = [middle];
  for (let i = 0; i <= 16; i++) {
    for (let j = 0; j <= 16; j++) {
      places.push({ x: left + ((right - left) * i) / 16, y: top + ((bottom - top) * j) / 16 });
    }
  }
  const distance = ({ x, y }: PagePoint) => Math.hypot(x - middle.x, y - middle.y);
  return places
    .sort((a, b) => distance(a) - distance(b))
    .find(
      (place) =>
        !overlapsAnyBox(boxAround(place, halfWidth, halfHeight), taken) &&
        isPointInsidePolygon(place.x, place.y, ring) &&
        !isPointInsidePolygon(place.x, place.y, property),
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
    firstY: 966,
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

interface OverflowColumn {
  title: string;
  key: keyof PlanSheetVertexRow;
  isNumber?: boolean;
}

const listOverflowColumns = ([latitude, longitude]: readonly [string, string]): OverflowColumn[] => [
  { title: 'Vértice', key: 'label' },
  { title: 'Azimute', key: 'azi' },
  { title: 'Dist. (m)', key: 'dist', isNumber: true },
  { title: latitude, key: 'lat' },
  { title: longitude, key: 'lon' },
  { title: 'E (m)', key: 'e', isNumber: true },
  { title: 'N (m)', key: 'nn', isNumber: true },
  { title: 'Z (m)', key: 'z', isNumber: true },
];

function renderOverflowSheet(
  propertyName: string,
  sheetNumber: string,
  rows: readonly PlanSheetVertexRow[],
  total: string,
  coordinateSystem: string,
): string {
  const overflowColumns = listOverflowColumns(nameDegreeColumns(coordinateSystem));
  const head = overflowColumns
    .map(({ title, isNumber }) => (isNumber ? `<th class="number">${title}</th>` : `<th>${title}</th>`))
    .join('');
  const body = rows.map((row) => {
    const cells = overflowColumns.map(({ key, isNumber }) => {
      const text = escapeSheetText(row[key]);
      if (key === 'label') return `<td><b>${text}</b></td>`;
      return isNumber ? `<td class="number">${text}</td>` : `<td>${text}</td>`;
    });
    return `<tr>${cells.join('')}</tr>`;
  });
  return `<section class="sheet">
<h2><span>TABELA DE COORDENADAS — ${escapeSheetText(propertyName)}</span><span>${sheetNumber}</span></h2>
<table><thead><tr>${head}</tr></thead><tbody>
${body.join('\n')}
</tbody></table>
${total}</section>`;
}
