import { isDitto, remarkReach } from './csvLines';

/** From a line of a list to its cells. */

export function createLineSplitter(lines: readonly string[], separator: string): (line: string) => string[] {
  if (separator === ' ') return createBlankSplitter(lines.slice(0, remarkReach));
  return (line) => splitDelimitedLine(line, separator);
}

export function splitDelimitedLine(line: string, separator: string): string[] {
  const cells = splitLineAsWritten(line, separator);
  return line.includes("'") ? cells.map((cell) => cell.replace(protectedText, '')) : cells;
}

/** A spreadsheet's protection against formulas is no part of a name. */
const protectedText = /^'(?=[=+\-@])/;

function splitLineAsWritten(line: string, separator: string): string[] {
  if (!separator.trim() && separator !== '\t') return line.trim().split(/\s+/);
  if (!line.includes('"')) return line.split(separator).map((cell) => cell.trim());
  const cells: string[] = [];
  let cell = '';
  let isQuoted = false;
  for (let i = 0; i < line.length; i++) {
    const character = line.charAt(i);
    // In the middle of a cell a quote stands for seconds or inches.
    if (character === '"' && (isQuoted || !cell.trim())) {
      if (isQuoted && line[i + 1] === '"') {
        cell += '"';
        i++;
      } else isQuoted = !isQuoted && !isDitto(line, i);
    } else if (character === separator && !isQuoted) {
      cells.push(cell.trim());
      cell = '';
    } else cell += character;
  }
  cells.push(cell.trim());
  return cells;
}

/**
 * Splits lines whose columns are set out with blanks, although cells such as "Coord. E (m)" and "Marco 1" have some of
 * their own.
 */
function createBlankSplitter(sample: readonly string[]): (line: string) => string[] {
  return isParted(sample.map(splitAtGaps)) ? splitAtGaps : createWordSplitter(sample);
}

const splitAtGaps = (line: string) => line.trim().split(/\s{2,}|\t/);

/** Whether wide gaps part the columns of all lines that have any. */
function isParted(lines: readonly string[][]): boolean {
  const gapped = lines.filter((cells) => cells.length > 1);
  const [first = []] = gapped;
  const isTableRow = (cells: readonly string[]) =>
    cells.length === first.length && !cells.some(holdsTwoColumns);
  return gapped.length > 1 && first.length > 2 && gapped.every(isTableRow);
}

/** Whether a cell holds two numbers, or a number and a code, because the gap between these columns is narrow. */
const holdsTwoColumns = (cell: string) =>
  /^-?\d+[.,]\d+\s+(?!m\b)/.test(cell) || (/\d\s+-?\d+[.,]?\d*$/.test(cell) && !/[a-z]/i.test(cell));

const splitWords = (line: string) => splitDelimitedLine(line, ' ');

/**
 * A line with more words than most have columns is split at its wide gaps. A header that still doesn't fit the columns
 * is taken for a title.
 */
function createWordSplitter(sample: readonly string[]): (line: string) => string[] {
  const countWords = (line: string) => splitWords(line).length;
  const counts = sample.map(countWords);
  const timesOf = (count: number) => counts.filter((other) => other === count).length;
  const columnCount = counts.reduce((best, count) => (timesOf(count) > timesOf(best) ? count : best), 0);
  /** Of a point with all its remarks. */
  const mostWords = Math.max(...sample.filter((line) => /\d[.,]\d|\d{5}/.test(line)).map(countWords));
  return (line) => {
    const words = splitWords(line);
    if (words.length > columnCount) {
      const columns = splitAtGaps(line);
      if (columns.length === columnCount) return columns;
    }
    const isTitle = words.length > mostWords && !words.some((word) => /^-?\d/.test(word));
    return isTitle ? [line.trim()] : words;
  };
}
