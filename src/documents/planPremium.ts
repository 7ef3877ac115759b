/*
 * Renders the themed plan sheet as SVG and appends the coordinate appendix for long perimeters.
 * renderPremiumPlanSvg resolves theme, company and document number once into a context, and
 * placeDrawing fixes the scale and the conversion from metres to page units. Header, grid and
 * scale bar all draw on that one result, which keeps the printed scale and the drawn one equal.
 * Inside the drawing, labels are laid out before the grid is named, because the grid's names take
 * only the room that is left.
 */
import { formatCoordinateSystemLabel, formatDecimal } from '../core/format';
import type { CompanyInfo, MemorialModel, PropertyInfo } from '../core/records';
import { titlePlan } from '../core/vertexSources';
import { buildCompanyMonogram, findCompanyLogo, unnamedCompany } from '../print/companyIdentity';
import { type PlanTheme, type PlanThemeKey, resolvePlanTheme } from '../print/planThemes';
import { describeSheetProjection, listCompanyNumbers, nameCompany } from '../print/reportFacts';
import { measureText, renderFieldValue, renderText, renderTextWithin } from '../print/sheetText';
import { numberPlanSheet, renderCoordinateAppendix } from './coordinateAppendix';
import { type LabelBox, overlapsAnyBox, type PageLine } from './labelBoxes';
import { layoutPlanLabels, type PlanLabelLayout } from './labelLayout';
import { renderNeighbourNames } from './neighbourNames';
import {
  computeMarkerScale,
  computeNiceStep,
  computePointsCentroid,
  computeScaleBarStep,
  listGridTicks,
  type PagePoint,
  premiumPlanLayout as page,
  planPageHeight,
  planPageWidth,
  planScaleBar,
  type ScaleBar,
} from './planGeometry';
import {
  legendBox,
  northArrowBox,
  renderLegend,
  renderNorthArrow,
  renderScaleBar,
  scaleBarBox,
} from './planPremiumMarks';
import { renderSidePanel } from './planPremiumPanel';
import { haloText, placeInsideTitle } from './planPremiumTitle';
import { renderPlanTitleBlock } from './planPremiumTitleBlock';
import {
  headerNoteColor,
  listVertexLabels,
  type PlanSheetContext,
  resolveDocumentNumber,
} from './planSheetContext';
import { renderBox, renderCircle, renderImage, renderLine, renderPath, renderSheetSvg } from './sheetShapes';
import type { SegmentLabelPlacement } from './sideLabels';
import { measureExtent, type SurveyExtent } from './surveyExtent';
import { estimateVertexLabelSize, type VertexLabelPlacement } from './vertexLabels';

/**
 * An empty signature or stamp counts as missing and falls back to the company's, as they are
 * chosen with ||. An empty folha is kept, since ?? replaces only null and undefined.
 */
export interface PlanSvgOptions {
  numeroDocumento?: string;
  /** Sheet number, by default the first of plan and appendix. */
  folha?: string;
  /** Signature and stamp default to the company's. */
  assinaturaDataUrl?: string;
  carimboDataUrl?: string;
  localizacaoDataUrl?: string;
  /** West, south, east, north in degrees. */
  localizacaoBbox?: readonly [number, number, number, number];
}

/** Perimeters with more vertices get an appendix that lists them all. */
const mostVerticesWithoutAppendix = 38;

/**
 * The drawing spans x from 14 to 853 and y from 87 to 677, so its middle is at 433.5, 382.
 */
const right = page.drawingX + page.drawingWidth;
const bottom = page.drawingY + page.drawingHeight;
const drawingMiddle = { x: page.drawingX + page.drawingWidth / 2, y: page.drawingY + page.drawingHeight / 2 };
/**
 * Share of the drawing's width and height that the perimeter may fill before the scale is rounded:
 * about 621 × 437 of 839 × 590 units, with 13% free on each side.
 */
const fillShare = 0.74;
/** The sheet is printed 297 mm wide. */
const unitsPerPaperMetre = planPageWidth / 0.297;
const separator = '    ·    ';
const longestScaleBar = page.drawingWidth * 0.3;

/**
 * Narrower than the drawing by 46 units on the left and 10 at the bottom. Those are the strips
 * where renderGrid first tries to write its coordinates.
 */
