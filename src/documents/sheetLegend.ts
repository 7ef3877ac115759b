import { renderText } from '../print/sheetText';
import { pictureCredit } from './groundPicture';
import { planSheetPalette as palette } from './planColors';
import type { PagePoint } from './planGeometry';
import { planSheetGeometry as sheet } from './planLayout';
import type { Backdrop } from './sheetBackground';
import { drawingFrame } from './sheetFit';
import { renderBox, renderLine, renderPath } from './sheetShapes';
import type { SheetSystem } from './sheetSystem';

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

interface LegendEntry {
  /** Both from the legend's left edge. */
  markX: number;
  textX: number;
  text: string;
  /** Around or from a point on the legend's middle line. */
  renderMark: (place: PagePoint) => string;
}

/** The strip below the drawing; on a picture it names the picture's makers, too. */
export function renderSheetLegend(entries: readonly LegendEntry[], backdrop: Backdrop): string {
  const markY = sheet.legendTop + sheet.legendHeight / 2;
  const baseline = markY + 3;
  const credit = { size: 6, anchor: 'end', fill: palette.ink } as const;
  return [
    renderBox(sheet.margin, sheet.legendTop, sheet.drawingWidth, sheet.legendHeight, {
      fill: palette.fill,
      stroke: palette.line,
      strokeWidth: 0.4,
    }),
    ...entries.map(
      ({ markX, textX, text, renderMark }) =>
        renderMark({ x: sheet.margin + markX, y: markY }) +
        renderText(sheet.margin + textX, baseline, text, { size: 7, fill: palette.ink }),
    ),
    backdrop === 'picture' ? renderText(drawingFrame.right - 6, baseline, pictureCredit, credit) : '',
  ].join('');
}

/** A cross of the graticule, and the datum of its degrees. */
export function describeGraticule(markX: number, textX: number, { graticule }: SheetSystem): LegendEntry {
  const paint = { stroke: palette.cross, strokeWidth: 0.7 };
  return {
    markX,
    textX,
    text: `Grade lat/long (graus) — ${graticule}`,
    renderMark: ({ x, y }) => renderLine(x - 3, y, x + 3, y, paint) + renderLine(x, y - 3, x, y + 3, paint),
  };
}
