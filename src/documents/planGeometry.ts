import { isPointInRing, type PlanePoint, sidesOf, valueAround } from '../core/geometry/ring';
import { squaredDistanceToSegment } from '../core/geometry/segment';
import { computeNiceStep } from '../core/niceStep';

/** Page units of every plan sheet: an SVG of 1190 × 842 units is an A4 page, landscape or upright. */
export const planPageWidth = 1190;
export const planPageHeight = 842;
export const planPage = { x: 0, y: 0, width: planPageWidth, height: planPageHeight } as const;

export interface PagePoint extends PlanePoint {
  readonly unit?: 'page';
}

export const classicPlanColors = {
  navy: '#0f2040',
  navyMid: '#1a3560',
  blue: '#1e40af',
  blueSoft: '#2563eb',
  bg: '#f7f9fc',
  polyFill: '#dbeafe',
  polyStroke: '#1e40af',
  gridLine: '#d1d9e6',
  tableHead: '#1a3560',
  tableAlt: '#eef2ff',
  textDark: '#0f2040',
  textMid: '#334155',
  textLight: '#64748b',
  accent: '#dc2626',
  white: '#ffffff',
  border: '#94a3b8',
} as const;

export const classicDrawingMargin = 0.13;

/** The classic plan's blocks on the landscape page. */
export const classicPlanAreas = {
  header: { x: 12, y: 12, width: 1166, height: 52 },
  drawing: { x: 12, y: 68, width: 865, height: 638 },
  sidePanel: { x: 883, y: 68, width: 295, height: 638 },
  titleBlock: { x: 12, y: 710, width: 1166, height: 120 },
} as const;

/** The themed plan's blocks on the landscape page. */
export const premiumPlanLayout = {
  margin: 14,
  headerHeight: 64,
  titleBlockHeight: 142,
  sidePanelWidth: 314,
  gap: 9,
  drawingX: 14,
  drawingY: 87,
  drawingWidth: 839,
  drawingHeight: 590,
  sidePanelX: 862,
  titleBlockY: 686,
  innerWidth: 1162,
} as const;

const { margin, innerWidth, drawingY, drawingHeight } = premiumPlanLayout;

/** The same blocks as areas. */
export const premiumPlanAreas = {
  header: { x: margin, y: margin, width: innerWidth, height: premiumPlanLayout.headerHeight },
  drawing: {
    x: premiumPlanLayout.drawingX,
    y: drawingY,
    width: premiumPlanLayout.drawingWidth,
    height: drawingHeight,
  },
  sidePanel: {
    x: premiumPlanLayout.sidePanelX,
    y: drawingY,
    width: premiumPlanLayout.sidePanelWidth,
    height: drawingHeight,
  },
  titleBlock: {
    x: margin,
    y: premiumPlanLayout.titleBlockY,
    width: innerWidth,
    height: premiumPlanLayout.titleBlockHeight,
  },
} as const;

/** The upright sheets: SIGEF plan and subdivision plan. */
export const planSheetGeometry = {
  width: 842,
  height: 1190,
  margin: 14,
  headerHeight: 40,
  drawingTop: 58,
  drawingWidth: 814,
  drawingHeight: 846,
  titleBlockHeight: 250,
  titleBlockTop: 926,
  legendTop: 907,
  legendHeight: 16,
  drawingMargin: 0.13,
} as const;

export const planSheetPalette = {
  ink: '#111111',
  line: '#222222',
  grid: '#bdbdbd',
  cross: '#7a7a7a',
  soft: '#666666',
  fill: '#eaeaea',
  white: '#ffffff',
  band: '#1a1a1a',
} as const;

export const lotPalette = [
  '#e63946',
  '#2196f3',
  '#4caf50',
  '#ff9800',
  '#9c27b0',
  '#00bcd4',
  '#ff5722',
  '#607d8b',
  '#8bc34a',
  '#f44336',
  '#3f51b5',
  '#009688',
] as const;

export function resolveLotColor(lot: { color?: string }, index: number): string {
  return lot.color || valueAround(lotPalette, index);
}

