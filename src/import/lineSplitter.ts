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
 * "512345.678, 7456123.456": the comma is no decimal one. A blank in its place keeps columns under each other, and a tab is
 * a wide gap.
 */
const blankCommas = (line: string) => line.replace(/,(?=\s)/g, ' ').replaceAll('\t', '  ');

export function splitDelimitedLine(line: string, separator: string): string[] {
  const cells = splitLineAsWritten(line, separator);
  return line.includes("'") ? cells.map((cell) => cell.replace(protectedText, '')) : cells;
}

/** A spreadsheet's protection against formulas is no part of a name. */
const protectedText = /^'(?=[=+\-@])/;

function splitLineAsWritten(line: string, separator: string): string[] {
  if (separator === ' ') return splitWords(line);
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
