import { createBlankSplitter } from './blankColumns';
import { splitWords } from './blankLine';
import { isDitto } from './csvLines';

/** From a line of a list to its cells. */

export function createLineSplitter(lines: readonly string[], separator: string): (line: string) => string[] {
  if (separator === ' ') {
    const splitLine = createBlankSplitter(lines.map(blankCommas));
    return (line) => splitLine(blankCommas(line));
  }
  return (line) => splitDelimitedLine(line, separator);
}

/**
 * "512345.678, 7456123.456,": these commas are no decimal ones. A blank in their place keeps columns under each other, and a
 * tab is a wide gap.
 */
const blankCommas = (line: string) => line.replace(/,(?=\s|$)/g, ' ').replaceAll('\t', '  ');

export function splitDelimitedLine(line: string, separator: string): string[] {
  const cells = splitLineAsWritten(line, separator);
  return line.includes("'") ? cells.map((cell) => cell.replace(protectedText, '')) : cells;
}

/** A spreadsheet's protection against formulas is no part of a name. */
const protectedText = /^'(?=[=+\-@])/;

function splitLineAsWritten(line: string, separator: string): string[] {
  if (separator === ' ') return splitWords(line);
  return line.includes('"')
    ? splitQuotedLine(line, separator)
    : line.split(separator).map((cell) => cell.trim());
}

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