const drawingFrame: LabelBox = { x0: page.drawingX + 46, y0: page.drawingY, x1: right, y1: bottom - 10 };
/**
 * Obstacles for the labels above, below and to the right of the drawing. Each reaches one unit
 * into it, so a label touching the border counts as a collision.
 */
const aroundDrawing: LabelBox[] = [
  { x0: 0, y0: 0, x1: planPageWidth, y1: page.drawingY + 1 },
  { x0: 0, y0: bottom - 1, x1: planPageWidth, y1: planPageHeight },
  { x0: right - 1, y0: 0, x1: planPageWidth, y1: planPageHeight },
];

/** The themed plan, followed by the coordinate appendix when the perimeter has many vertices. */
export function renderPremiumPlanPages(
  polygon: MemorialModel,
  info: PropertyInfo,
  coordinateSystem: string,
  companyInfo: CompanyInfo | undefined,
  themeKey: PlanThemeKey,
  options: PlanSvgOptions = {},
): string[] {
  const sheet = renderPremiumPlanSvg(polygon, info, coordinateSystem, companyInfo, themeKey, options);
  // 38 vertices still give a single page, 39 bring the appendix. Fewer than 3 give an array with
  // one empty text, not an empty array.
  if (polygon.vertices.length <= mostVerticesWithoutAppendix) return [sheet];
  // Only the document number is handed on: a folha given by the caller names the plan sheet and
  // does not reach the appendix.
  const { numeroDocumento } = options;
  return [
    sheet,
    ...renderCoordinateAppendix(polygon, info, coordinateSystem, companyInfo, themeKey, { numeroDocumento }),
  ];
}

/**
 * The result of placeDrawing, in page units unless stated otherwise. The points are made with the
 * same toX and toY that place the grid, so lines and perimeter cannot drift apart.
 */
interface Drawing {
  /** Page position of every vertex. */
  points: PagePoint[];
  /** Page units per metre. */
  scale: number;
  extent: SurveyExtent;
  toX: (e: number) => number;
  toY: (n: number) => number;
  /** The drawing has exactly the scale that is printed: 1 to this number. */
  denominator: number;
  scaleBar: ScaleBar;
}

/** The themed plan sheet; the empty text for fewer than 3 vertices. */
export function renderPremiumPlanSvg(
  polygon: MemorialModel,
  info: PropertyInfo,
  coordinateSystem: string,
  companyInfo: CompanyInfo | undefined,
  themeKey: PlanThemeKey,
  options: PlanSvgOptions = {},
): string {
  if (polygon.vertices.length < 3) return '';
  const context: PlanSheetContext = {
    polygon,
    info,
    coordSystem: coordinateSystem,
    company: companyInfo,
    t: resolvePlanTheme(themeKey, companyInfo?.primaryColor, companyInfo?.secondaryColor),
    projection: describeSheetProjection(coordinateSystem, polygon.centroid),
    empresa: nameCompany(companyInfo, unnamedCompany),
    docNum: resolveDocumentNumber(info, options.numeroDocumento),
  };
  // Must be the same test as in renderPremiumPlanPages, or the sheet number would count appendix
  // pages that don't follow, or leave out those that do.
  const hasAppendix = polygon.vertices.length > mostVerticesWithoutAppendix;
  const folha = options.folha ?? numberPlanSheet(1, hasAppendix ? polygon.vertices.length : 0);
  // Placed before anything is rendered, because the header already prints the denominator.
  const drawing = placeDrawing(polygon);
  const { primary } = context.t;
  return renderSheetSvg(planPageWidth, planPageHeight, [
    renderBox(0, 0, planPageWidth, planPageHeight, { fill: '#ffffff' }),
    renderBox(5, 5, planPageWidth - 10, planPageHeight - 10, { stroke: primary, strokeWidth: 1.6 }),
    renderBox(9, 9, planPageWidth - 18, planPageHeight - 18, { stroke: primary, strokeWidth: 0.5 }),
    renderHeader(context, drawing.denominator, folha),
    renderDrawing(context, drawing),
    renderSidePanel(context, options.localizacaoDataUrl, options.localizacaoBbox),
    renderPlanTitleBlock(
      context,
      info,
      options.assinaturaDataUrl || companyInfo?.assinaturaDataUrl,
      options.carimboDataUrl || companyInfo?.carimboDataUrl,
      folha,
    ),
  ]);
}

