import { measureText } from '../../../print/measureText';
import { pictureCredit } from '../../../print/reportFacts';
import { renderText, renderTextWithin } from '../../../print/sheetText';
import type { LabelBox } from '../../labels/labelBoxes';
import { type Backdrop, planSheetPalette as palette, sheetTableColors } from '../planColors';
import { bottomOf, middleOf, type PagePoint, rightOf, type SheetArea } from '../planGeometry';
import { numberSheet, planSheetGeometry as sheet } from '../planLayout';
import {
  renderArea,
  renderBox,
  renderClipped,
  renderLine,
  renderPath,
  renderSheetSvg,
  type ShapePaint,
} from '../sheetShapes';
import { renderCross, renderGraticuleLabels } from './graticule';
import { drawingArea, renderNorthArrow, renderScaleBar } from './sheetFit';
import { renderSheetBackground, type SheetGround, type SheetSystem } from './sheetGround';

interface SheetHeader {
  title: string;
  /** Below the title. */
  note: string;
  /** The sheet itself is the first. */
  sheetCount: number;
}

interface UprightSheet {
  /** Of the drawing. */
  clipId: string;
  header: SheetHeader;
  ground: SheetGround;
  /** Inside the frame, in the order of painting. */
  drawing: readonly string[];
  /** Names and tables over the drawing. */
  over: readonly string[];
  /** The tables over the drawing: the graticule's labels under them are left out. */
  tableBoxes: readonly LabelBox[];
  legend: readonly LegendEntry[];
  titleBlock: string;
}

/** An upright plan sheet: the parts of its own between those that all have. */
export function renderUprightSheet(parts: UprightSheet): string {
  const { clipId, ground } = parts;
  const { fit, background, graticule } = ground;
  return renderSheetSvg(sheet.width, sheet.height, [
    renderBox(0, 0, sheet.width, sheet.height, { fill: palette.white }),
    renderBox(4, 4, sheet.width - 8, sheet.height - 8, { stroke: palette.line, strokeWidth: 1.5 }),
    renderHeader(parts.header, ground.system.label),
    renderArea(drawingArea, { fill: palette.white }),
    renderClipped(clipId, drawingArea, [
      background ? renderSheetBackground(fit, background) : '',
      graticule.lines,
      ...parts.drawing,
    ]),
    renderArea(drawingArea, { stroke: palette.line, strokeWidth: 0.8 }),
    renderGraticuleLabels(graticule, parts.tableBoxes),
    ...parts.over,
    renderNorthArrow(),
    renderScaleBar(fit),
    renderSheetLegend(parts.legend, ground),
    parts.titleBlock,
  ]);
}

const sheetNumberRoom = 70;

/** The black band across the top. */
function renderHeader({ title, note, sheetCount }: SheetHeader, system: string): string {
  const systemStyle = { size: 9, anchor: 'end', fill: sheetTableColors.onBand } as const;
  const [left, right] = [drawingArea.x + 12, rightOf(drawingArea) - 12];
  const [firstLine, secondLine] = [sheet.margin + 17, sheet.margin + 31];
  const systemWidth = Math.min(measureText(system, systemStyle), 300);
  const titleWidth = right - left - systemWidth - 16;
  return [
    renderBox(sheet.margin, sheet.margin, sheet.drawingWidth, sheet.headerHeight, { fill: palette.band }),
    renderTextWithin(left, firstLine, title, titleWidth, {
      size: 13,
      bold: true,
      letterSpacing: 0.5,
      fill: palette.white,
    }),
    renderTextWithin(left, secondLine, note, right - left - sheetNumberRoom, {
      size: 8,
      fill: sheetTableColors.onBand,
    }),
    renderTextWithin(right, firstLine, system, systemWidth, systemStyle),
    renderText(right, secondLine, `Fl. ${numberSheet(1, sheetCount)}`, {
      size: 8,
      anchor: 'end',
      fill: sheetTableColors.onBand,
    }),
  ].join('');
}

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

interface TablePanel {
  area: SheetArea;
  clipId: string;
  groundOpacity: number;
  shadowOpacity: number;
}

const radius = 6;

/** A table over the drawing of an upright sheet, on a white ground with round corners and a shadow. */
export function renderTablePanel(
  { area, clipId, groundOpacity, shadowOpacity }: TablePanel,
  content: readonly string[],
): string {
  const shadow = { ...area, x: area.x + 2, y: area.y + 2 };
  return [
    renderArea(shadow, { fill: '#000000', opacity: shadowOpacity, radius }),
    renderArea(area, { fill: palette.white, opacity: groundOpacity, radius }),
    renderClipped(clipId, { ...area, radius }, content),
    renderArea(area, { stroke: palette.white, strokeWidth: 1.6, radius }),
    renderArea(area, { stroke: palette.ink, strokeWidth: 0.8, radius }),
  ].join('');
}

/** The yellow rule below a panel's title. */
export function renderPanelRule(area: SheetArea, y: number): string {
  return renderLine(area.x, y, rightOf(area), y, { stroke: '#ffd400', strokeWidth: 2 });
}
