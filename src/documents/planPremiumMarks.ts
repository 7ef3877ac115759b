/*
 * Draws the north arrow, the scale bar and the legend of the themed plan as SVG strings, and gives
 * for each the rectangle that labels must leave free. A mark and its rectangle start from the same
 * anchor point, so moving the anchor moves both, while a new size for a mark needs a matching
 * change to its rectangle. The scale bar's rectangle comes from a function because its width
 * follows the length of the bar.
 */
import { formatDecimal } from '../core/format';
import type { PlanTheme } from '../print/planThemes';
import { formatStep, renderText } from '../print/sheetText';
import type { LabelBox } from './labelBoxes';
import { unnamedVertexNote } from './labelLayout';
import { premiumPlanLayout as page, type ScaleBar } from './planGeometry';
import { haloText } from './planPremiumTitle';
import { renderBox, renderCircle, renderLine, renderPath } from './sheetShapes';

/** What stands on the themed plan's drawing beside the property, each with the room that no name may take. */

const drawingBottom = page.drawingY + page.drawingHeight;

const northArrow = { x: page.drawingX + page.drawingWidth - 42, y: page.drawingY + 44 };
/**
 * The circle has a radius of 21, so 24 leaves 3 units around it. The top reaches up to 34 because
 * the N stands on a baseline 24 above the centre.
 */
export const northArrowBox: LabelBox = {
  x0: northArrow.x - 24,
  y0: northArrow.y - 34,
  x1: northArrow.x + 24,
  y1: northArrow.y + 24,
};

export function renderNorthArrow(t: PlanTheme): string {
  // With tipY -15 and side 1 the points are (0,-15), (5,5) and (0,1), the right half of a needle
  // pointing up. A positive tipY turns the half downwards, so four calls make both needles.
  const arrowHalf = (tipY: number, side: number) => [
    { x: 0, y: tipY },
    { x: 5 * side, y: -tipY / 3 },
    { x: 0, y: -tipY / 15 },
  ];
  const tick = { stroke: t.muted, strokeWidth: 0.8 };
  const outlined = (stroke: string) => ({ fill: '#ffffff', stroke, strokeWidth: 0.5 });
  return [
    `<g transform="translate(${northArrow.x} ${northArrow.y})">`,
    renderCircle(0, 0, 21, { fill: '#ffffff', stroke: t.primary, strokeWidth: 1.1, opacity: 0.94 }),
    renderCircle(0, 0, 21, { stroke: t.accent, strokeWidth: 0.5, dashes: '1.5,3' }),
    renderLine(0, -21, 0, -17, tick),
    renderLine(21, 0, 17, 0, tick),
    renderLine(0, 21, 0, 17, tick),
    renderLine(-21, 0, -17, 0, tick),
    renderPath(arrowHalf(-15, -1), { fill: t.primary }),
    renderPath(arrowHalf(-15, 1), outlined(t.primary)),
    renderPath(arrowHalf(15, -1), outlined(t.muted)),
    renderPath(arrowHalf(15, 1), { fill: t.muted }),
    renderCircle(0, 0, 1.6, { fill: t.primary }),
    renderText(0, -24, 'N', { size: 9, bold: true, anchor: 'middle', fill: t.primary }),
    '</g>',
  ].join('');
}

const scaleBarAt = { x: page.drawingX + 16, y: drawingBottom - 18 };

export function scaleBarBox({ length }: ScaleBar): LabelBox {
  const { x, y } = scaleBarAt;
  // The last number is centred on the end of the bar, and the 22 units beyond it hold the half
  // that sticks out.
  return { x0: x - 10, y0: y - 16, x1: x + length + 22, y1: drawingBottom };
}

export function renderScaleBar(t: PlanTheme, { stepM, length }: ScaleBar, denominator: number): string {
  const { x, y } = scaleBarAt;
  const tick = { size: 6, anchor: 'middle', fill: t.muted } as const;
  // Four quarters alternate between colour and white, but numbers stand at the start, middle and
  // end: a step of 100 m gives 0, 50 and 100.
  return [
    haloText(x, y - 9, 7, t.ink, `ESCALA 1:${formatDecimal(denominator, 0)}`, { bold: true }),
    ...[0, 1, 2, 3].map((k) =>
      renderBox(x + (k * length) / 4, y, length / 4, 4.5, {
        fill: k % 2 ? '#ffffff' : t.primary,
        stroke: t.primary,
        strokeWidth: 0.5,
      }),
    ),
    renderText(x, y + 13, '0', tick),
    renderText(x + length / 2, y + 13, formatStep(stepM / 2), tick),
    renderText(x + length, y + 13, `${formatStep(stepM)} m`, tick),
  ].join('');
}

const legendAt = { x: page.drawingX + 6, y: page.drawingY + 3 };
/**
 * Covers the wider of the two frames, 250, so it holds whether or not every vertex is named.
 */
export const legendBox: LabelBox = {
  x0: legendAt.x - 2,
  y0: legendAt.y - 2,
  x1: legendAt.x + 280,
  y1: legendAt.y + 24,
};

export function renderLegend(t: PlanTheme, isEachVertexNamed: boolean): string {
  const { x, y } = legendAt;
  const text = { size: 6.6, fill: t.ink };
  return [
    renderBox(x, y, isEachVertexNamed ? 186 : 250, 22, {
      fill: '#ffffff',
      fillOpacity: 0.9,
      stroke: t.primary,
      strokeWidth: 0.5,
      radius: 4,
    }),
    renderBox(x + 8, y + 6.5, 13, 9, { fill: t.soft, stroke: t.primary, strokeWidth: 1.4 }),
    renderText(x + 26, y + 13.5, 'Perímetro do imóvel', text),
    renderCircle(x + 116, y + 11, 3, { fill: '#ffffff', stroke: t.primary, strokeWidth: 1.3 }),
    renderCircle(x + 116, y + 11, 1.4, { fill: t.accent }),
    renderText(x + 124, y + 13.5, isEachVertexNamed ? 'Vértice' : `Vértice (${unnamedVertexNote})`, text),
  ].join('');
}
