import { cutLongLine, holdsCoordinates, isCommentLine } from './csvLines';

/** What stands between the columns of a list. */

/** Tried in this order; an earlier one keeps a tie. */
const separators = [';', '\t', '|', ',', ' '];

export function detectSeparator(text: string): string {
  const lines = sampleLines(text);
  let best = { separator: ',', score: Number.NEGATIVE_INFINITY, mean: 0 };
  for (const separator of separators) {
    const counts = lines.map((line) => countSeparators(line, separator));
    const mean = counts.reduce((sum, count) => sum + count, 0) / counts.length;
    if (!(mean >= 1)) continue;
    // Blanks in lines that already have three columns belong to names and remarks.
    if (separator === ' ' && best.mean >= 2) continue;
    const variance = counts.reduce((sum, count) => sum + (count - mean) ** 2, 0) / counts.length;
    const score = mean - variance - (separator === ' ' ? 0.5 : 0);
    if (score > best.score) best = { separator, score, mean };
  }
  return best.separator;
}

function countSeparators(line: string, separator: string): number {
  if (separator === ' ') return line.trim().match(/\s+/g)?.length ?? 0;
  return separator === ',' ? countCommas(line) : line.split(separator).length - 1;
}

/** "512345,678" or "-23°00'11,438\"S" */
const decimalNumber = /^[+\-−–]?[\d.:°º˚'’′]+,\d+["”″]?[NSEWLO]?$/i;

/** "P1 512345.678, 7456123.456": a blank stands before the first coordinate. */
const startsWithBlank = /^[^,]*\S\s+-?\d+\.\d+,\s/;

/** Counts the commas that part columns: "P1 512345,678 7456123,456" has only decimal ones. */
function countCommas(line: string): number {
  if (startsWithBlank.test(line)) return 0;
  const cells = line.split(/[;\s]+/).filter((cell) => !decimalNumber.test(cell));
  return cells.join(';').split(',').length - 1;
}

/** Ten lines, beginning with the one above the first point: some reports have ten titles before it. */
function sampleLines(text: string): string[] {
  const lines: string[] = [];
  let hasPoint = false;
  for (const [whole] of text.matchAll(/[^\r\n]+/g)) {
    const line = cutLongLine(whole);
    if (isCommentLine(line)) continue;
    if (!hasPoint && holdsCoordinates(line)) {
      hasPoint = true;
      lines.splice(0, lines.length - 1);
    }
    lines.push(line);
    if (hasPoint && lines.length >= 10) break;
  }
  return lines.slice(0, 10);
}
