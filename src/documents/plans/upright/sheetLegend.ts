import { measureText } from '../../../print/measureText';
import { renderText, renderTextWithin } from '../../../print/sheetText';
import { pictureCredit } from '../groundPicture';
import { planSheetPalette as palette } from '../planColors';
import type { PagePoint } from '../planGeometry';
import { planSheetGeometry as sheet } from '../planLayout';
import { bottomOf, middleOf, rightOf } from '../sheetArea';
import { renderArea } from '../sheetShapes';
import { renderCross } from './graticule';
import type { SheetGround } from './sheetGround';
import type { SheetSystem } from './sheetSystem';

export interface LegendEntry {
  text: string;
  /** None for a remark. */
  mark?: { width: number; render: (middle: PagePoint) => string };
}

const strip = {
  x: sheet.margin,
  y: sheet.legendTop,
  width: sheet.drawingWidth,
  height: sheet.legendHeight,
};
const baseline = bottomOf(strip) - 5;
const textStyle = { size: 7, fill: palette.ink };
const creditStyle = { size: 6, anchor: 'end', fill: palette.ink } as const;
const creditRight = rightOf(strip) - 6;
/** Before the first mark, between a mark and its text, and from there to the next mark. */
const gaps = { first: 8, text: 5, next: 42 };

/** The strip below the drawing: its own marks, those of its ground, and the makers of the picture. */
export function renderSheetLegend(
  ownEntries: readonly LegendEntry[],
  { graticule, system, backdrop }: SheetGround,
): string {
  const entries = graticule.lines ? [...ownEntries, describeGraticule(system)] : ownEntries;
  const credit = backdrop === 'picture' ? pictureCredit : '';
  const entriesRight = creditRight - measureText(credit, creditStyle) - gaps.text;
  let markX = strip.x + gaps.first;
  const rendered = entries.map(({ text, mark }) => {
    const middle = { x: markX + (mark?.width ?? 0) / 2, y: middleOf(strip).y };
    const textX = mark ? markX + mark.width + gaps.text : markX;
    markX = textX + measureText(text, textStyle) + gaps.next;
    // The last entry may end in a long name that a file gives its system.
    return (
      (mark?.render(middle) ?? '') + renderTextWithin(textX, baseline, text, entriesRight - textX, textStyle)
    );
  });
  return [
    renderArea(strip, { fill: palette.fill, stroke: palette.line, strokeWidth: 0.4 }),
    ...rendered,
    credit && renderText(creditRight, baseline, credit, creditStyle),
  ].join('');
}

const describeGraticule = ({ graticule }: SheetSystem): LegendEntry => ({
  text: `Grade lat/long (graus) — ${graticule}`,
  mark: { width: 6, render: (middle) => renderCross(middle, palette.cross) },
});
