/*
 * Builds the classic plan as SVG text and wraps it as a printable page. The sheet is made of fixed
 * rectangles for header, drawing and title block, beside a panel drawn elsewhere. One scale is
 * computed from the survey's extent and serves both the outline and the scale bar, so the two
 * agree. The label layout decides where names go and is told which areas to keep off. The exported
 * functions take the same arguments and build on each other: sheet, then pages with the coordinate
 * appendix, then HTML.
 */
import {
  formatArea,
  formatCoordinateSystemLabel,
  formatDistance,
  formatPlace,
  formatTextOrDash,
} from '../core/format';
import { sidesOf } from '../core/geometry/ring';
import type { CompanyInfo, MemorialModel, PropertyInfo } from '../core/records';
import { getVertexLabel } from '../core/vertexNames';
import { maySpeakOfSurvey, titlePlan, warnOfUnmeasuredGround } from '../core/vertexSources';
import type { LonLatBox } from '../core/webMercator';
import { findCompanyLogo } from '../print/companyIdentity';
import {
  formatStep,
  renderFieldValue,
  renderText,
  renderTextBlock,
  renderTextWithin,
} from '../print/sheetText';
import { numberPlanSheet, renderCoordinateAppendix } from './coordinateAppendix';
import type { LabelBox } from './labelBoxes';
import { layoutPlanLabels, unnamedVertexNote } from './labelLayout';
import { renderNeighbourNames } from './neighbourNames';
import {
  renderNorthArrow,
  renderSideLabel,
  renderVertexLeader,
  renderVertexMarker,
} from './planClassicMarks';
import { maxTableRows, panel, renderClassicPanel } from './planClassicPanel';
import {
  classicDrawingMargin,
  classicPlanColors as colors,
  computeMarkerScale,
  computePointsCentroid,
  type PagePoint,
  planPageHeight,
  planPageWidth,
  planScaleBar,
} from './planGeometry';
import { renderPlanPage } from './planHtml';
import { bottomOf, rightOf } from './sheetArea';
import { renderBox, renderImage, renderLine, renderPath, renderSheetSvg } from './sheetShapes';
import { measureExtent, placeOnSheet } from './surveyExtent';

// The parts of the sheet; what stands in one is placed from its edges.
const header = { x: 12, y: 12, width: 1166, height: 52 } as const;
/**
 * Ends at 877 across and 706 down. That leaves 4 units to the title block at 710, as many as
 * between the header's end at 64 and the drawing's top at 68.
 */
const drawing = { x: 12, y: 68, width: 865, height: 638 } as const;
const titleBlock = { x: 12, y: 710, width: 1166, height: 120 } as const;
const paleBlue = '#94b8e0';
/**
 * Starts at 32 across and 684 down, and may be up to 259.5 long, which is 30% of the drawing's
 * width.
 */
const scaleBar = { x: drawing.x + 20, y: bottomOf(drawing) - 22, maxLength: drawing.width * 0.3 } as const;
const northArrow = { x: rightOf(drawing) - 48, y: drawing.y + 52 } as const;
const orderNote = { x: drawing.x + 8, y: drawing.y + 12 } as const;

/** The drawing's own furniture, which no label may cover. */
const northArrowBox: LabelBox = {
  x0: northArrow.x - 25,
  y0: northArrow.y - 34,
  x1: northArrow.x + 25,
  y1: northArrow.y + 25,
};
/**
 * Covers the caption above the bar and the figures below it. The 20 units past the longest bar
 * leave room for the last figure, which is centred on the bar's end and so reaches beyond it.
 */
const scaleBarBox: LabelBox = {
  x0: scaleBar.x - 12,
  y0: scaleBar.y - 14,
  x1: scaleBar.x + scaleBar.maxLength + 20,
  y1: bottomOf(drawing),
};
/**
 * Kept free even when the note isn't printed: whether a vertex stays unnamed is known only after
 * the labels have been laid out.
 */
