/*
 * Sets the SIGEF memorial's finished text on paper pages. The text is split into lines, and the
 * look of each is chosen from its own characters and from state left by earlier lines: the last
 * section title met and whether the signature rule has passed. One pen carries the position in
 * millimetres down the page; the drawing helpers leave its `y` ready for the next line, and
 * `makeRoom` has to run before a draw that may not fit. Numbering comes last, once all pages
 * exist.
 */
import type { DocumentContext } from '../core/documentContext';
import { trimOrEmpty } from '../core/format';
import type { SigefData } from '../core/records';
import {
  computeJustifiedSpacing,
  createPaperPen,
  mmToPoints,
  numberPages,
  type PaperPage,
  type PaperPen,
  pointsToMm,
  wrapToWidth,
} from '../print/paper';
import { fitText, measureText } from '../print/sheetText';
import { paperColors, paperFrame } from './memorialPlain';
import { memorialSigefSections, memorialSigefStandard, renderMemorialSigefText } from './memorialSigef';

const { left, right, width, middle } = paperFrame;
const { blue, navy } = paperColors;

type Section = (typeof memorialSigefSections)[number];

/**
 * Where fact values start, in millimetres. The label is drawn from the left edge without wrapping,
 * so it has to end before this column.
 */
const factColumn = 66;
const linePitch = 5;
/** The closing section stands on one page, from its title to the last line under the signature. */
const closingHeight = 50;
/** Any other title and what follows it: of the table, its head and first row. */
const openingHeight = 26;

/** The SIGEF memorial's text set line by line; raises `MemorialSigefPendingError` while facts are missing. */
export function layoutPlainSigefMemorial(
  context: DocumentContext,
  provided?: Partial<SigefData>,
): PaperPage[] {
  const text = renderMemorialSigefText(context, provided);
  const pen = createPaperPen(paperFrame.top, paperFrame.bottom);
  drawCompanyName(pen, trimOrEmpty(context.empresa.nomeEmpresa) || 'Velunor');
  let section: Section | undefined;
  let underSignature = false;
  // The order of the tests matters: rules are caught before the table test, so the rule under the
  // table's head is drawn as a line and not set as a row.
  for (const line of text.split('\n')) {
    const trimmed = line.trim();
    const heading = memorialSigefSections.find((title) => title === trimmed);
    if (!trimmed) {
      pen.y += 2.6;
    } else if (heading) {
      section = heading;
      underSignature = false;
      drawSectionTitle(pen, heading);
    } else if (trimmed === memorialSigefStandard) {
      drawLine(pen, { text: trimmed, size: 8, italic: true, color: '#6e7887' });
    } else if (/^_{5,}$/.test(trimmed)) {
      pen.y += 7;
      pen.draw({ kind: 'line', x1: 70, x2: 140, y: pen.y, color: navy, width: 0.3 });
      pen.y += 5;
      underSignature = true;
    } else if (/^[-─]{5,}$/.test(trimmed)) {
      pen.makeRoom(linePitch);
      pen.draw({ kind: 'line', x1: left, x2: right, y: pen.y, color: '#cdd4de' });
      pen.y += 3;
    } else if (section === 'QUADRO DE COORDENADAS DOS VÉRTICES') {
      // The untrimmed line goes in here, because its padding is what aligns the columns in the
      // monospaced face.
      drawLine(pen, { text: line, size: 8.2, mono: true, color: navy }, 4.4);
    } else if (underSignature) {
      // `fitText` takes points, hence the conversion; `wrapToWidth` further down takes
      // millimetres.
      const { size } = fitText(trimmed, mmToPoints(width), { size: 9 });
      drawLine(pen, { text: trimmed, size, color: navy, x: middle, anchor: 'middle' }, 4.6);
    } else if (!drawFact(pen, line, section)) {
      // Reached when `drawFact` returned false, having drawn nothing; on true the fact is already
      // on the page.
      drawParagraph(pen, line);
    }
  }
  return numberPages(pen.pages, left, right);
}

interface LineStyle {
  text: string;
  size: number;
  color: string;
  x?: number;
  bold?: boolean;
  italic?: boolean;
  mono?: boolean;
  anchor?: 'middle';
  wordSpacing?: number;
}

function drawLine(pen: PaperPen, style: LineStyle, pitch = linePitch): void {
  pen.makeRoom(linePitch);
  // `style` is spread last, so an `x` of its own replaces the left edge.
  pen.draw({ kind: 'text', x: left, y: pen.y, ...style });
  pen.y += pitch;
}

function drawCompanyName(pen: PaperPen, name: string): void {
  const { size } = fitText(name, mmToPoints(width), { size: 10, bold: true });
  pen.draw({
    kind: 'text',
    text: name,
    x: middle,
    y: pen.y,
    size,
    bold: true,
    color: navy,
    anchor: 'middle',
  });
  pen.y += 4;
  pen.draw({ kind: 'line', x1: left, x2: right, y: pen.y, color: navy });
  pen.y += 6;
}

function drawSectionTitle(pen: PaperPen, title: Section): void {
  pen.y += 2;
  pen.makeRoom(title === 'RESPONSÁVEL TÉCNICO' ? closingHeight : openingHeight);
  pen.draw({ kind: 'text', text: title, x: left, y: pen.y, size: 11, bold: true, color: blue });
  pen.y += 1.5;
  const ruleLength = Math.min(width, pointsToMm(measureText(title, { size: 11, bold: true })) + 6);
  pen.draw({ kind: 'line', x1: left, x2: left + ruleLength, y: pen.y, color: blue, width: 0.5 });
  pen.y += 5;
}

/**
 * A colon followed by two or more spaces marks a fact. `Matrícula:         123` splits, while
 * `Sistema de Coordenadas: UTM` has one space and stays a paragraph.
 */
const factPattern = /^(.{1,26}?:)\s{2,}(.+)$/;

/** A label in its column and its value beside it. */
function drawFact(pen: PaperPen, line: string, section: Section | undefined): boolean {
  if (section !== 'IDENTIFICAÇÃO DO IMÓVEL' && section !== 'DADOS TOPOGRÁFICOS') return false;
  const [, label, value] = factPattern.exec(line) ?? [];
  if (!label || !value) return false;
  // Room is made before the label, because the first value line is drawn at the same height and
  // both have to share a page.
  pen.makeRoom(linePitch);
  pen.draw({ kind: 'text', text: label, x: left, y: pen.y, size: 9, bold: true, color: navy });
  for (const text of wrapToWidth(value.trim(), right - factColumn, { size: 9 })) {
    drawLine(pen, { text, size: 9, color: navy, x: factColumn });
  }
  return true;
}

function drawParagraph(pen: PaperPen, line: string): void {
  const font = { size: 9 };
  const lines = wrapToWidth(line, width, font);
  lines.forEach((text, i) => {
    // The last line keeps its natural spacing, so a one-line paragraph is not stretched.
    const wordSpacing = i < lines.length - 1 ? computeJustifiedSpacing(text, width, font) : undefined;
    drawLine(pen, { text, color: navy, wordSpacing, ...font });
  });
}
