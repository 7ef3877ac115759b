import { type PaperPen, paperColors, paperFrame, wrapToWidth } from '../../print/paper';
import {
  drawTableHead,
  drawTableRow,
  type PaperColumn,
  type PaperTableStyle,
  widenFirstColumn,
} from '../../print/paperTable';

/** What the plain memorial is made of: headings, paragraphs and tables, one below the other. */

const { left, right, width } = paperFrame;
const { blue, navy, light } = paperColors;

export function drawRule(pen: PaperPen, color: string): void {
  pen.draw({ kind: 'line', x1: left, x2: right, y: pen.y, color });
}

/** For a table's head and first row, which no page parts. */
const tableStartRoom = 16;
/** Around a heading and the rule under it. */
const headingGaps = { above: 4, beforeRule: 2, below: 5 };

export function drawHeading(pen: PaperPen, title: string): void {
  const { above, beforeRule, below } = headingGaps;
  // No heading stands alone at a page's end, whatever follows it.
  pen.makeRoom(above + beforeRule + below + tableStartRoom);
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
      pen.makeRoom(lineHeight);
      pen.draw({ kind: 'text', text, x: left, y: pen.y, color: navy, size: 9 });
      pen.y += lineHeight;
    }
    pen.y += 2;
  }
}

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
  const table = widenFirstColumn({ ...tableStyle, columns }, rows, width);
  pen.makeRoom(tableStartRoom);
  drawTableHead(pen, table);
  rows.forEach((row, i) => {
    pen.makeRoom(tableStyle.rowHeight);
    drawTableRow(pen, table, row, i);
  });
  pen.y += 4;
}
