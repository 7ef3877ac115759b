import { formatDecimal } from '../../../core/format/format';
import type { LatLon, PlaneVertex } from '../../../core/records';
import {
  isOnGlobe,
  latLonToSurvey,
  type SurveySystem,
  surveyToLatLon,
} from '../../../core/systems/coordinateSystem';
import { renderText } from '../../../print/sheetText';
import { boxOfArea, type LabelBox } from '../../labels/labelBoxes';
import { planSheetPalette as palette } from '../planColors';
import {
  fitScale,
  formatStep,
  measureExtent,
  middleOf,
  type PagePoint,
  planScaleBar,
  projectExtent,
  type ScaleBar,
  type SheetArea,
} from '../planGeometry';
import { planPaperMm, planSheetGeometry as sheet } from '../planLayout';
import { renderBox, renderPath } from '../sheetShapes';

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

/** The top of the plate under the north arrow, in its middle. */
const northArrowTop: PagePoint = { x: drawingBox.x1 - 34, y: drawingBox.y0 + 4 };
/** The upper left corner of the scale bar itself. */
const scaleBarCorner: PagePoint = { x: drawingBox.x0 + 16, y: drawingBox.y1 - 16 };

/** The room of both, which no name may take. */
export function listMarkBoxes({ scaleBar }: SheetFit): LabelBox[] {
  const [arrow, bar] = [northArrowTop, scaleBarCorner];
  return [
    { x0: arrow.x - 12, y0: arrow.y, x1: arrow.x + 18, y1: arrow.y + 50 },
    { x0: bar.x - 8, y0: bar.y - 12, x1: bar.x + scaleBar.length + 24, y1: drawingBox.y1 },
  ];
}

export function renderNorthArrow(): string {
  const { x, y } = northArrowTop;
  const half = (side: number) => [
    { x, y: y + 14 },
    { x: x + 6 * side, y: y + 36 },
    { x, y: y + 31 },
  ];
  return [
    // The plate keeps arrow and letter readable over a satellite picture.
    renderBox(x - 10, y, 20, 40, { fill: palette.white, opacity: 0.7, radius: 4 }),
    renderPath(half(-1), { fill: palette.ink }),
    renderPath(half(1), { fill: palette.white, stroke: palette.ink, strokeWidth: 0.6 }),
    renderText(x, y + 11, 'N', { size: 10, bold: true, anchor: 'middle', fill: palette.ink }),
  ].join('');
}

export function renderScaleBar({ scaleBar: { stepM, length } }: SheetFit): string {
  const { x, y } = scaleBarCorner;
  const outline = { stroke: palette.ink };
  const tick = { size: 6.5, anchor: 'middle', fill: palette.soft } as const;
  return [
    renderBox(x - 6, y - 4, length + 28, 19, { fill: palette.white, opacity: 0.7, radius: 3 }),
    renderBox(x, y, length / 2, 5, { fill: palette.ink }),
    renderBox(x + length / 2, y, length / 2, 5, { ...outline, fill: palette.white, strokeWidth: 0.6 }),
    renderBox(x, y, length, 5, { ...outline, strokeWidth: 0.8 }),
    renderText(x, y + 13, '0', tick),
    renderText(x + length, y + 13, `${formatStep(stepM)} m`, tick),
  ].join('');
}