const orderNoteBox: LabelBox = {
  x0: orderNote.x - 6,
  y0: orderNote.y - 11,
  x1: orderNote.x + 180,
  y1: orderNote.y + 6,
};
/**
 * With the box below, this closes off the full width of the page over and under the drawing, so no
 * label slips into the header or the title block.
 */
const aboveDrawing: LabelBox = { x0: 0, y0: 0, x1: planPageWidth, y1: drawing.y - 1 };
const belowDrawing: LabelBox = { x0: 0, y0: bottomOf(drawing) - 2, x1: planPageWidth, y1: planPageHeight };

/**
 * The topographic plan as a printable page; the empty text for fewer than 3 vertices. The perimeter stands on the
 * location picture only where the picture's extent is known.
 */
export function renderPlanHtml(...facts: Parameters<typeof renderPlanSvg>): string {
  // No pages means too few vertices, and the empty text is passed on instead of an empty page.
  const svgs = renderPlanPages(...facts);
  if (svgs.length === 0) return '';
  const [polygon, info] = facts;
  // The title calls the plan topographic only where the sources of the vertices allow to speak of
  // a survey.
  const kind = maySpeakOfSurvey(polygon.vertices) ? 'Planta Topográfica' : 'Planta';
  return renderPlanPage({
    title: `${kind} — ${info.nomeImovel || 'Imóvel'}`,
    orientation: 'landscape',
    svgs,
  });
}

/** The plan, followed by all coordinates where its table has no room for them. */
export function renderPlanPages(...facts: Parameters<typeof renderPlanSvg>): string[] {
  const sheet = renderPlanSvg(...facts);
  // Without a sheet there is no appendix either.
  if (!sheet) return [];
  const [polygon, info, coordinateSystem, , companyInfo] = facts;
  // Exactly `maxTableRows` vertices still fit the table on the sheet; one more brings the
  // appendix.
  if (polygon.vertices.length <= maxTableRows) return [sheet];
  return [sheet, ...renderCoordinateAppendix(polygon, info, coordinateSystem, companyInfo, 'A')];
}

/** The plan's own sheet. */
export function renderPlanSvg(
  polygon: MemorialModel,
  info: PropertyInfo,
  coordinateSystem: string,
  locationImageDataUrl?: string,
  companyInfo?: CompanyInfo,
  locationExtent?: LonLatBox,
): string {
  if (polygon.vertices.length < 3) return '';
  const systemLabel = formatCoordinateSystemLabel(coordinateSystem);
  const extent = measureExtent(polygon.vertices);
  const usable = 1 - 2 * classicDrawingMargin;
  // The smaller ratio wins, so the whole outline fits both ways. For a survey 1000 wide and 200
  // high the ratios are 0.865 and 3.19 times the usable share: the width decides, and height is
  // left over.
  const scale = Math.min((drawing.width * usable) / extent.spanE, (drawing.height * usable) / extent.spanN);
  const points = placeOnSheet(polygon.vertices, extent, scale, {
    x: drawing.x + drawing.width / 2,
    y: drawing.y + drawing.height / 2,
  });
  // The order is the order of painting. The background must come first, and the north arrow and
  // scale bar must follow the drawing, whose white ground would cover them.
  return renderSheetSvg(planPageWidth, planPageHeight, [
    renderBox(0, 0, planPageWidth, planPageHeight, { fill: colors.bg }),
    renderBorder(3, 3),
    renderBorder(8, 0.7),
    renderHeader(polygon, systemLabel, companyInfo),
    renderDrawing(polygon, points),
    renderNorthArrow(northArrow),
    renderScaleBar(extent.spanE, scale),
    ...renderClassicPanel(polygon, coordinateSystem, locationImageDataUrl, locationExtent),
    renderTitleBlock(polygon, info, companyInfo?.nomeEmpresa ?? ''),
    renderBorder(3, 1.5),
  ]);
}

