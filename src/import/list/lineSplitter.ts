import { createBlankSplitter } from './blankSplitter';
import { isDitto } from './csvLines';

/** From a line of a list to its cells. */

export function createLineSplitter(lines: readonly string[], separator: string): (line: string) => string[] {
  if (separator === ' ') return createBlankSplitter(lines);
  return (line) => splitDelimitedLine(line, separator);
}

export function splitDelimitedLine(line: string, separator: string): string[] {
  const cells = line.includes('"')
    ? splitQuotedLine(line, separator)
    : line.split(separator).map((cell) => cell.trim());
  return line.includes("'") ? cells.map((cell) => cell.replace(protectedText, '')) : cells;
}

/** A spreadsheet's protection against formulas is no part of a name. */
const protectedText = /^'(?=[=+\-@])/;

function splitQuotedLine(line: string, separator: string): string[] {
  const cells: string[] = [];
  let cell = '';
  let isQuoted = false;
  for (let i = 0; i < line.length; i++) {
    const character = line.charAt(i);
    if (character === separator && !isQuoted) {
      cells.push(cell.trim());
      cell = '';
    } else if (character !== '"') cell += character;
    else if (isQuoted && line[i + 1] === '"') {
      cell += '"';
      i++;
    } else if (isQuoted && !isInsideCell(line, i, separator)) isQuoted = false;
    else if (!isQuoted && !cell.trim()) isQuoted = opensCell(line, i);
    // In the middle of a cell a quote stands for seconds or inches.
    else cell += '"';
  }
  cells.push(cell.trim());
  return cells;
}

/** Some programs forget to close a cell: the next ones aren't part of it. */
const opensCell = (line: string, quoteAt: number) =>
  !isDitto(line, quoteAt) && line.includes('"', quoteAt + 1);

/** Some programs don't double the quotes inside a quoted cell, as in `"23°00'11,4"S"`: its last one closes it. */
function isInsideCell(line: string, quoteAt: number, separator: string): boolean {
  const [rest = ''] = line.slice(quoteAt + 1).split(separator, 1);
  return rest.trimEnd().endsWith('"');
}
