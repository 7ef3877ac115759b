import { findBox, isPointInRing, meanPoint, type PlanePoint, sidesOf } from '../../core/geometry/ring';
import { distanceBetween } from '../../core/geometry/segment';
import { clampValue, computeNiceStep } from '../../core/numbers';
import type { PlaneVertex } from '../../core/records';

/** A place on a sheet, in page units. */
export interface PagePoint extends PlanePoint {
  readonly unit?: 'page';
}

/** The mean of some points, or the page's corner for none. */
export function computePointsCentroid(points: readonly PagePoint[]): PagePoint {
  return points.length > 0 ? meanPoint(points) : { x: 0, y: 0 };
}

/** The lengths of a ring's sides on the page. */
export function measureSides(ring: readonly PagePoint[]): number[] {
  return sidesOf(ring).map(([from, to]) => distanceBetween(to, from));
}

/** The share of its size at which most vertex markers still stand apart from their neighbours on the outline. */
export function computeMarkerScale(ring: readonly PagePoint[], diameter = 12): number {
  const lengths = measureSides(ring).sort((a, b) => a - b);
  // The median, not the mean: a few long sides would hide that most of a shore's sides are short.
  const usual = lengths[Math.floor(lengths.length / 2)] ?? 0;
  return clampValue(usual / diameter, 0.35, 1);
}

/** Unit vector pointing from the second point to the first. */
export function computeUnitDirection(x: number, y: number, fromX: number, fromY: number): PagePoint {
  const length = Math.hypot(x - fromX, y - fromY) || 1;
  return { x: (x - fromX) / length, y: (y - fromY) / length };
}

export function isPointInsidePolygon(x: number, y: number, polygon: readonly PagePoint[]): boolean {
  return isPointInRing({ x, y }, polygon);
}

/** A rectangle of a page, from its upper left corner. */
export interface SheetArea {
  x: number;
  y: number;
  width: number;
  height: number;
}

export const rightOf = ({ x, width }: SheetArea) => x + width;
export const bottomOf = ({ y, height }: SheetArea) => y + height;

export function middleOf({ x, y, width, height }: SheetArea): PagePoint {
  return { x: x + width / 2, y: y + height / 2 };
}

export function insetArea({ x, y, width, height }: SheetArea, by: number): SheetArea {
  return { x: x + by, y: y + by, width: width - 2 * by, height: height - 2 * by };
}

/** Columns side by side, each with its share of the area's width. */
export function placeColumns<Column extends { share: number }>(
  area: SheetArea,
  columns: readonly Column[],
): (Column & { place: SheetArea })[] {
  let { x } = area;
  return columns.map((column) => {
    const place = { ...area, x, width: area.width * column.share };
    x = rightOf(place);
    return { ...column, place };
  });
}

/** The rectangle around a survey, in metres. */
export interface SurveyExtent {
  minE: number;
  maxE: number;
  minN: number;
  maxN: number;
  /** Never 0: drawings divide by them. */
  spanE: number;
  spanN: number;
  middleE: number;
  middleN: number;
}

/** Of one position at least. */
export function measureExtent(positions: readonly PlaneVertex[]): SurveyExtent {
  const box = findBox(positions.map(({ e, n }) => ({ x: e, y: n })));
  const { minX: minE, maxX: maxE, minY: minN, maxY: maxN } = box;
  return {
    minE,
    maxE,
    minN,
    maxN,
    spanE: maxE - minE || 1,
    spanN: maxN - minN || 1,
    middleE: (minE + maxE) / 2,
    middleN: (minN + maxN) / 2,
  };
}

/** The largest scale, in units a metre, at which the extent fits into a place. */
export function fitScale({ spanE, spanN }: SurveyExtent, width: number, height: number): number {
  return Math.min(width / spanE, height / spanN);
}

/** How ground and paper belong together. */
export interface SheetProjection {
  toSheet: (position: PlaneVertex) => PagePoint;
  toGround: (point: PagePoint) => PlaneVertex;
}

/** North up, the extent's middle at a place of the sheet; `scale` in units a metre. */
export function projectExtent(
  { middleE, middleN }: SurveyExtent,
  scale: number,
  middle: PagePoint,
): SheetProjection {
  return {
    toSheet: ({ e, n }) => ({
      x: middle.x + (e - middleE) * scale,
      y: middle.y - (n - middleN) * scale,
    }),
    toGround: ({ x, y }) => ({
      e: middleE + (x - middle.x) / scale,
      n: middleN - (y - middle.y) / scale,
    }),
  };
}

/** In page units. */
const usualScaleBar = 80;
const shortestScaleBar = 45;

/** The length in metres that a scale bar of about the usual length stands for. */
export function computeScaleBarStep(extentM: number, extentUnits: number): number {
  return computeNiceStep(extentM / (extentUnits / usualScaleBar));
}

export interface ScaleBar {
  stepM: number;
  /** The step's own length on the page: a bar must never be drawn longer or shorter than it says. */
  length: number;
}

/** Steps and their halves are round numbers: the shortest text is exact. */
export function formatStep(metres: number): string {
  return metres.toLocaleString('pt-BR', { maximumSignificantDigits: 3 });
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
  const stepM = computeNiceStep(usualScaleBar / unitsPerMetre);
  return { stepM, length: stepM * unitsPerMetre };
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
