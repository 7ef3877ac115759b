import { measureText } from '../../print/measureText';
import { renderText, type SheetTextStyle } from '../../print/sheetText';
import { white } from './planColors';
import { renderBox } from './sheetShapes';

export type TextAnchor = 'start' | 'middle' | 'end';

/** Of the plate, as a share of the font size. */
export const haloHeight = 1.32;
const sidePadding = 3;

/** What the plate under a text takes of its line. */
export function measureHalo(
  x: number,
  text: string,
  font: { size: number; bold?: boolean },
  anchor: TextAnchor,
): { left: number; width: number } {
  const width = measureText(text, font) + 2 * sidePadding;
  const left = { start: x - sidePadding, middle: x - width / 2, end: x - width + sidePadding }[anchor];
  return { left, width };
}

/** Text on a rounded white plate that keeps it readable over lines. */
export function haloText(
  x: number,
  y: number,
  size: number,
  fill: string,
  text: string,
  options: { anchor?: TextAnchor; bold?: boolean; op?: number; rot?: number } = {},
): string {
  const { anchor = 'start', bold, op = 0.82, rot } = options;
  const { left, width } = measureHalo(x, text, { size, bold }, anchor);
  const height = size * haloHeight;
  const style: SheetTextStyle = { size, bold, fill, central: true };
  if (anchor !== 'start') style.anchor = anchor;
  const pair =
    renderBox(left, y - height / 2, width, height, { fill: white, opacity: op, radius: 2.5 }) +
    renderText(x, y, text, style);
  return rot ? `<g transform="rotate(${rot.toFixed(2)} ${x.toFixed(2)} ${y.toFixed(2)})">${pair}</g>` : pair;
}
