import { planSheetPalette as palette } from '../planColors';
import type { PagePoint } from '../planGeometry';
import { renderLine, renderPath, type ShapePaint } from '../sheetShapes';
import type { Backdrop } from './sheetBackground';
import type { LegendEntry } from './sheetLegend';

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

const sampleLength = 24;

/** Explains the line by a piece of it. */
export function describePropertyLine({ backdrop, inkWidth }: PropertyLine): LegendEntry {
  const renderSample = ({ x, y }: PagePoint) => {
    const half = sampleLength / 2;
    const draw = (paint: ShapePaint) => renderLine(x - half, y, x + half, y, paint);
    return backdrop === 'paper'
      ? draw({ stroke: palette.ink, strokeWidth: inkWidth })
      : draw({ stroke: palette.ink, strokeWidth: 3.2 }) + draw(pictureLine);
  };
  return { text: 'Limite do imóvel', mark: { width: sampleLength, render: renderSample } };
}
