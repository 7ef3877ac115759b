import type { ContentText, Style } from 'pdfmake/interfaces';
import { splitAtCodes } from '../core/vertexNames';

/** Words as users type them can be wider than any column: they have to break, and at the right places. */

/** A part of a text with its own look. */
export type Run = Style & { text: string };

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
