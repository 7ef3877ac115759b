/*
 * Writes text on white plates and places the property's name and area inside the polygon. The
 * place comes from the inner point farthest from the outline, and the type size from its distance
 * to that outline. The title is returned with the rectangle it covers, or not at all when it would
 * not be readable.
 */
import { formatArea } from '../core/format';
import { fitText, measureText, renderText, type SheetTextStyle } from '../print/sheetText';
import type { LabelBox } from './labelBoxes';
import { clampValue, type PagePoint } from './planGeometry';
import type { PlanSheetContext } from './planSheetContext';
import { poleOfInaccessibility } from './poleOfInaccessibility';
import { renderBox } from './sheetShapes';

/** Text on a rounded white plate that keeps it readable over lines. */
export function haloText(
  x: number,
  y: number,
  size: number,
  fill: string,
  text: string,
  options: { anchor?: 'start' | 'middle' | 'end'; bold?: boolean; op?: number; rot?: number } = {},
): string {
  const { anchor = 'start', bold, op = 0.82, rot } = options;
  const width = measureText(text, { size, bold }) + 6;
  const height = size * 1.32;
  // The plate reaches 3 units past the text at both ends. A text 40 wide that ends at 100 gets a
  // plate 46 wide, from 57 to 103.
  const left = { start: x - 3, middle: x - width / 2, end: x - width + 3 }[anchor];
  const style: SheetTextStyle = { size, bold, fill, central: true };
  if (anchor !== 'start') style.anchor = anchor;
  const pair =
    renderBox(left, y - height / 2, width, height, { fill: '#ffffff', opacity: op, radius: 2.5 }) +
    renderText(x, y, text, style);
  // Plate and text turn together about the anchor point; an angle of zero needs no group.
  return rot ? `<g transform="rotate(${rot.toFixed(2)} ${x.toFixed(2)} ${y.toFixed(2)})">${pair}</g>` : pair;
}

interface InsideTitle {
  svg: string;
  box: LabelBox;
}

const smallestInsideName = 6.5;

/** Property name and area inside the polygon, where it is wide enough for them. */
export function placeInsideTitle(
  { info, polygon, t }: PlanSheetContext,
  points: readonly PagePoint[],
): InsideTitle | undefined {
  const { x, y, r } = poleOfInaccessibility(points);
  // A distance of 34 gives size 10; the limits are 8 and 18.
  const usualSize = clampValue(r / 3.4, 8, 18);
  const { lines, size } = fitText(info.nomeImovel.trim(), r * 1.9, { size: usualSize, bold: true }, 3);
  // Gives up on a blank name, a distance of 24 or less, or a name that had to shrink below 6.5.
  if (!lines[0] || r <= 24 || size < smallestInsideName) return undefined;
  const area = formatArea(polygon.area);
  const areaSize = fitText(area, r * 1.8, { size: clampValue(size * 0.62, 6.5, 10) }).size;
  const leading = 1.32 * size;
  // Centres the lines a little above the point to make room for the area. Two lines of size 10
  // stand at y - 9.6 and y + 3.6, and the area at y + 16.1.
  const firstY = y - 3 - ((lines.length - 1) * leading) / 2;
  const areaY = firstY + (lines.length - 1) * leading + 3 + 0.95 * size;
  const widths = lines.map((line) => measureText(line, { size, bold: true }));
  // The 3 units match the padding of the plates, and 0.66 below is half their height factor of
  // 1.32, so the rectangle encloses the plates exactly.
  const halfWidth = Math.max(...widths, measureText(area, { size: areaSize })) / 2 + 3;
  return {
    svg: [
      ...lines.map((line, i) =>
        haloText(x, firstY + i * leading, size, t.primary, line, { anchor: 'middle', bold: true, op: 0.5 }),
      ),
      haloText(x, areaY, areaSize, t.ink, area, { anchor: 'middle', op: 0.5 }),
    ].join(''),
    box: {
      x0: x - halfWidth,
      y0: firstY - 0.66 * size,
      x1: x + halfWidth,
      y1: areaY + 0.66 * areaSize,
    },
  };
}