/**
 * The inset is taken off on both sides: an inset of 8 makes the frame 16 narrower and 16 lower
 * than the page.
 */
function renderBorder(inset: number, strokeWidth: number): string {
  return frame(inset, inset, planPageWidth - 2 * inset, planPageHeight - 2 * inset, strokeWidth);
}

function frame(x: number, y: number, width: number, height: number, strokeWidth: number): string {
  return renderBox(x, y, width, height, { stroke: colors.navy, strokeWidth });
}

function renderHeader(
  { vertices }: MemorialModel,
  systemLabel: string,
  company: CompanyInfo | undefined,
): string {
  const name = company?.nomeEmpresa.trim() ?? '';
  const logo = findCompanyLogo(company);
  // A logo replaces the name unless the company asks for both. Without a logo the name is shown,
  // and a blank name is never printed.
  const withName = name !== '' && (!logo || company?.mostrarNomeComLogo === true);
  const { x, y, width, height } = header;
  const companyEnd = x + 240;
  // Alone, the logo may take 230 units. Beside a name it gets 44, from 17 to 61, and the name
  // starts at 67 and has 179 units up to the dividing line's margin.
  const logoWidth = withName ? 44 : companyEnd - x - 10;
  const nameX = logo ? x + 55 : x + 5;
  const titleX = companyEnd + 16;
  const nameStyle = { size: logo ? 13 : 15, letterSpacing: logo ? 0.3 : 0.4, bold: true, fill: colors.white };
  const lightText = { fill: paleBlue } as const;
  // The page count uses the same limit as `renderPlanPages`; if only one of them changed, the
  // printed count would no longer match the pages. The `trim` removes the blank that is left when
  // there is no warning about the ground.
  return [
    renderBox(x, y, width, height, { fill: colors.navy }),
    renderLine(companyEnd, y, companyEnd, y + height, { stroke: colors.navyMid }),
    logo ? renderImage(logo, { x: x + 5, y: y + 5, width: logoWidth, height: height - 10 }, 'inside') : '',
    withName ? renderTextBlock(nameX, y + height / 2, name, companyEnd - 6 - nameX, 3, nameStyle) : '',
    renderText(titleX, y + 22, titlePlan(vertices), {
      size: 14,
      bold: true,
      letterSpacing: 0.5,
      fill: colors.white,
    }),
    renderTextWithin(
      titleX,
      y + 38,
      `Coordenadas planas — ${systemLabel}. ${warnOfUnmeasuredGround(vertices)}`.trim(),
      x + width - 20 - titleX,
      { size: 9, ...lightText },
    ),
    renderText(
      x + width - 16,
      y + 22,
      `Fl. ${numberPlanSheet(1, vertices.length > maxTableRows ? vertices.length : 0)}`,
      { size: 10, anchor: 'end', ...lightText },
    ),
  ].join('');
}

