/** What stands on a line whose columns only blanks part. */

export const splitWords = (line: string) => line.trim().split(/\s+/);

/** A word or several, and where they begin and end on the line. */
export interface Cell {
  text: string;
  start: number;
  end: number;
}

export const listCells = (line: string, pattern = /\S+/g): Cell[] =>
  Array.from(line.matchAll(pattern), ({ index, 0: text }) => ({
    text,
    start: index,
    end: index + text.length,
  }));

const letter = '(?:\\s?[NSEWLO](?![\\w.]))?';
const marks = `\\d{1,3}[°º˚:]\\s?\\d{1,2}(?:[.,]\\d+['’′]?|['’′:]\\s?\\d{1,2}(?:[.,]\\d+)?["”″]?)`;
const angle = `[NSEWLO]?[+\\-−–]?(?:${marks}|\\d{1,3} \\d{1,2} \\d{1,2}[.,]\\d+|\\d{1,3}[.,]\\d{4,})${letter}`;
const metres = '[+\\-−–]?(?:\\d[\\d.]*,\\d+|\\d[\\d,]*\\.\\d+|\\d{5,})';
const coordinate = `(${angle}|${metres})`;
const coordinates = new RegExp(`(?<!\\S)${coordinate}\\s+${coordinate}(?!\\S)`, 'g');

/** A point's line: its coordinates are two measures side by side, whatever words stand around them. */
export interface PointLine {
  /** Words. */
  before: Cell[];
  place: readonly [Cell, Cell];
  /** Numbers and words. */
  after: Cell[];
}

/** The first words are names and codes, although they may look like measures. */
export function readPointLine(line: string, nameCount: number): PointLine | undefined {
  const words = listCells(line);
  coordinates.lastIndex = words[nameCount]?.start ?? line.length;
  const found = coordinates.exec(line);
  if (!found) return undefined;
  const [{ length }, first = '', second = ''] = found;
  const [start, end] = [found.index, found.index + length];
  return {
    before: words.filter((word) => word.start < start),
    place: [
      { text: first, start, end: start + first.length },
      { text: second, start: end - second.length, end },
    ],
    after: words.filter((word) => word.start >= end),
  };
}

/** Joins words into cells, each of which begins where the test says so. */
export function joinWords(
  words: readonly Cell[],
  isStart: (word: Cell, left: Cell, index: number) => boolean,
): Cell[] {
  const cells: Cell[] = [];
  for (const [index, word] of words.entries()) {
    const left = cells.pop();
    if (!left) cells.push(word);
    else if (isStart(word, left, index)) cells.push(left, word);
    else cells.push({ text: `${left.text} ${word.text}`, start: left.start, end: word.end });
  }
  return cells;
}

export const isBehindGap = (word: Cell, left: Cell) => word.start - left.end > 1;

/** Whether the first two words are one name: "Marco 1", or the remark "CERCA 2". */
export const isNumbered = ([word, number]: readonly Cell[]) =>
  /^\p{L}+$/u.test(word?.text ?? '') && /^\d{1,4}$/.test(number?.text ?? '');

export const countNames = (words: readonly Cell[]) => words.length - Number(isNumbered(words));

/**
 * Names, codes or remarks as so many cells. Wide gaps part them if there are as many; else each of the first words is a cell,
 * and the last cell has all that are left.
 */
export function joinNames(words: readonly Cell[], count: number): string[] {
  const first = isNumbered(words) ? 2 : 1;
  const phrases = joinWords(words, isBehindGap);
  const names =
    phrases.length === count
      ? phrases
      : joinWords(words, (_word, _left, i) => i >= first && i < first + count - 1);
  return Array.from({ length: Math.max(count, names.length) }, (_, i) => names[i]?.text ?? '');
}
