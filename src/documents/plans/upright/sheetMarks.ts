import { renderText } from '../../../print/sheetText';
import type { LabelBox } from '../../labels/labelBoxes';
import { planSheetPalette as palette } from '../planColors';
import type { PagePoint } from '../planGeometry';
import { formatStep } from '../planScale';
import { renderBox, renderPath } from '../sheetShapes';
import { drawingBox, type SheetFit } from './sheetFit';

/** North arrow and scale bar of the upright sheets. */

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