function renderDrawing(polygon: MemorialModel, points: PagePoint[]): string {
  const { segments, vertices, preserveNames } = polygon;
  const labels = vertices.map((_, i) => getVertexLabel(polygon, i));
  // Names that are preserved get no separate codes. Otherwise a vertex without a name gets an
  // empty text, so that the list keeps one entry for each vertex and can be read by index.
  const codes = preserveNames ? undefined : vertices.map(({ name }) => (name ? `(${name})` : ''));
  const centroid = computePointsCentroid(points);
  // Places all labels before anything is drawn. The frame is the drawing itself, and the obstacles
  // are its furniture and the areas above and below it.
  const layout = layoutPlanLabels({
    pts: points,
    segments,
    vertices,
    centX: centroid.x,
    centY: centroid.y,
    sideX: panel.x,
    labels,
    codes,
    frame: { x0: drawing.x, y0: drawing.y, x1: rightOf(drawing), y1: bottomOf(drawing) },
    obstacles: [aboveDrawing, orderNoteBox, northArrowBox, scaleBarBox, belowDrawing],
  });
  const markerScale = computeMarkerScale(points);
  const shadowPaint = { stroke: colors.navy, strokeWidth: 2.5, opacity: 0.12 };
  // The same outline once more, one unit to the right and down, faint and wide, drawn side by side
  // under the real one.
  const shadow = sidesOf(points).map(([from, to]) =>
    renderLine(from.x + 1, from.y + 1, to.x + 1, to.y + 1, shadowPaint),
  );
  // Seven and five inner lines cut the drawing into 8 columns and 6 rows. They divide the paper
  // evenly and don't stand for round coordinates.
  const gridPaint = { stroke: colors.gridLine, strokeWidth: 0.4, dashes: '2,4' };
  const { x: left, y: top, width, height } = drawing;
  const gridLines = [
    ...[1, 2, 3, 4, 5, 6, 7]
      .map((k) => left + (k * width) / 8)
      .map((x) => renderLine(x, top, x, top + height, gridPaint)),
    ...[1, 2, 3, 4, 5]
      .map((k) => top + (k * height) / 6)
      .map((y) => renderLine(left, y, left + width, y, gridPaint)),
  ];
  // The property's fill is partly transparent, so the grid shows through. Shadow, outline,
  // leaders, side labels, neighbours' names and markers follow, each over the one before. The
  // markers use the unfiltered list because `codes` is read by the same index. The note about
  // unnamed vertices appears as soon as one label is not shown.
  return [
    renderBox(left, top, width, height, { fill: colors.white, stroke: colors.navy, strokeWidth: 0.8 }),
    ...gridLines,
    renderPath(points, { fill: colors.polyFill, fillOpacity: 0.55 }),
    ...shadow,
    renderPath(points, { stroke: colors.polyStroke, strokeWidth: 2, roundJoins: true }),
    // All leaders lie below all labels: one that passes a label must not strike it out.
    ...layout.vertexLabels
      .filter(({ useLeader, showLabel }) => useLeader && showLabel)
      .map(renderVertexLeader),
    ...layout.segmentLabels.map(renderSideLabel),
    renderNeighbourNames(layout.neighbours, { fill: colors.textMid, outline: colors.white }),
    ...layout.vertexLabels.map((placement, i) => renderVertexMarker(placement, codes?.[i], markerScale)),
    layout.vertexLabels.every(({ showLabel }) => showLabel)
      ? ''
      : renderText(orderNote.x, orderNote.y, `Vértice ${unnamedVertexNote}`, {
          size: 6.6,
          fill: colors.textMid,
        }),
  ].join('');
}

function renderScaleBar(spanE: number, scale: number): string {
  // Takes the same extent and scale as the outline; with others the bar would measure wrongly. Its
  // length belongs to `stepM`, so a step of 100 puts 0, 50 and 100 m at the start, middle and end.
  const { stepM, length } = planScaleBar(spanE, drawing.width, scale, scaleBar.maxLength);
  const { x, y } = scaleBar;
  const tick = { size: 7, anchor: 'middle', fill: colors.textMid } as const;
  // The left half is filled and the right one open, and the frame drawn after them gives both one
  // common edge.
  return [
    renderText(x, y - 6, 'ESCALA APROXIMADA', { size: 7, bold: true, fill: colors.textMid }),
    renderBox(x, y, length / 2, 6, { fill: colors.navy }),
    renderBox(x + length / 2, y, length / 2, 6, {
      fill: colors.white,
      stroke: colors.navy,
      strokeWidth: 0.8,
    }),
    frame(x, y, length, 6, 1),
    renderText(x, y + 15, '0', tick),
    renderText(x + length / 2, y + 15, formatStep(stepM / 2), tick),
    renderText(x + length, y + 15, `${formatStep(stepM)} m`, tick),
  ].join('');
}

type TitleField = [caption: string, value: string];

