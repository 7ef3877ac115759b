import { measureText } from '../../../print/measureText';
import { renderText, renderTextWithin } from '../../../print/sheetText';
import type { LabelBox } from '../../labels/labelBoxes';
import { planSheetPalette as palette, sheetTableColors } from '../planColors';
import { planSheetGeometry as sheet } from '../planLayout';
import { rightOf } from '../sheetArea';
import { numberSheet } from '../sheetNumber';
import { renderArea, renderBox, renderClipped, renderSheetSvg } from '../sheetShapes';
import { renderGraticuleLabels } from './graticule';
import { renderSheetBackground } from './sheetBackground';
import { drawingArea } from './sheetFit';
import type { SheetGround } from './sheetGround';
import { type LegendEntry, renderSheetLegend } from './sheetLegend';
import { renderNorthArrow, renderScaleBar } from './sheetMarks';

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
