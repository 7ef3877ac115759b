import { renderText } from '../print/sheetText';
import { pictureCredit } from './groundPicture';
import { planSheetPalette as palette } from './planColors';
import type { PagePoint } from './planGeometry';
import { planSheetGeometry as sheet } from './planLayout';
import type { Backdrop } from './sheetBackground';
import { drawingFrame } from './sheetFit';
import { renderBox, renderLine } from './sheetShapes';
import type { SheetSystem } from './sheetSystem';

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