/** The length in metres that a scale bar of about 80 page units stands for. */
export function computeScaleBarStep(extentM: number, extentUnits: number): number {
  return computeNiceStep(extentM / (extentUnits / 80));
}

const shortestScaleBar = 45;

export interface ScaleBar {
  stepM: number;
  /** The step's own length on the page: a bar must never be drawn longer or shorter than it says. */
  length: number;
}

/** A scale bar for the extent, or another round length where that one's bar would be too short or too long. */
export function planScaleBar(
  extentM: number,
  extentUnits: number,
  unitsPerMetre: number,
  longest: number,
): ScaleBar {
  const usualStep = computeScaleBarStep(extentM, extentUnits);
  const usualLength = usualStep * unitsPerMetre;
  if (usualLength >= shortestScaleBar && usualLength <= longest) {
    return { stepM: usualStep, length: usualLength };
  }
  const stepM = computeNiceStep(80 / unitsPerMetre);
  return { stepM, length: stepM * unitsPerMetre };
}

const graticuleStepsArcSec = [1, 2, 5, 10, 15, 20, 30, 60, 120, 300, 600, 900, 1800, 3600, 7200] as const;

/** Arc-seconds between graticule lines, for about five lines across the span. */
export function chooseGraticuleStep(spanDeg: number): number {
  const target = (spanDeg * 3600) / 5;
  return graticuleStepsArcSec.find((step) => step >= target) ?? 7200;
}

/** The multiples of the step from minimum to maximum. */
export function listGridTicks(minimum: number, maximum: number, step: number): number[] {
  const ticks: number[] = [];
  // Counted in whole steps, so that no rounding error adds up along the list.
  for (let index = Math.ceil(minimum / step); index * step <= maximum; index += 1) {
    ticks.push(index * step);
  }
  return ticks;
}

export function interpolateXAtY(p: PagePoint, q: PagePoint, y: number): number {
  if (Math.abs(q.y - p.y) < 1e-6) return p.x;
  return p.x + ((y - p.y) / (q.y - p.y)) * (q.x - p.x);
}

export function interpolateYAtX(p: PagePoint, q: PagePoint, x: number): number {
  if (Math.abs(q.x - p.x) < 1e-6) return p.y;
  return p.y + ((x - p.x) / (q.x - p.x)) * (q.y - p.y);
}

export function computePointsCentroid(points: readonly PagePoint[]): PagePoint {
  const count = points.length || 1;
  let x = 0;
  let y = 0;
  for (const point of points) {
    x += point.x;
    y += point.y;
  }
  return { x: x / count, y: y / count };
}

/** The lengths of a ring's sides on the page. */
export function measureSides(ring: readonly PagePoint[]): number[] {
  return sidesOf(ring).map(([from, to]) => Math.hypot(to.x - from.x, to.y - from.y));
}

/** The share of its size at which most vertex markers still stand apart from their neighbours on the outline. */
export function computeMarkerScale(ring: readonly PagePoint[], diameter = 12): number {
  const lengths = measureSides(ring).sort((a, b) => a - b);
  // The median, not the mean: a few long sides would hide that most of a shore's sides are short.
  const usual = lengths[Math.floor(lengths.length / 2)] ?? 0;
  return clampValue(usual / diameter, 0.35, 1);
}

export function clampValue(value: number, minimum: number, maximum: number): number {
  return Math.max(minimum, Math.min(maximum, value));
}

export function isPointInsidePolygon(x: number, y: number, polygon: readonly PagePoint[]): boolean {
  return isPointInRing({ x, y }, polygon);
}

/** Distance to the polygon's outline, negative outside. */
export function computeSignedOutlineDistance(x: number, y: number, polygon: readonly PagePoint[]): number {
  let smallest = Number.POSITIVE_INFINITY;
  let previous = polygon.at(-1)!;
  for (const vertex of polygon) {
    smallest = Math.min(smallest, squaredDistanceToSegment(x, y, previous, vertex));
    previous = vertex;
  }
  const distance = Math.sqrt(smallest);
  return isPointInsidePolygon(x, y, polygon) ? distance : -distance;
}
