/*
 * Draws the whole memorial from top to bottom with one pen, straight onto paper pages measured in
 * millimetres. The pen is the shared state: each step draws at `pen.y`, moves it down by what it
 * used, and calls `makeRoom` before anything that must not cross the end of a page. The order of
 * the calls is therefore the order on paper. Text is measured in points, so widths are converted
 * before they go to `fitText`.
 */
import { formatTextOrDash, signingPlaceAndDate } from '../../core/format/formatText';
import { registrationLabels } from '../../core/format/registrationLabels';
import { splitEvery } from '../../core/lists';
import {
  declareVertexSources,
  memorialPlaceholders,
  orPlaceholder,
} from '../../core/memorial/memorialSentences';
import { listBoundarySentences } from '../../core/memorial/memorialText';
import type { CompanyInfo, MemorialModel, PropertyInfo } from '../../core/records';
import { fitText } from '../../print/measureText';
import {
  createPaperPen,
  drawFitted,
  mmToPoints,
  numberPages,
  type PaperPage,
  type PaperPen,
  paperColors,
  paperFrame,
  wrapToWidth,
} from '../../print/paper';
import {
  drawTableHead,
  drawTableRow,
  type PaperColumn,
  type PaperTableStyle,
  widenFirstColumn,
} from '../../print/paperTable';
import { pickCompanyMark } from '../../print/reportFacts';
import {
  listMemorialFacts,
  listMemorialFigures,
  listMemorialVertexColumns,
  listMemorialVertices,
  type MemorialFact,
  memorialSideColumns,
  pickColumns,
} from './memorialContent';

const { left, right, width, middle } = paperFrame;
const { blue, navy, grey, light } = paperColors;

/** The memorial descritivo in its plain form, which needs neither the layout engine nor its pictures. */
export function layoutPlainMemorial(
  model: MemorialModel,
  info: PropertyInfo,
  coordinateSystem: string,
  memorialText: string,
  company?: CompanyInfo | null,
): PaperPage[] {
  const pen = createPaperPen(paperFrame.top, paperFrame.bottom);
  drawCompany(pen, company);
  drawTitle(pen);
  drawIdentification(pen, info, coordinateSystem);
  drawTotals(pen, listMemorialFigures(model, info, coordinateSystem, 'plain'));
  drawHeading(pen, 'Descrição do Perímetro');
  drawParagraphs(pen, listBoundarySentences(memorialText));
  pen.y += 4;
  drawHeading(pen, 'Quadro de Coordenadas dos Vértices');
  drawTable(
    pen,
    pickColumns(listMemorialVertexColumns(model, coordinateSystem), 'plain'),
    listMemorialVertices(model),
  );
  drawHeading(pen, 'Quadro de Alinhamentos');
  drawTable(pen, pickColumns(memorialSideColumns, 'plain'), model.segments);
  pen.y += 4;
  drawParagraphs(pen, [declareVertexSources(model)]);
  drawSignature(pen, info);
  // Comes last because the number of pages is known only once everything is drawn.
  return numberPages(pen.pages, left, right);
}

const logoBox = { width: 50, height: 22 };
const besideLogo = left + logoBox.width + 4;
/** From the top of the company's place. */
const companyPlace = { nameMiddle: 13, rule: 26 };

/** The logo, the name, or the name beside the logo. */
export function drawCompany(pen: PaperPen, company: CompanyInfo | null | undefined): void {
  const { logo, name } = pickCompanyMark(company);
  // Returns before the pen moves, so without a logo and a name the title starts at the top of the
  // page.
  if (!logo && !name) return;
  if (logo) {
    // A logo alone is centred: half its width of 50 is taken off the middle.
    const x = name ? left : middle - logoBox.width / 2;
    pen.draw({ kind: 'image', x, y: pen.y, ...logoBox, dataUrl: logo });
  }
  if (name) {
    // Beside a logo the name starts 4 after it and has what is left up to the right edge; alone it
    // is centred over the full width.
    const place = logo ? { x: besideLogo, width: right - besideLogo } : { x: middle, width };
    drawCompanyName(pen, name, place, logo ? undefined : 'middle');
  }
  // The same depth is used for logo, name or both. The logo is 22 high, which leaves 4 between it
  // and the rule.
  pen.y += companyPlace.rule;
  drawRule(pen, blue);
  pen.y += 8;
}