/** Rounds the scale to a multiple of 50, or up to the next one where the drawing would outgrow its margin. */
function choosePrintedScale(fittingDenominator: number): number {
  // A smaller denominator draws larger. Up to a tenth of growth is accepted, which lets the
  // perimeter fill at most 0.74 × 1.1 = 81% of the drawing. So 162 becomes 150, but 170 exceeds
  // 165 and becomes 200. From 250 upwards rounding takes off less than a tenth, so the nearest
  // multiple stands. The floor of 100 also covers tiny lots whose nearest multiple is 0.
  const nearest = Math.round(fittingDenominator / 50) * 50;
  return Math.max(100, fittingDenominator > nearest * 1.1 ? nearest + 50 : nearest);
}

function placeDrawing({ vertices }: MemorialModel): Drawing {
  const extent = measureExtent(vertices);
  const { spanE, spanN, middleE, middleN } = extent;
  // The tighter direction decides, so that the extent fits both ways. For 200 m by 100 m the width
  // allows 621 / 200 = 3.10 units per metre and the height 437 / 100 = 4.37, so 3.10 is taken.
  const fittingScale = Math.min(
    (page.drawingWidth * fillShare) / spanE,
    (page.drawingHeight * fillShare) / spanN,
  );
  // Continuing that example, 4006.7 / 3.104 is about 1291, which is printed as 1:1300; the scale
  // then becomes 4006.7 / 1300 = 3.08 units per metre.
  const denominator = choosePrintedScale(unitsPerPaperMetre / fittingScale);
  // Drawn at the rounded scale that is printed. At the fitting one a ruler on an urban lot's sheet would be wrong by
  // up to a fifth.
  const scale = unitsPerPaperMetre / denominator;
  const toX = (e: number) => drawingMiddle.x + (e - middleE) * scale;
  // Subtracts because northing grows upwards while page y grows downwards. The middle of the
  // extent lands on the middle of the drawing.
  const toY = (n: number) => drawingMiddle.y - (n - middleN) * scale;
  return {
    points: vertices.map(({ e, n }) => ({ x: toX(e), y: toY(n) })),
    scale,
    extent,
    toX,
    toY,
    denominator,
    scaleBar: planScaleBar(spanE, page.drawingWidth, scale, longestScaleBar),
  };
}

function renderHeader(context: PlanSheetContext, denominator: number, folha: string): string {
  const { t, company, empresa, coordSystem } = context;
  // Empty parts are filtered out before joining, so a missing coordinate system label leaves no
  // stray separator.
  const sheetNote = [
    formatCoordinateSystemLabel(coordSystem),
    `Escala 1:${formatDecimal(denominator, 0)}`,
    `Folha ${folha}`,
  ];
  const logo = findCompanyLogo(company);
  const note = { fill: headerNoteColor };
  const [x, y] = [page.margin, page.margin];
  // In the lower row the company's numbers start at 98 and may be 560 wide, ending at 658. The
  // sheet note ends at 1166 and may be 480 wide, starting at 686, so the two cannot meet.
  const [nameX, titleEnd] = [x + 84, x + page.innerWidth - 10];
  return [
    renderBox(x, y, page.innerWidth, page.headerHeight, { fill: t.primary }),
    renderBox(x, y + page.headerHeight, page.innerWidth, 3.2, { fill: t.accent }),
    renderBox(x + 7, y + 7, 66, 50, { fill: '#ffffff', radius: 7 }),
    logo
      ? renderImage(logo, x + 11, y + 11, 58, 42, 'inside')
      : renderText(x + 40, y + 38, buildCompanyMonogram(empresa), {
          size: 23,
          bold: true,
          anchor: 'middle',
          fill: t.primary,
        }),
    renderFieldValue(nameX, y + 25, empresa, 560, { size: 13.5, bold: true, fill: '#ffffff' }),
    renderTextWithin(nameX, y + 42, listCompanyNumbers(company).join(separator), 560, { size: 8.5, ...note }),
    renderText(titleEnd, y + 24, titlePlan(context.polygon.vertices), {
      size: 16,
      bold: true,
      letterSpacing: 0.6,
      anchor: 'end',
      fill: '#ffffff',
    }),
    renderTextWithin(titleEnd, y + 42, sheetNote.filter(Boolean).join(separator), 480, {
      size: 9,
      anchor: 'end',
      ...note,
    }),
  ].join('');
}

