import { escapeHtml } from '../core/escapeText';

/**
 * Advance widths of Arial, and of Liberation Sans that prints it, in thousandths of the font size,
 * from the blank to "~".
 */
const regularWidths = [
  278, 278, 355, 556, 556, 889, 667, 191, 333, 333, 389, 584, 278, 333, 278, 278, 556, 556, 556, 556, 556,
  556, 556, 556, 556, 556, 278, 278, 584, 584, 584, 556, 1015, 667, 667, 722, 722, 667, 611, 778, 722, 278,
  500, 667, 556, 833, 722, 778, 667, 778, 722, 667, 611, 722, 667, 944, 667, 667, 611, 278, 278, 278, 469,
  556, 333, 556, 556, 500, 556, 556, 278, 556, 556, 222, 222, 500, 222, 833, 556, 556, 556, 556, 333, 500,
  278, 556, 500, 722, 500, 500, 500, 334, 260, 334, 584,
];
const boldWidths = [
  278, 333, 474, 556, 556, 889, 722, 238, 333, 333, 389, 584, 278, 333, 278, 278, 556, 556, 556, 556, 556,
  556, 556, 556, 556, 556, 333, 333, 584, 584, 584, 611, 975, 722, 722, 722, 722, 667, 611, 778, 722, 278,
  556, 722, 611, 833, 722, 778, 667, 778, 722, 667, 611, 722, 667, 944, 667, 667, 611, 333, 278, 333, 584,
  556, 333, 556, 611, 556, 611, 556, 333, 611, 611, 278, 278, 556, 278, 889, 611, 611, 611, 611, 389, 556,
  333, 611, 556, 778, 556, 556, 500, 389, 280, 389, 584,
];
const widthsBeyondAscii: Record<string, number> = {
  '\u00a0': 278,
  '·': 278,
  '°': 400,
  '²': 333,
  ª: 370,
  º: 365,
  '–': 556,
  '“': 500,
  '”': 500,
  '‘': 278,
  '’': 278,
  ì: 278,
  í: 278,
  î: 278,
  ï: 278,
};
const widestUsualWidth = 1000;
const monospaceWidth = 600;

export interface TextFont {
  size: number;
  bold?: boolean;
  /** Courier instead of Arial. */
  mono?: boolean;
  letterSpacing?: number;
}

/**
 * A width as two whole numbers: thousandths of the font size, and characters (for letter spacing). Sums of them are
 * exact.
 */
interface Advance {
  thousandths: number;
  count: number;
}

function advanceOf(text: string, { bold, mono }: TextFont): Advance {
  const widths = bold ? boldWidths : regularWidths;
  let thousandths = 0;
  let count = 0;
  for (const character of text) {
    count += 1;
    if (mono) thousandths += monospaceWidth;
    else if (character <= '~') thousandths += widths[character.charCodeAt(0) - 32] ?? widestUsualWidth;
    else {
      thousandths +=
        widthsBeyondAscii[character] ??
        widths[character.normalize('NFD').charCodeAt(0) - 32] ??
        widestUsualWidth;
    }
  }
  return { thousandths, count };
}

const widthOf = ({ thousandths, count }: Advance, { size, letterSpacing = 0 }: TextFont) =>
  (thousandths / 1000) * size + count * letterSpacing;

/** The printed width of a text, in the unit of its font size. */
export function measureText(text: string, font: TextFont): number {
  return widthOf(advanceOf(text, font), font);
}

/** Height of capitals and digits as a share of the font size. */
export const capHeight = 0.72;

export interface FittedText {
  lines: string[];
  size: number;
}

const sizeStep = 0.96;
/** A lower limit, so that the search for a size ends even when there is no width at all. */
const smallestShare = 0.02;
/** A text is made smaller down to this share of its size before it gets a second line. */
const smallestOneLineShare = 0.8;

/**
 * Sets a text within a width without ever cutting it: in one line if it can stay near its size, else wrapped
 * at blanks into at most `maxLines`, else smaller still.
 */
export function fitText(text: string, width: number, font: TextFont, maxLines = 1): FittedText {
  const oneLineWidth = measureText(text, font);
  if (oneLineWidth <= width) return { lines: [text], size: font.size };
  const share = Math.max(width / oneLineWidth, smallestShare);
  if (maxLines === 1 || share >= smallestOneLineShare) return { lines: [text], size: font.size * share };
  const wordsWidth = measureText(text.replace(/\s+/g, ''), font);
  for (let size = font.size; size > font.size * share; size *= sizeStep) {
    // Its words can't fit at this size. Without this test a pasted page of text would be wrapped anew at every size.
    if ((wordsWidth * size) / font.size > 1.001 * width * maxLines) continue;
    const lines = wrapText(text, width, { ...font, size });
    if (lines.length <= maxLines && lines.every((line) => measureText(line, { ...font, size }) <= width)) {
      return { lines, size };
    }
  }
  return { lines: [text], size: font.size * share };
}

/**
 * Fills lines word by word; a hyphen, slash or comma ends a word too when it stands inside a longer code. A word
 * wider than the line stays whole unless `breakWords` is set.
 */
export function wrapText(text: string, width: number, font: TextFont, breakWords = false): string[] {
  const lines: string[] = [];
  let line = '';
  let filled: Advance = { thousandths: 0, count: 0 };
  const after = (piece: string): Advance => {
    const { thousandths, count } = advanceOf(piece, font);
    return { thousandths: filled.thousandths + thousandths, count: filled.count + count };
  };
  for (const word of text.split(/(?<=[\s\-/,])/)) {
    const pieces = breakWords && measureText(word.trimEnd(), font) > width ? [...word] : [word];
    for (const piece of pieces) {
      const end = piece.trimEnd();
      // Blanks at a line's end take no room.
      if (line.trim() && end && widthOf(after(end), font) > width) {
        lines.push(line.trim());
        line = '';
        filled = { thousandths: 0, count: 0 };
      }
      line += piece;
      filled = after(piece);
    }
  }
  if (line.trim()) lines.push(line.trim());
  return lines;
}

/** No XML text may hold them, and a line of a sheet has no breaks. */
const unprintable = /[\u0000-\u001f\u007f\ufffe\uffff]+/g;

/** Text or attribute value as it may stand in a sheet's SVG. */
export function escapeSheetText(text: string): string {
  return escapeHtml(text.replace(unprintable, ' '));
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

/** Steps are round numbers: the shortest text is exact. */
export function formatStep(metres: number): string {
  return String(Number(metres.toPrecision(3))).replace('.', ',');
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

/** The space between letters shrinks with them, as `fitText` reckons. */
function resize(style: SheetTextStyle, size: number): SheetTextStyle {
  const letterSpacing = style.letterSpacing && (style.letterSpacing * size) / style.size;
  return { ...style, size, letterSpacing };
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

/** A field's value below its caption; a long one takes two smaller lines around the same baseline. */
export function renderFieldValue(
  x: number,
  baseline: number,
  text: string,
  width: number,
  style: SheetTextStyle,
): string {
  const fitted = fitText(text, width, style, 2);
  if (fitted.lines.length === 1) return renderText(x, baseline, text, { ...style, size: fitted.size });
  const size = Math.min(fitted.size, style.size * 0.82);
  const lineHeight = size * 1.08;
  return fitted.lines
    .map((line, index) => renderText(x, baseline + (index - 0.35) * lineHeight, line, { ...style, size }))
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
  return lines
    .map((line, index) =>
      renderText(x, firstY + index * lineHeight, line, { ...resize(style, size), central: true }),
    )
    .join('');
}