function drawCompanyName(
  pen: PaperPen,
  name: string,
  { x, width }: { x: number; width: number },
  anchor: 'middle' | undefined,
): void {
  const { lines, size } = fitText(name, mmToPoints(width), { size: 14, bold: true }, 2);
  const lineHeight = 6;
  // Centres the lines around 13 below the top: a single line stands at 13, two lines at 10 and 16.
  const firstY = pen.y + companyPlace.nameMiddle - ((lines.length - 1) / 2) * lineHeight;
  lines.forEach((text, i) => {
    pen.draw({ kind: 'text', text, x, y: firstY + i * lineHeight, size, bold: true, color: navy, anchor });
  });
}

export function drawTitle(pen: PaperPen): void {
  const style = { size: 16, bold: true, color: blue, anchor: 'middle' } as const;
  pen.draw({ kind: 'text', text: 'MEMORIAL DESCRITIVO', x: middle, y: pen.y, ...style });
  pen.y += 6;
  drawRule(pen, blue);
  pen.y += 7;
}

const fieldWidth = 79;
/**
 * The second field starts 89 to the right of the first, its width of 79 and a gap of 10. The count
 * of entries here also sets how many facts go into a row.
 */
const fieldLefts = [left, left + fieldWidth + 10];
const valueLineHeight = 3.5;
const leastRowHeight = 12;
/** Enough for two dozen heirs; a longer text gets smaller. */
const mostValueLines = 16;

/** Two fields a row. */
export function drawIdentification(pen: PaperPen, info: PropertyInfo, coordinateSystem: string): void {
  drawHeading(pen, 'Identificação do Imóvel');
  for (const row of splitEvery(listMemorialFacts(info, coordinateSystem, 'plain'), fieldLefts.length)) {
    pen.makeRoom(leastRowHeight);
    // Both fields are drawn from the same `pen.y`, which moves only afterwards, by the taller of
    // the two.
    const lineCounts = row.map((field, i) => drawField(pen, field, fieldLefts[i]!));
    // One line needs 6.5 + 3.5 = 10 and is raised to 12; two lines take 13.5, and the limit of 16
    // lines takes 62.5.
    pen.y += Math.max(leastRowHeight, 6.5 + valueLineHeight * Math.max(...lineCounts));
  }
}

/** A label over its value; answers how many lines the value takes. */
function drawField(pen: PaperPen, [label, value]: MemorialFact, x: number): number {
  // The size comes back from `fitText` and may be below 9, so the lines must be drawn with the
  // returned one.
  const { lines, size } = fitText(value, mmToPoints(fieldWidth), { size: 9 }, mostValueLines);
  pen.draw({ kind: 'text', text: label.toUpperCase(), x, y: pen.y, size: 9, bold: true, color: grey });
  const firstY = pen.y + 4.3;
  lines.forEach((text, line) => {
    pen.draw({ kind: 'text', text, x, y: firstY + line * valueLineHeight, size, color: navy });
  });
  return lines.length;
}

/**
 * Holds two lines of figures, at 7 and 13 below the top edge. The room asked for adds a gap of 4
 * under the box.
 */
const totalsHeight = 18;
const totalsRoom = totalsHeight + 4;
/** Two figures each: the computed ones, and beside them the area that the owner declared. */
const totalsColumns = [
  { x: left + 4, width: 84, bold: true },
  { x: left + 90, width: 78, bold: false },
];

/** In a box. */
export function drawTotals(pen: PaperPen, figures: readonly MemorialFact[]): void {
  pen.y += 2;
  pen.makeRoom(totalsRoom);
  pen.draw({ kind: 'rect', x: left, y: pen.y, width, height: totalsHeight, fill: '#eff6ff', stroke: blue });
  // The figures fill the columns downwards: the first two go left and the next two right. There
  // are places for two columns, so the list may hold four figures at most.
  splitEvery(figures, 2).forEach((column, i) => {
    // This `width` is the column's and hides the frame's width, which the box above is drawn with.
    const { x, width, bold } = totalsColumns[i]!;
    column.forEach(([label, value], line) => {
      const y = pen.y + 7 + 6 * line;
      drawFitted(pen, width, { text: `${label}: ${value}`, x, y, bold, size: 10, color: navy });
    });
  });
  pen.y += totalsRoom;
}

/**
 * Draws at the pen without moving it; the caller adds the gaps before and after.
 */
export function drawRule(pen: PaperPen, color: string): void {
  pen.draw({ kind: 'line', x1: left, x2: right, y: pen.y, color });
}