/**
 * One list for each column, from left to right, with its fields from top to bottom.
 * `renderTitleBlock` has edges for three columns and room for four rows: a fifth caption would
 * stand at 128.5 in a block 120 high.
 */
function listTitleFields({ area, perimeter }: MemorialModel, info: PropertyInfo): TitleField[][] {
  const dash = formatTextOrDash;
  return [
    [
      ['IMÓVEL', dash(info.nomeImovel)],
      ['PROPRIETÁRIO', dash(info.proprietario)],
      ['CPF/CNPJ', dash(info.cpfCnpj)],
      ['MATRÍCULA', dash(info.matricula)],
    ],
    [
      ['MUNICÍPIO/UF', formatPlace(info)],
      ['COMARCA', dash(info.comarca)],
      ['TIPO DE SERVIÇO', dash(info.tipoServico)],
      ['ÁREA / PERÍMETRO', `${formatArea(area)} · ${formatDistance(perimeter)}`],
    ],
    [
      ['RESPONSÁVEL TÉCNICO', dash(info.tecnico)],
      ['CREA/CFT', dash(info.crea)],
      ['ART/TRT', dash(info.art)],
      ['DATA DO LAUDO', dash(info.dataLaudo)],
    ],
  ];
}

function renderTitleField([caption, value]: TitleField, x: number, captionY: number, width: number): string {
  // Found by its caption, so a new wording in `listTitleFields` has to be repeated here, or the
  // property's name loses its larger bold type.
  const isPropertyName = caption === 'IMÓVEL';
  return [
    renderText(x, captionY, caption, {
      size: 6.5,
      bold: true,
      letterSpacing: 0.3,
      fill: colors.textLight,
    }),
    renderFieldValue(x, captionY + 10.5, value, width, {
      size: isPropertyName ? 9.5 : 8.5,
      bold: isPropertyName,
      fill: colors.textDark,
    }),
  ].join('');
}

function renderTitleBlock(polygon: MemorialModel, info: PropertyInfo, companyName: string): string {
  const { x, y, width, height } = titleBlock;
  // The captions stand at 734.5, 760.5, 786.5 and 812.5 and each value 10.5 lower, so the last
  // value at 823 stays above the block's end at 830. The rules between the rows lie at 754, 780
  // and 806.
  const headHeight = 16;
  const rowHeight = 26;
  /** The left edges of the three columns, and the end of the last. */
  const edges = [x, x + width * 0.38, x + width * 0.7, x + width];
  // Without a company name the heading stands alone, with no dash after it.
  const title = companyName.trim()
    ? `CARIMBO TÉCNICO — ${companyName.trim().toUpperCase()}`
    : 'CARIMBO TÉCNICO';
  return [
    renderBox(x, y, width, height, { fill: colors.bg, stroke: colors.navy }),
    renderBox(x, y, width, headHeight, { fill: colors.navy }),
    renderTextWithin(x + width / 2, y + 10, title, width - 20, {
      size: 7,
      bold: true,
      letterSpacing: 2,
      anchor: 'middle',
      fill: colors.white,
    }),
    ...[1, 2, 3]
      .map((row) => y + 18 + rowHeight * row)
      .map((rowY) => renderLine(x, rowY, x + width, rowY, { stroke: colors.gridLine, strokeWidth: 0.4 })),
    ...edges
      .slice(1, -1)
      .map((edge) =>
        renderLine(edge, y + headHeight, edge, y + height, { stroke: colors.navy, strokeWidth: 0.6 }),
      ),
    ...listTitleFields(polygon, info).flatMap((fields, column) => {
      // Four edges bound three columns, so the next edge exists for each of them. Texts keep 6
      // units from both edges: the first column is about 443 wide and leaves 431 for a value.
      const [left, right] = [edges[column]!, edges[column + 1]!];
      return fields.map((field, row) =>
        renderTitleField(field, left + 6, y + 24.5 + rowHeight * row, right - left - 12),
      );
    }),
  ].join('');
}
