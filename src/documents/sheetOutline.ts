import { planSheetPalette as palette } from './planColors';
import type { PagePoint } from './planGeometry';
import type { Backdrop } from './sheetBackground';
import { renderLine, renderPath } from './sheetShapes';

/** The property's own line on an upright sheet. */
export interface PropertyLine {
  backdrop: Backdrop;
  /** On paper; on a picture the line is a yellow one on a wider one. */
  inkWidth: number;
}

const pictureLine = { stroke: '#ffd400', strokeWidth: 1.8 };

export function renderSheetOutline(
  points: readonly PagePoint[],
  { backdrop, inkWidth }: PropertyLine,
): string {
  if (backdrop === 'paper') {
    return renderPath(points, { stroke: palette.ink, strokeWidth: inkWidth, roundJoins: true });
  }
  return (
    renderPath(points, { stroke: palette.white, strokeWidth: 3.6, opacity: 0.9, roundJoins: true }) +
    renderPath(points, { ...pictureLine, roundJoins: true })
  );
}

/** A piece of the same line, for the legend. */
export function renderLegendLine(
  { x, y }: PagePoint,
  length: number,
  { backdrop, inkWidth }: PropertyLine,
): string {
  if (backdrop === 'paper') {
    return renderLine(x, y, x + length, y, { stroke: palette.ink, strokeWidth: inkWidth });
  }
  return (
    renderLine(x, y, x + length, y, { stroke: palette.ink, strokeWidth: 3.2 }) +
    renderLine(x, y, x + length, y, pictureLine)
  );
}