/** For a table's head and first row, which no page parts. */
const tableStartRoom = 16;
/** Around a heading and the rule under it. */
const headingGaps = { above: 4, beforeRule: 2, below: 5 };

export function drawHeading(pen: PaperPen, title: string): void {
  // Asks for 4 + 2 + 5 of its own and 16 for what follows, 27 in all. The room is made before the
  // gap is added, so a new page is begun before any part of the heading is drawn.
  const { above, beforeRule, below } = headingGaps;
  // No heading stands alone at a page's end, whatever follows it.
  pen.makeRoom(above + beforeRule + below + tableStartRoom);
  // At the top of a page the gap above would only push the heading down, so it is left out there.
  if (pen.y > paperFrame.top) pen.y += above;
  pen.draw({ kind: 'text', text: title, x: left, y: pen.y, size: 11, bold: true, color: blue });
  pen.y += beforeRule;
  drawRule(pen, blue);
  pen.y += below;
}

const lineHeight = 5;
/** A paragraph begins on the next page where there would be hardly more than one line of it on this one. */
const paragraphStartRoom = 8;

export function drawParagraphs(pen: PaperPen, paragraphs: readonly string[]): void {
  for (const paragraph of paragraphs) {
    pen.makeRoom(paragraphStartRoom);
    for (const text of wrapToWidth(paragraph, width, { size: 9 })) {
      // Room is made for each line separately, so a long paragraph runs on over the next page and
      // isn't moved as a whole.
      pen.makeRoom(lineHeight);
      pen.draw({ kind: 'text', text, x: left, y: pen.y, color: navy, size: 9 });
      pen.y += lineHeight;
    }
    // The gap after a paragraph; callers that want more distance add to `pen.y` themselves.
    pen.y += 2;
  }
}

/**
 * Head and row heights add up to 13, which must stay within `tableStartRoom` for the head to keep
 * its first row.
 */
const tableStyle: PaperTableStyle = {
  x: left,
  headHeight: 7,
  headFill: blue,
  headSize: 8,
  rowHeight: 6,
  size: 7.5,
  stripe: light,
  outline: '#c8d2e6',
  color: navy,
  indent: 2,
  slack: 3,
};

/** Its head stands above the first row alone, also where it goes on over further pages. */
export function drawTable<Row>(pen: PaperPen, columns: PaperColumn<Row>[], rows: readonly Row[]): void {
  // The widths are settled over all rows before the first is drawn, so that head and rows share
  // the same columns on every page.
  const table = widenFirstColumn({ ...tableStyle, columns }, rows, width);
  pen.makeRoom(tableStartRoom);
  drawTableHead(pen, table);
  rows.forEach((row, i) => {
    // A table is left only between rows: each row asks for its full height before it is drawn.
    pen.makeRoom(tableStyle.rowHeight);
    drawTableRow(pen, table, row, i);
  });
  pen.y += 4;
}

/** The signature stands at the foot of its page. */
const signing = { height: 45, lineLength: 80 };

function drawSignature(pen: PaperPen, info: PropertyInfo): void {
  pen.makeRoom(signing.height);
  // After `makeRoom` at least this height is free, so setting the pen to the foot can only move it
  // down, or leave it, and never back over drawn content.
  pen.y = paperFrame.bottom - signing.height;
  drawRule(pen, grey);
  pen.y += 12;
  pen.draw({ kind: 'text', text: signingPlaceAndDate(info), x: left, y: pen.y, size: 9, color: grey });
  pen.y += 16;
  const halfLine = signing.lineLength / 2;
  pen.draw({ kind: 'line', x1: middle - halfLine, x2: middle + halfLine, y: pen.y, color: navy });
  const centred = (text: string, font: { size: number; color: string; bold?: boolean }) => {
    // The pen moves before drawing, so the first text stands 5 below the signing line and each
    // further one 5 below the last.
    pen.y += 5;
    drawFitted(pen, width, { ...font, text, x: middle, y: pen.y, anchor: 'middle' });
  };
  centred(orPlaceholder(info.tecnico, memorialPlaceholders.technician), {
    size: 10,
    color: navy,
    bold: true,
  });
  // Missing registration numbers print as a dash here, while a missing name above gets a
  // placeholder.
  centred(`${registrationLabels.crea}: ${formatTextOrDash(info.crea)}`, { size: 9, color: grey });
  centred(`${registrationLabels.art}: ${formatTextOrDash(info.art)}`, { size: 9, color: grey });
}
