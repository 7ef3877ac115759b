/** The lines of a list. */

/**
 * Characters. No point needs more: a longer line holds a whole geometry or is damaged, and the rest of it would keep
 * the patterns busy for minutes.
 */
const longestLine = 5000;
export const cutLongLine = (line: string) => (line.length > longestLine ? line.slice(0, longestLine) : line);

/** How many lines at either end of a list may be a title or name its system. */
export const remarkReach = 20;

/** The lines that may hold points, titles or headings. */
export function listLines(text: string): string[] {
  const lines = text.replaceAll('\r\n', '\n').replaceAll('\r', '\n').split('\n');
  return joinQuotedLines(lines.filter((line) => !isCommentLine(line))).map(cutLongLine);
}

/** The comments at the beginning of a file, which may name its system. */
export const listRemarks = (text: string) =>
  text
    .split(/[\r\n]+/, remarkReach)
    .filter(isCommentLine)
    .map(cutLongLine);

/**
 * Comments, empty lines, and the rows of dashes or units with which reports frame their tables. A "#" alone in its cell stands
 * over the numbers of the points, and post-processing programs begin the headings with "%", as all their remarks.
 */
export function isCommentLine(line: string): boolean {
  return /^\s*(?:#(?!\s*[;,|\t])|\/\/|[!*$]|%(?:[^:]*:|\s*$))|^(?:[-=_+|\s]|\(m\))*$/.test(line);
}

/** Joins lines that a line break inside a quoted cell keeps apart: "Altitude" over "(m)" in a spreadsheet's header. */
function joinQuotedLines(lines: readonly string[]): string[] {
  const joined: string[] = [];
  for (let i = 0; i < lines.length; i++) {
    const whole = endsInQuotes(lines[i]!) ? joinCell(lines.slice(i, i + longestCellLines)) : undefined;
    joined.push(whole?.text ?? lines[i]!);
    if (whole) i += whole.lineCount - 1;
  }
  return joined;
}

const longestCellLines = 10;

/** The first of the lines with those over which its last cell goes on; none where that cell never closes. */
function joinCell(lines: readonly string[]): { text: string; lineCount: number } | undefined {
  let text = lines[0]!;
  for (const [i, line] of lines.slice(1).entries()) {
    // A point of its own: the cell above it was never closed.
    if (holdsCoordinates(line.split('"', 1)[0]!)) return undefined;
    text += ` ${line}`;
    if (!endsInQuotes(text)) return { text, lineCount: i + 2 };
  }
  return undefined;
}

/** Whether a quoted cell goes on below. */
function endsInQuotes(line: string): boolean {
  if (!line.includes('"')) return false;
  let isQuoted = false;
  let mayOpen = true;
  for (let i = 0; i < line.length; i++) {
    const character = line.charAt(i);
    // Two in a row stand for one inside the cell.
    if (isQuoted && line.startsWith('""', i)) i++;
    else if (character === '"' && (isQuoted || mayOpen)) isQuoted = !isQuoted && !isDitto(line, i);
    else mayOpen = /[;,|\t]/.test(character) || (mayOpen && character === ' ');
  }
  return isQuoted;
}

/**
 * Whether the quote with which a cell begins is all that it holds: typed lists repeat the text above so. The cell of
 * `",5"` goes on.
 */
export const isDitto = (line: string, quoteAt: number) =>
  /^\s*(?:$|[;|\t]|,(?!\d+"))/.test(line.slice(quoteAt + 1));

/** Whether two numbers are those of a point: "-23,1;-44,8" or "512345 7456123". */
export const holdsCoordinates = (line: string) =>
  /\d[.,]\d.*[^\d.,][+-]?\d+[.,]\d|\d{4}.*\D\d{4}/.test(cutLongLine(line));

// --- What stands between the columns ---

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
