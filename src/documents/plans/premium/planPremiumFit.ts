import type { SurveyPoint } from '../../../core/records';
import {
  fitScale,
  measureExtent,
  middleOf,
  type PagePoint,
  planScaleBar,
  projectExtent,
  type ScaleBar,
  type SheetProjection,
  type SurveyExtent,
} from '../planGeometry';
import { premiumPlanAreas as areas, planPageWidth, planPaperMm } from '../planLayout';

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
