/*
 * Places three marks at fixed distances from the drawing's sides: north arrow at the top right,
 * legend at the top left, scale bar at the bottom left. For each of them a renderer returns SVG
 * and a label box gives the mark's extent, both worked out from one shared position, so moving
 * that position moves both. The sizes inside a renderer are not linked to its box, so a mark that
 * grows needs its box changed by hand. The scale bar's box depends on the bar's length and is
 * therefore a function.
 */
import { formatDecimal } from '../../../core/format/format';
import type { PlanTheme } from '../../../print/planThemes';
import { renderText } from '../../../print/sheetText';
import type { LabelBox } from '../../labels/labelBoxes';
import { unnamedVertexNote } from '../../labels/vertexSpacing';
import { white } from '../planColors';
import { bottomOf, rightOf, type ScaleBar } from '../planGeometry';
import { premiumPlanAreas } from '../planLayout';
import { renderScaleNumbers } from '../planParts';
import { haloText, renderBox, renderCircle, renderLine, renderPath } from '../sheetShapes';

/** What stands on the themed plan's drawing beside the property, each with the room that no name may take. */

const { drawing } = premiumPlanAreas;

const northArrow = { x: rightOf(drawing) - 42, y: drawing.y + 44, radius: 21 };
/**
 * The circle's radius is 21, so 24 leaves 3 around it. Above, 34 also covers the N, whose baseline
 * is 24 above the centre.
 */
export const northArrowBox: LabelBox = {
  x0: northArrow.x - 24,
  y0: northArrow.y - 34,
  x1: northArrow.x + 24,
  y1: northArrow.y + 24,
};

export function renderNorthArrow(theme: PlanTheme): string {
  const { x, y, radius } = northArrow;
  const tickEnd = radius - 4;
  const tickPaint = { stroke: theme.muted, strokeWidth: 0.8 };
  const outlined = (stroke: string) => ({ fill: white, stroke, strokeWidth: 0.5 });
  return [
    `<g transform="translate(${x} ${y})">`,
    renderCircle(0, 0, radius, { fill: white, stroke: theme.primary, strokeWidth: 1.1, opacity: 0.94 }),
    renderCircle(0, 0, radius, { stroke: theme.accent, strokeWidth: 0.5, dashes: '1.5,3' }),
    renderLine(0, -radius, 0, -tickEnd, tickPaint),
    renderLine(radius, 0, tickEnd, 0, tickPaint),
    renderLine(0, radius, 0, tickEnd, tickPaint),
    renderLine(-radius, 0, -tickEnd, 0, tickPaint),
    renderPath(arrowHalf('north', 'west'), { fill: theme.primary }),
    renderPath(arrowHalf('north', 'east'), outlined(theme.primary)),
    renderPath(arrowHalf('south', 'west'), outlined(theme.muted)),
    renderPath(arrowHalf('south', 'east'), { fill: theme.muted }),
    renderCircle(0, 0, 1.6, { fill: theme.primary }),
    renderText(0, -24, 'N', { size: 9, bold: true, anchor: 'middle', fill: theme.primary }),
    '</g>',
  ].join('');
}

/** Around the arrow's middle. */
function arrowHalf(tip: 'north' | 'south', side: 'west' | 'east') {
  // In SVG y grows downwards, so this sign mirrors the half: the north tip lies at -15 with its
  // outer corner at 5 and its notch at 1, the south tip at 15 with -5 and -1. The disc of radius
  // 1.6 drawn after the halves covers the notches.
  const down = tip === 'north' ? -1 : 1;
  return [
    { x: 0, y: 15 * down },
    { x: side === 'west' ? -5 : 5, y: -5 * down },
    { x: 0, y: -down },
  ];
}

const scaleBarCorner = { x: drawing.x + 16, y: bottomOf(drawing) - 18 };

export function scaleBarBox({ length }: ScaleBar): LabelBox {
  const { x, y } = scaleBarCorner;
  // A bar 120 long takes x from 10 before the corner to 142 after it; the 22 beyond its end leave
  // room for the last number.
  return { x0: x - 10, y0: y - 16, x1: x + length + 22, y1: bottomOf(drawing) };
}

export function renderScaleBar(theme: PlanTheme, scaleBar: ScaleBar, denominator: number): string {
  const { x, y } = scaleBarCorner;
  // A length of 120 gives fields of 30; fields 0 and 2 are filled, 1 and 3 are white.
  const quarter = scaleBar.length / 4;
  return [
    haloText(x, y - 9, 7, theme.ink, `ESCALA 1:${formatDecimal(denominator, 0)}`, { bold: true }),
    ...[0, 1, 2, 3].map((index) =>
      renderBox(x + index * quarter, y, quarter, 4.5, {
        fill: index % 2 ? white : theme.primary,
        stroke: theme.primary,
        strokeWidth: 0.5,
      }),
    ),
    renderScaleNumbers(x, y + 13, scaleBar, { size: 6, fill: theme.muted }),
  ].join('');
}

const legend = { x: drawing.x + 6, y: drawing.y + 3, width: 186, widthWithNote: 250, height: 22 };
/**
 * Takes the wider legend whether or not the note is shown, since the box is fixed at load, before
 * it is known if each vertex has its name.
 */
export const legendBox: LabelBox = {
  x0: legend.x - 2,
  y0: legend.y - 2,
  x1: legend.x + legend.widthWithNote + 2,
  y1: legend.y + legend.height + 2,
};

export function renderLegend(theme: PlanTheme, isEachVertexNamed: boolean): string {
  const { x, y, width, widthWithNote, height } = legend;
  const middleY = y + height / 2;
  const baseline = middleY + 2.5;
  const text = { size: 6.6, fill: theme.ink };
  return [
    renderBox(x, y, isEachVertexNamed ? width : widthWithNote, height, {
      fill: white,
      fillOpacity: 0.9,
      stroke: theme.primary,
      strokeWidth: 0.5,
      radius: 4,
    }),
    renderBox(x + 8, middleY - 4.5, 13, 9, { fill: theme.soft, stroke: theme.primary, strokeWidth: 1.4 }),
    renderText(x + 26, baseline, 'Perímetro do imóvel', text),
    renderCircle(x + 116, middleY, 3, { fill: white, stroke: theme.primary, strokeWidth: 1.3 }),
    renderCircle(x + 116, middleY, 1.4, { fill: theme.accent }),
    renderText(x + 124, baseline, isEachVertexNamed ? 'Vértice' : `Vértice (${unnamedVertexNote})`, text),
  ].join('');
}
