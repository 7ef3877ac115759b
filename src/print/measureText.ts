import type { ContentText, Style } from 'pdfmake/interfaces';
import { splitAtCodes } from '../core/survey/vertexNames';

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

/** The printed width of a text, in the unit of its font size. */
export function measureText(text: string, font: TextFont): number {
  return widthOf(advanceOf(text, font), font);
}

/**
 * A width as two whole numbers: thousandths of the font size, and characters (for letter spacing). Sums of them are
 * exact.
 */
interface Advance {
  thousandths: number;
  count: number;
}

const nothing: Advance = { thousandths: 0, count: 0 };

const widthOf = ({ thousandths, count }: Advance, { size, letterSpacing = 0 }: TextFont) =>
  (thousandths / 1000) * size + count * letterSpacing;

function advanceOf(text: string, { bold, mono }: TextFont): Advance {
  const widths = bold ? boldWidths : regularWidths;
  let thousandths = 0;
  let count = 0;
  for (const character of text) {
    count += 1;
    thousandths += mono ? monospaceWidth : measureCharacter(character, widths);
  }
  return { thousandths, count };
}

function measureCharacter(character: string, widths: readonly number[]): number {
  const widthInTable = (from: string) => widths[from.charCodeAt(0) - 32];
  if (character <= '~') return widthInTable(character) ?? widestUsualWidth;
  // A letter is as wide as the same one without its accent.
  return widthsBeyondAscii[character] ?? widthInTable(character.normalize('NFD')) ?? widestUsualWidth;
}

/** How many of these characters fit a width with the ending after them; at least one, and never all. */
export function countFitting(
  characters: readonly string[],
  width: number,
  font: TextFont,
  ending = '',
): number {
  // Halved, not letter by letter: somebody may have pasted a whole page.
  let [fitting, tooMany] = [1, characters.length];
  while (tooMany - fitting > 1) {
    const middle = (fitting + tooMany) >> 1;
    const text = characters.slice(0, middle).join('') + ending;
    if (measureText(text, font) <= width) fitting = middle;
    else tooMany = middle;
  }
  return fitting;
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
  let filled = nothing;
  for (const word of text.split(/(?<=[\s\-/,])/)) {
    const pieces = breakWords && measureText(word.trimEnd(), font) > width ? [...word] : [word];
    for (const piece of pieces) {
      // Blanks at a line's end take no room.
      const end = piece.trimEnd();
      const needed = widthOf(addAdvances(filled, advanceOf(end, font)), font);
      if (line.trim() && end && needed > width) {
        lines.push(line.trim());
        line = '';
        filled = nothing;
      }
      line += piece;
      filled = addAdvances(filled, advanceOf(piece, font));
    }
  }
  if (line.trim()) lines.push(line.trim());
  return lines;
}

function addAdvances(a: Advance, b: Advance): Advance {
  return { thousandths: a.thousandths + b.thousandths, count: a.count + b.count };
}

/** Below this share of its size a word breaks after all. */
const smallestWordShare = 0.6;

/** The size at which a text may be wrapped within a width without a line that ends inside a word. */
export function fitWords(text: string, width: number, font: TextFont): number {
  const widest = Math.max(...wrapText(text, width, font).map((line) => measureText(line, font)));
  return widest > width ? font.size * Math.max(width / widest, smallestWordShare) : font.size;
}

/**
 * Ends a text in "…" where it would leave its place: the renderer's own cut works between words alone, and codes
 * and file names have none. Breaks within it become blanks.
 */
export function cutToWidth(text: string, width: number, font: TextFont): string {
  const line = text.replace(/[\r\n\t]+/g, ' ');
  if (measureText(line, font) <= width) return line;
  const characters = [...line];
  const shown = characters.slice(0, countFitting(characters, width, font, '…')).join('');
  return `${shown.trimEnd()}…`;
}

/** Shortens each word that is wider than the place, with "…" at its end. The text still breaks between words. */
export function cutWords(text: string, width: number, font: TextFont): string {
  return text.replace(/\S+/g, (word) => cutToWidth(word, width, font));
}

/** A part of a text with its own look. */
export type Run = Style & { text: string };

/** Words as users type them can be wider than any column: from this length on they break, at the right places. */
const longestWholeWord = 24;
const longWord = new RegExp(`(\\S{${longestWholeWord},})`);

/** A user's text for a cell: a word too long for any column breaks, where it would push the table off the paper. */
export function wrapLongWords(text: string): ContentText['text'] {
  return longWord.test(text) ? wrapRuns(text) : text;
}

/** Several owners or registrations are often typed without blanks: "12.345/12.346/12.347". */
const listMark = /(?<=[/;,])/;

/** The parts of a long word between which a line may end. */
export const splitListedWord = (word: string): string[] =>
  word.length < longestWholeWord ? [word] : word.split(listMark);

/** Too small to be seen; the engines end a line only at a blank between digits. */
const hiddenBlank = { text: ' ', fontSize: 0.1 };

/**
 * A text whose long words may break, as runs: for texts that are put together from several, where each run needs its
 * style.
 */
export function wrapRuns(text: string, style: Style = {}): Run[] {
  return text.split(longWord).flatMap((part, i): Run[] => {
    if (i % 2 === 0) return [{ ...style, text: part }];
    return splitListedWord(part).flatMap((piece, index): Run[] => [
      ...(index > 0 ? [{ ...style, ...hiddenBlank }] : []),
      { ...style, text: piece, ...(piece.length >= longestWholeWord && { wordBreak: 'break-all' }) },
    ]);
  });
}

/** A sentence whose vertex codes stay in one line. */
export function codeRuns(sentence: string): Run[] {
  return splitAtCodes(sentence).map(({ text, isCode }) => ({ text, ...(isCode && { noWrap: true }) }));
}
