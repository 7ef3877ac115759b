import { formatDecimal } from '../../../core/format/format';
import { computeNiceStep } from '../../../core/numbers';
import type { SurveyPoint } from '../../../core/records';
import type { PlanTheme } from '../../../print/planThemes';
import { type LabelBox, overlapsAnyBox, type PageLine } from '../../labels/labelBoxes';
import {
  bottomOf,
  computeScaleBarStep,
  fitScale,
  listGridTicks,
  measureExtent,
  middleOf,
  type PagePoint,
  planScaleBar,
  projectExtent,
  rightOf,
  type ScaleBar,
  type SheetProjection,
  type SurveyExtent,
} from '../planGeometry';
import { premiumPlanAreas as areas, planPageWidth, planPaperMm } from '../planLayout';
import { haloText, measureHalo, renderPageLine, type TextAnchor } from '../sheetShapes';

/** How the perimeter lies in the themed plan's drawing. */
export interface PlanFit {
  extent: SurveyExtent;
  /** Page position of every vertex. */
  points: PagePoint[];
  toSheet: SheetProjection['toSheet'];
  unitsPerMetre: number;
  /** The drawing has exactly the scale that is printed: 1 to this number. */
  denominator: number;
  scaleBar: ScaleBar;
}

const unitsPerPaperMetre = planPageWidth / (planPaperMm.longSide / 1000);
/** What the perimeter takes of the drawing; the rest is for names around it. */
const perimeterShare = 0.74;
const longestScaleBar = areas.drawing.width * 0.3;

/** Rounds to a multiple of 50, or up to the next one where the drawing would outgrow its margin. */
export function choosePrintedScale(fittingDenominator: number): number {
  const nearest = Math.round(fittingDenominator / 50) * 50;
  return Math.max(100, fittingDenominator > nearest * 1.1 ? nearest + 50 : nearest);
}

export function fitPremiumPlan(vertices: readonly SurveyPoint[]): PlanFit {
  const { width, height } = areas.drawing;
  const extent = measureExtent(vertices);
  const fittingScale = fitScale(extent, width * perimeterShare, height * perimeterShare);
  const denominator = choosePrintedScale(unitsPerPaperMetre / fittingScale);
  // Drawn at the rounded scale that is printed. At the fitting one a ruler on an urban lot's sheet would be wrong by
  // up to a fifth.
  const unitsPerMetre = unitsPerPaperMetre / denominator;
  const { toSheet } = projectExtent(extent, unitsPerMetre, middleOf(areas.drawing));
  return {
    extent,
    points: vertices.map(toSheet),
    toSheet,
    unitsPerMetre,
    denominator,
    scaleBar: planScaleBar(extent.spanE, width, unitsPerMetre, longestScaleBar),
  };
}

/** Where a grid line may have its name. */
interface LineNamePlace extends PagePoint {
  anchor: TextAnchor;
}

/** The lines of equal easting or those of equal northing. */
interface GridAxis {
  /** Of the perimeter, in metres. */
  from: number;
  to: number;
  span: number;
  /** The drawing's length in this direction, in page units. */
  length: number;
  /** Where a coordinate's line meets the axis, in page units. */
  positionOf: (metres: number) => number;
  lineAt: (position: number) => PageLine;
  /** Both ends of a line, the usual one first. */
  namePlacesAt: (position: number) => LineNamePlace[];
  /** Lines closer to the last named one stay without a name. */
  leastNameDistance: number;
}

interface GridLine {
  name: string;
  /** On its axis, in page units. */
  position: number;
}

const leastLineDistance = 12;
const nameSize = 6;
const linePaint = { stroke: '#cdd9e1', strokeWidth: 0.4, dashes: '2,5' };

/** Coordinate lines over the perimeter's extent, each named at the end that is free. */
export function renderPlanGrid(
  theme: PlanTheme,
  fit: PlanFit,
  occupied: readonly LabelBox[],
): { lines: string; names: string } {
  // At least 1 m, since the lines are named in whole metres, and so wide that the lines across a long strip stay
  // apart.
  const leastStepM = Math.max(1, computeNiceStep(leastLineDistance / fit.unitsPerMetre));
  const axes = listGridAxes(fit).map((axis) => ({ axis, gridLines: listGridLines(axis, leastStepM) }));
  const lines = axes.flatMap(({ axis, gridLines }) =>
    gridLines.map(({ position }) => renderPageLine(axis.lineAt(position), linePaint)),
  );
  const names = axes.flatMap(({ axis, gridLines }) =>
    pickNamedLines(gridLines, axis.leastNameDistance).map(({ name, position }) =>
      renderLineName(theme, name, axis.namePlacesAt(position), occupied),
    ),
  );
  return { lines: lines.join(''), names: names.join('') };
}

function listGridAxes({ extent, toSheet }: PlanFit): GridAxis[] {
  const { x: left, y: top, width, height } = areas.drawing;
  const [right, bottom] = [rightOf(areas.drawing), bottomOf(areas.drawing)];
  const { middleE, middleN } = extent;
  return [
    {
      from: extent.minE,
      to: extent.maxE,
      span: extent.spanE,
      length: width,
      positionOf: (e) => toSheet({ e, n: middleN }).x,
      lineAt: (x) => ({ x1: x, y1: top, x2: x, y2: bottom }),
      namePlacesAt: (x) => [
        { x, y: bottom - 5, anchor: 'middle' },
        { x, y: top + 6, anchor: 'middle' },
      ],
      leastNameDistance: 46,
    },
    {
      from: extent.minN,
      to: extent.maxN,
      span: extent.spanN,
      length: height,
      positionOf: (n) => toSheet({ e: middleE, n }).y,
      lineAt: (y) => ({ x1: left, y1: y, x2: right, y2: y }),
      namePlacesAt: (y) => [
        { x: left + 4, y, anchor: 'start' },
        { x: right - 4, y, anchor: 'end' },
      ],
      leastNameDistance: 14,
    },
  ];
}

function listGridLines({ from, to, span, length, positionOf }: GridAxis, leastStepM: number): GridLine[] {
  const stepM = Math.max(leastStepM, computeScaleBarStep(span, length));
  return listGridTicks(from, to, stepM).map((metres) => ({
    name: formatDecimal(metres, 0),
    position: positionOf(metres),
  }));
}

function pickNamedLines(lines: readonly GridLine[], leastDistance: number): GridLine[] {
  const named: GridLine[] = [];
  for (const line of lines) {
    const last = named.at(-1);
    if (!last || Math.abs(line.position - last.position) >= leastDistance) named.push(line);
  }
  return named;
}

/** Nothing where no place is free. */
function renderLineName(
  { muted }: PlanTheme,
  name: string,
  places: readonly LineNamePlace[],
  occupied: readonly LabelBox[],
): string {
  const free = places.find(({ x, y, anchor }) => {
    const { left, width } = measureHalo(x, name, { size: nameSize }, anchor);
    return !overlapsAnyBox({ x0: left, y0: y - 4, x1: left + width, y1: y + 4 }, occupied);
  });
  return free ? haloText(free.x, free.y, nameSize, muted, name, { anchor: free.anchor }) : '';
}
