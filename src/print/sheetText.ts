import { escapeXml } from '../core/format/escapeText';
import { fitText, type TextFont } from './measureText';

/** A line of a sheet has no breaks, whichever of them a word processor wrote. */
const breaks = /[\u0000-\u001f\u007f]+/g;

/** Text or attribute value as it may stand in a sheet's SVG. */
export function escapeSheetText(text: string): string {
  return escapeXml(text.replace(breaks, ' '));
}

export interface SheetTextStyle extends TextFont {
  fill: string;
  italic?: boolean;
  anchor?: 'middle' | 'end';
  /** y is the middle of the line, not its baseline. */
  central?: boolean;
  /** Degrees about (x, y). */
  rotate?: number;
  opacity?: number;
}

/** Numbers as they stand in the SVG: no more digits than the paper can show. */
export function formatUnits(value: number, decimals = 1): string {
  return String(Number(value.toFixed(decimals)));
}

export function renderText(x: number, y: number, text: string, style: SheetTextStyle): string {
  return textElement(x, y, text, style, `fill="${escapeSheetText(style.fill)}"`);
}

function textElement(x: number, y: number, text: string, style: SheetTextStyle, paint: string): string {
  const attributes = [
    `x="${formatUnits(x, 2)}" y="${formatUnits(y, 2)}" font-size="${formatUnits(style.size, 2)}" ${paint}`,
  ];
  if (style.mono) attributes.push('font-family="Courier"');
  if (style.bold) attributes.push('font-weight="700"');
  if (style.italic) attributes.push('font-style="italic"');
  if (style.anchor) attributes.push(`text-anchor="${style.anchor}"`);
  if (style.central) attributes.push('dominant-baseline="central"');
  // Runs of blanks would shrink to one.
  if (text.includes('  ')) attributes.push('xml:space="preserve"');
  if (style.letterSpacing) attributes.push(`letter-spacing="${formatUnits(style.letterSpacing, 2)}"`);
  if (style.opacity !== undefined) attributes.push(`opacity="${style.opacity}"`);
  if (style.rotate) {
    attributes.push(
      `transform="rotate(${formatUnits(style.rotate, 2)} ${formatUnits(x, 2)} ${formatUnits(y, 2)})"`,
    );
  }
  return `<text ${attributes.join(' ')}>${escapeSheetText(text)}</text>`;
}

interface TextOutline {
  color: string;
  width: number;
}

/** A text on its own outline, drawn as a second text below it: the PDF drawing knows no paint order. */
export function renderOutlinedText(
  x: number,
  y: number,
  text: string,
  style: SheetTextStyle,
  outline: TextOutline,
): string {
  const color = escapeSheetText(outline.color);
  const paint = `fill="${color}" stroke="${color}" stroke-width="${outline.width}" stroke-linejoin="round"`;
  return textElement(x, y, text, style, paint) + renderText(x, y, text, style);
}

/** Lines of outlined text, centred around a point. */
export function renderOutlinedLines(
  middle: { x: number; y: number },
  lines: readonly string[],
  lineHeight: number,
  font: TextFont & { fill: string },
  outline: TextOutline,
): string {
  const firstY = middle.y - ((lines.length - 1) * lineHeight) / 2;
  const style = { ...font, anchor: 'middle', central: true } as const;
  return lines
    .map((line, i) => renderOutlinedText(middle.x, firstY + i * lineHeight, line, style, outline))
    .join('');
}

/** A text of one line that gets smaller where it would pass the width. */
export function renderTextWithin(
  x: number,
  y: number,
  text: string,
  width: number,
  style: SheetTextStyle,
): string {
  return renderText(x, y, text, resize(style, fitText(text, width, style).size));
}

/** The space between letters shrinks with them, as `fitText` reckons. */
function resize(style: SheetTextStyle, size: number): SheetTextStyle {
  const letterSpacing = style.letterSpacing && (style.letterSpacing * size) / style.size;
  return { ...style, size, letterSpacing };
}

/** A field's value below its caption; a long one takes two smaller lines around the same baseline. */
export function renderFieldValue(
  x: number,
  baseline: number,
  text: string,
  width: number,
  style: SheetTextStyle,
): string {
  const fitted = fitText(text, width, style, 2);
  if (fitted.lines.length === 1) return renderText(x, baseline, text, resize(style, fitted.size));
  const size = Math.min(fitted.size, style.size * 0.82);
  const lineHeight = size * 1.08;
  return fitted.lines
    .map((line, i) => renderText(x, baseline + (i - 0.35) * lineHeight, line, resize(style, size)))
    .join('');
}

/** Up to `maxLines` lines around a middle height. */
export function renderTextBlock(
  x: number,
  middleY: number,
  text: string,
  width: number,
  maxLines: number,
  style: SheetTextStyle,
): string {
  const { lines, size } = fitText(text, width, style, maxLines);
  const lineHeight = size * 1.15;
  const firstY = middleY - ((lines.length - 1) * lineHeight) / 2;
  const lineStyle = { ...resize(style, size), central: true };
  return lines.map((line, i) => renderText(x, firstY + i * lineHeight, line, lineStyle)).join('');
}
