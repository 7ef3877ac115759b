import { latLonToSurvey, type SurveySystem, surveyToLatLon } from '../core/coordinateSystem';
import { formatDecimal } from '../core/format';
import type { LatLon } from '../core/records';
import type { PlaneVertex } from '../core/ringGeometry';
import { isEasting } from '../core/utmRanges';
import type { LabelBox } from './labelBoxes';
import type { PagePoint } from './planGeometry';
import { planPaperMm, planSheetGeometry as sheet } from './planLayout';
import { planScaleBar, type ScaleBar } from './planScale';
import { fitScale, measureExtent, projectExtent } from './surveyExtent';

/** Where things stand on the upright plan sheets, and how the ground gets there. */

export const drawingFrame = {
  left: sheet.margin,
  top: sheet.drawingTop,
  right: sheet.margin + sheet.drawingWidth,
  bottom: sheet.drawingTop + sheet.drawingHeight,
} as const;
/** The same as labels keep within it. */
export const drawingBox: LabelBox = {
  x0: drawingFrame.left,
  y0: drawingFrame.top,
  x1: drawingFrame.right,
  y1: drawingFrame.bottom,
};
export const drawingMiddle = {
  x: (drawingFrame.left + drawingFrame.right) / 2,
  y: (drawingFrame.top + drawingFrame.bottom) / 2,
};

export interface SheetFit {
  /** Not so for a local grid, such as a total station's: it has no degrees. */
  isInZone: boolean;
  /** Sheet units per metre. */
  scale: number;
  /** Ground millimetres for one printed millimetre. */
  denominator: number;
  scaleBar: ScaleBar;
  toSheet: (position: PlaneVertex) => PagePoint;
  geoToSheet: (lat: number, lon: number) => PagePoint;
  toGeo: (point: PagePoint) => LatLon;
}

/** The positions in the middle of the drawing area, moved down by `shiftY`. */
export function fitToSheet(positions: readonly PlaneVertex[], system: SurveySystem, shiftY = 0): SheetFit {
  const extent = measureExtent(positions);
  const usable = 1 - 2 * sheet.drawingMargin;
  const scale = fitScale(extent, sheet.drawingWidth * usable, sheet.drawingHeight * usable);
  const middle = { x: drawingMiddle.x, y: drawingMiddle.y + shiftY };
  const { toSheet, toGround } = projectExtent(extent, scale, middle);
  return {
    isInZone: isEasting(extent.middleE),
    scale,
    denominator: Math.round(1000 / ((scale * planPaperMm.shortSide) / sheet.width)),
    scaleBar: planScaleBar(extent.spanE, sheet.drawingWidth, scale, sheet.drawingWidth * 0.28),
    toSheet,
    geoToSheet: (lat, lon) => toSheet(latLonToSurvey({ lat, lon }, system)),
    toGeo: (point) => surveyToLatLon(toGround(point), system),
  };
}

/** The top of the plate under the north arrow, in its middle. */
export const northArrowTop: PagePoint = { x: drawingFrame.right - 34, y: drawingFrame.top + 4 };
/** The upper left corner of the scale bar itself. */
export const scaleBarCorner: PagePoint = { x: drawingFrame.left + 16, y: drawingFrame.bottom - 16 };

/** The room of both, which no name may take. */
export function listMarkBoxes({ scaleBar }: SheetFit): LabelBox[] {
  const [arrow, bar] = [northArrowTop, scaleBarCorner];
  return [
    { x0: arrow.x - 12, y0: arrow.y, x1: arrow.x + 18, y1: arrow.y + 50 },
    { x0: bar.x - 8, y0: bar.y - 12, x1: bar.x + scaleBar.length + 24, y1: drawingFrame.bottom },
  ];
}

export function formatScale({ denominator }: SheetFit): string {
  return `1:${formatDecimal(denominator, 0)} (aprox.)`;
}