function renderDrawing(context: PlanSheetContext, drawing: Drawing): string {
  const { polygon, t } = context;
  const { points } = drawing;
  const centroid = computePointsCentroid(points);
  // Comes first because its box is an obstacle for the labels. There may be no title, in which
  // case neither box nor text is added.
  const title = placeInsideTitle(context, points);
  // Kept clear by both the labels and the grid's names, hence shared by the two calls below.
  const furniture = [legendBox, northArrowBox, scaleBarBox(drawing.scaleBar)];
  const layout = layoutPlanLabels({
    pts: points,
    segments: polygon.segments,
    vertices: polygon.vertices,
    centX: centroid.x,
    centY: centroid.y,
    sideX: page.sidePanelX,
    labels: listVertexLabels(polygon),
    obstacles: [...(title ? [title.box] : []), ...furniture, ...aroundDrawing],
    frame: drawingFrame,
  });
  // Needs the finished layout to know which places are taken. Lines and names come back apart
  // because they are painted at different depths: the lines under the perimeter's fill, the names
  // above it.
  const { lines, texts } = renderGrid(t, drawing, [...furniture, ...listLabelBoxes(layout)]);
  const markerScale = computeMarkerScale(points);
  return [
    renderBox(page.drawingX, page.drawingY, page.drawingWidth, page.drawingHeight, {
      fill: '#ffffff',
      stroke: t.primary,
      strokeWidth: 0.8,
    }),
    lines,
    renderPath(points, { fill: t.soft, fillOpacity: 0.62 }),
    renderPath(points, { stroke: t.primary, strokeWidth: 2.1, roundJoins: true }),
    title?.svg ?? '',
    texts,
    // All leaders lie below all labels: one that passes a label must not strike it out.
    ...layout.vertexLabels
      .filter(({ useLeader, showLabel }) => useLeader && showLabel)
      .map(({ cx, cy, lx, ly, dx, dy }) =>
        renderLeader(t, { x1: cx + dx * 6, y1: cy + dy * 6, x2: lx - dx * 12, y2: ly - dy * 12 }),
      ),
    ...layout.segmentLabels.map((placement) => renderSideLabel(t, placement)),
    renderNeighbourNames(layout.neighbours, { fill: t.ink, outline: '#ffffff' }),
    ...layout.vertexLabels.map((placement) => renderVertex(t, placement, markerScale)),
    renderNorthArrow(t),
    renderScaleBar(t, drawing.scaleBar, drawing.denominator),
    renderLegend(
      t,
      layout.vertexLabels.every(({ showLabel }) => showLabel),
    ),
  ].join('');
}

/**
 * The places that the grid's names must avoid, besides the furniture: vertex labels that are
 * shown, and neighbours' names. Side labels are not among them.
 */
function listLabelBoxes({ vertexLabels, neighbours }: PlanLabelLayout): LabelBox[] {
  const around = (x: number, y: number, width: number): LabelBox => ({
    x0: x - width / 2,
    y0: y - 11,
    x1: x + width / 2,
    y1: y + 8,
  });
  return [
    ...vertexLabels.flatMap(({ text, showLabel, lx, ly, labelFs }) =>
      showLabel ? [around(lx, ly, estimateVertexLabelSize(text, labelFs).width)] : [],
    ),
    ...neighbours.map(({ box }) => box),
  ];
}

/**
 * In page units; divided by the scale it becomes metres. At 3.08 units per metre, lines must be at
 * least 12 / 3.08 = 3.9 m apart.
 */
const leastGridGap = 12;

