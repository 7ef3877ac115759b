/*
 * Draws the memorial's lines onto paper pages with a pen whose `y` moves down as things are drawn.
 * Facts have a drawing function of their own; other kinds are looked up in a table by kind. The
 * closing section is first drawn on an endless trial page to learn its height, and then drawn for
 * real once that much room is secured. Page numbers come last, when all pages exist.
 */
import type { DocumentContext } from '../../../core/memorial/documentContext';
import type { SigefData } from '../../../core/records';
import { measureText } from '../../../print/measureText';
import {
  computeJustifiedSpacing,
  createPaperPen,
  drawFitted,
  numberPages,
  type PaperPage,
  type PaperPen,
  type PaperText,
  paperColors,
  paperFrame,
  pointsToMm,
  wrapToWidth,
} from '../../../print/paper';
import { nameCompany, unnamedCompany } from '../../../print/reportFacts';
import { type LineKind, listMemorialSigefLines, type MemorialSigefLine } from './memorialSigef';

const { left, right, width, middle } = paperFrame;
const { blue, navy } = paperColors;

/**
 * Horizontal position where values begin, on the same scale as `left` and `right`; the width for a
 * value is therefore `right - factColumn`.
 */
const factColumn = 66;
const linePitch = 5;
/** Room for a title and what must stay with it: a table's head and first row. */
const openingHeight = 26;
const signatureLength = 70;

/** The SIGEF memorial set line by line; raises `MemorialSigefPendingError` while facts are missing. */
export function layoutPlainSigefMemorial(
  context: DocumentContext,
  provided?: Partial<SigefData>,
): PaperPage[] {
  const lines = listMemorialSigefLines(context, provided);
  // Relies on the list holding a `closingTitle`; without one the index would be -1 and the slices
  // would split off just the last line. The rule and the gap ahead of that title belong to the
  // first part, so they may stay on the page before.
  const closingStart = lines.findIndex(({ kind }) => kind === 'closingTitle');
  const closing = lines.slice(closingStart);
  const pen = createPaperPen(paperFrame.top, paperFrame.bottom);
  drawCompanyName(pen, nameCompany(context.empresa, unnamedCompany));
  drawLines(pen, lines.slice(0, closingStart));
  // No page parts the signature from its title and from what is said of the survey's origin.
  pen.makeRoom(measureHeight(closing));
  drawLines(pen, closing);
  return numberPages(pen.pages, left, right);
}

function drawLines(pen: PaperPen, lines: readonly MemorialSigefLine[]): void {
  for (const line of lines) {
    // Tested before the kind, so that empty sentences become a small gap and not a paragraph. No
    // room is asked for, since nothing is drawn.
    if (!line.text.trim()) pen.y += 2.6;
    else if (line.kind === 'fact') drawFact(pen, line);
    else drawers[line.kind](pen, line.text);
  }
}

/**
 * The pen starts at 0 and its page has no bottom, so no page break resets `y` and its final value
 * is the total height. Using the real drawing functions keeps the measure equal to what is
 * printed; the trial drawing is dropped.
 */
function measureHeight(lines: readonly MemorialSigefLine[]): number {
  const pen = createPaperPen(0, Number.POSITIVE_INFINITY);
  drawLines(pen, lines);
  return pen.y;
}

/**
 * The `Record` type makes the compiler ask for an entry whenever a `LineKind` is added. `rule` and
 * `signature` ignore the text, whose characters serve the plain-text memorial, and draw real
 * lines.
 */
const drawers: Record<LineKind, (pen: PaperPen, text: string) => void> = {
  title: drawSectionTitle,
  closingTitle: drawSectionTitle,
  standard: (pen, text) => drawLine(pen, { text, size: 8, italic: true, color: '#6e7887' }),
  rule(pen) {
    pen.makeRoom(linePitch);
    pen.draw({ kind: 'line', x1: left, x2: right, y: pen.y, color: '#cdd4de' });
    pen.y += 3;
  },
  sentence: drawParagraph,
  tableRow: (pen, text) => drawLine(pen, { text, size: 8.2, mono: true, color: navy }, 4.4),
  // Neither this nor `signer` asks for room: the layout has already reserved the height of the
  // whole closing.
  signature(pen) {
    pen.y += 7;
    pen.draw({
      kind: 'line',
      x1: middle - signatureLength / 2,
      x2: middle + signatureLength / 2,
      y: pen.y,
      color: navy,
      width: 0.3,
    });
    pen.y += 5;
  },
  signer(pen, text) {
    drawFitted(pen, width, { text, x: middle, y: pen.y, size: 9, color: navy, anchor: 'middle' });
    pen.y += 4.6;
  },
};

type Line = Omit<PaperText, 'kind' | 'x' | 'y'> & { x?: number };

function drawLine(pen: PaperPen, line: Line, pitch = linePitch): void {
  pen.makeRoom(linePitch);
  // `line` is spread last so that an `x` of its own, as for a fact's value, replaces `left`.
  pen.draw({ kind: 'text', x: left, y: pen.y, ...line });
  pen.y += pitch;
}

function drawCompanyName(pen: PaperPen, name: string): void {
  const style = { size: 10, bold: true, color: navy, anchor: 'middle' } as const;
  drawFitted(pen, width, { ...style, text: name, x: middle, y: pen.y });
  pen.y += 4;
  pen.draw({ kind: 'line', x1: left, x2: right, y: pen.y, color: navy });
  pen.y += 6;
}

/** A title on the same page as what follows it. */
function drawSectionTitle(pen: PaperPen, title: string): void {
  pen.y += 2;
  pen.makeRoom(openingHeight);
  pen.draw({ kind: 'text', text: title, x: left, y: pen.y, size: 11, bold: true, color: blue });
  pen.y += 1.5;
  // The text is measured in points and converted before the sum. A title 60 mm wide gets a rule of
  // 66 mm, and none is longer than the text area.
  const ruleLength = Math.min(width, pointsToMm(measureText(title, { size: 11, bold: true })) + 6);
  pen.draw({ kind: 'line', x1: left, x2: left + ruleLength, y: pen.y, color: blue, width: 0.5 });
  pen.y += 5;
}

/** A label in its column and its value beside it. */
function drawFact(pen: PaperPen, { label, value }: { label: string; value: string }): void {
  // Room is secured before the label is drawn, so a page break cannot fall between the label and
  // the first line of its value. The label leaves `y` alone, which puts both at the same height;
  // further lines of the value go below, in its column.
  pen.makeRoom(linePitch);
  pen.draw({ kind: 'text', text: label, x: left, y: pen.y, size: 9, bold: true, color: navy });
  for (const text of wrapToWidth(value, right - factColumn, { size: 9 })) {
    drawLine(pen, { text, size: 9, color: navy, x: factColumn });
  }
}

function drawParagraph(pen: PaperPen, line: string): void {
  const font = { size: 9 };
  const lines = wrapToWidth(line, width, font);
  lines.forEach((text, i) => {
    // The last line of a paragraph keeps its natural spacing, and so does the line of a one-line
    // paragraph.
    const wordSpacing = i < lines.length - 1 ? computeJustifiedSpacing(text, width, font) : undefined;
    drawLine(pen, { text, color: navy, wordSpacing, ...font });
  });
}
