import { isNumber } from './rawPoints';

/** The words of lines whose columns only blanks part. */

export const splitWords = (line: string) => line.trim().split(/\s+/);

export const isPointLine = (line: string) =>
  /\d[.,]\d|\d{5}/.test(line) && splitWords(line).filter(isNumber).length >= 2;

/** Where a column or a word begins on the line, and where it ends. */
export type Span = readonly [start: number, end: number];

const listSpans = (line: string, pattern: RegExp): Span[] =>
  Array.from(line.matchAll(pattern), ({ index, 0: text }) => [index, index + text.length]);

/** "(m)" belongs to the word before it. */
export const listWords = (line: string) => listSpans(line, /\S+(?: \([^\s)]*\))?/g);
/** What wide gaps part: "Coord. E (m)" is one. */
export const listPhrases = (line: string) => listSpans(line, /\S+(?: \S+)*/g);

/** Headings such as "Norte (m)" have blanks of their own where wide gaps part them. */
export function listHeadings(heading: string): Span[] {
  const phrases = listPhrases(heading);
  return phrases.length > 2 ? phrases : listWords(heading);
}

/** "Marco 1" is one name, unless each of its words has a heading. */
export const isNumberedName = (word: string, number: string) =>
  number === '' || (/^\p{L}+$/u.test(word) && /^\d{1,4}$/.test(number));

export const cutOut = (line: string, [start, end]: Span) => line.slice(start, end).trim();