/** Coordinate lines over the perimeter's extent, each named at the end that is free. */
function renderGrid(
  t: PlanTheme,
  { extent, toX, toY, scale }: Drawing,
  occupied: readonly LabelBox[],
): { lines: string; texts: string } {
  const { minE, maxE, minN, maxN, spanE, spanN } = extent;
  const paint = { stroke: '#cdd9e1', strokeWidth: 0.4, dashes: '2,5' };
  const lines: string[] = [];
  const texts: string[] = [];
  // Takes the first of the given places whose box is free. When none is, the line stays without a
  // name, though it is still drawn.
  const nameLine = (
    text: string,
    places: { x: number; y: number; anchor: 'start' | 'middle' | 'end' }[],
  ): void => {
    const width = measureText(text, { size: 6 }) + 6;
    const free = places.find(({ x, y, anchor }) => {
      // The box has 3 units of padding on either side of the text, whichever way it is anchored.
      // With a width of 30 at x = 100 it runs from 97 for start, from 85 for middle and from 73
      // for end.
      const x0 = { start: x - 3, middle: x - width / 2, end: x - width + 3 }[anchor];
      return !overlapsAnyBox({ x0, y0: y - 4, x1: x0 + width, y1: y + 4 }, occupied);
    });
    if (free) texts.push(haloText(free.x, free.y, 6, t.muted, text, { anchor: free.anchor }));
  };

  // At least 1 m, since the lines are labelled in whole metres, and so wide that the lines across a long strip stay
  // apart.
  const leastStep = Math.max(1, computeNiceStep(leastGridGap / scale));
  const stepE = Math.max(leastStep, computeScaleBarStep(spanE, page.drawingWidth));
  // Minus infinity lets the first line pass the distance test below.
  let previousX = Number.NEGATIVE_INFINITY;
  for (const e of listGridTicks(minE, maxE, stepE)) {
    const x = toX(e);
    lines.push(renderLine(x, page.drawingY, x, bottom, paint));
    if (x - previousX < 46) continue;
    previousX = x;
    nameLine(formatDecimal(e, 0), [
      { x, y: bottom - 5, anchor: 'middle' },
      { x, y: page.drawingY + 6, anchor: 'middle' },
    ]);
  }
  const stepN = Math.max(leastStep, computeScaleBarStep(spanN, page.drawingHeight));
  // Starts at plus infinity, the reverse of the eastings, because y falls as n rises. 14 units are
  // enough here, since these names stand one above the other and not side by side.
  let previousY = Number.POSITIVE_INFINITY;
  for (const n of listGridTicks(minN, maxN, stepN)) {
    const y = toY(n);
    lines.push(renderLine(page.drawingX, y, right, y, paint));
    if (previousY - y < 14) continue;
    previousY = y;
    nameLine(formatDecimal(n, 0), [
      { x: page.drawingX + 4, y, anchor: 'start' },
      { x: right - 4, y, anchor: 'end' },
    ]);
  }
  return { lines: lines.join(''), texts: texts.join('') };
}

function renderLeader(t: PlanTheme, { x1, y1, x2, y2 }: PageLine): string {
  return renderLine(x1, y1, x2, y2, { stroke: t.primary, strokeWidth: 0.6, dashes: '2,2', opacity: 0.55 });
}

function renderSideLabel(t: PlanTheme, placement: SegmentLabelPlacement): string {
  if (placement.hidden) return '';
  const { dmx, dmy, amx, amy, rot, distFs, showAz, dist, az } = placement;
  return [
    haloText(dmx, dmy, distFs, t.primary, `${dist} m`, { anchor: 'middle', bold: true, rot }),
    showAz ? haloText(amx, amy, 6.4, t.muted, az, { anchor: 'middle', rot }) : '',
  ].join('');
}

const centeredWhite = { anchor: 'middle', central: true, bold: true, fill: '#ffffff' } as const;

function renderVertex(
  t: PlanTheme,
  { text, cx, cy, lx, ly, showLabel, labelFs }: VertexLabelPlacement,
  markerScale: number,
): string {
  const disc = renderCircle(cx, cy, 4.6 * markerScale, {
    fill: '#ffffff',
    stroke: t.primary,
    strokeWidth: 1.6 * markerScale,
  });
  // A dot in the smallest markers would be too small to see.
  const marker =
    markerScale < 0.5 ? disc : disc + renderCircle(cx, cy, 2.2 * markerScale, { fill: t.accent });
  // A vertex whose label found no place keeps its marker; the legend is told separately whether
  // all labels are shown.
  if (!showLabel) return marker;
  // The same estimate gives the width in listLabelBoxes, so the room kept free from grid names
  // matches the box drawn here. Changing one alone would let them overlap.
  const { width, height } = estimateVertexLabelSize(text, labelFs);
  return [
    marker,
    renderBox(lx - width / 2, ly - 0.5 - height / 2, width, height, { fill: t.primary, radius: 2.5 }),
    renderTextWithin(lx, ly - 0.5, text, width - 3, { ...centeredWhite, size: labelFs }),
  ].join('');
}
