import { isOnGlobe, latLonToSurvey, type SurveySystem, surveyToLatLon } from '../../../core/coordinateSystem';
import { formatDecimal } from '../../../core/format';
import type { LatLon } from '../../../core/records';
import type { PlaneVertex } from '../../../core/ringGeometry';
import type { LabelBox } from '../../labels/labelBoxes';
import type { PagePoint } from '../planGeometry';
import { planPaperMm, planSheetGeometry as sheet } from '../planLayout';
import { planScaleBar, type ScaleBar } from '../planScale';
import { boxOfArea, middleOf, type SheetArea } from '../sheetArea';
import { fitScale, measureExtent, projectExtent } from '../surveyExtent';

/** The drawing of the upright plan sheets, and how the ground gets there. */

export const drawingArea: SheetArea = {
  x: sheet.margin,
  y: sheet.drawingTop,
  width: sheet.drawingWidth,
  height: sheet.drawingHeight,
};
/** The same as labels keep within it. */
export const drawingBox: LabelBox = boxOfArea(drawingArea);
export const drawingMiddle: PagePoint = middleOf(drawingArea);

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
    isInZone: isOnGlobe({ centroid: { e: extent.middleE, n: extent.middleN } }, system.text),
    scale,
    denominator: Math.round(1000 / ((scale * planPaperMm.shortSide) / sheet.width)),
    scaleBar: planScaleBar(extent.spanE, sheet.drawingWidth, scale, sheet.drawingWidth * 0.28),
    toSheet,
    geoToSheet: (lat, lon) => toSheet(latLonToSurvey({ lat, lon }, system)),
    toGeo: (point) => surveyToLatLon(toGround(point), system),
  };
}

export function formatScale({ denominator }: SheetFit): string {
  return `1:${formatDecimal(denominator, 0)} (aprox.)`;
}
