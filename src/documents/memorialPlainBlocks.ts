/*
 * Draws headings, paragraphs and tables down a page with one shared pen. The pen's `y` is the
 * state that links the functions: a block asks for room, draws at `y` and leaves `y` below itself,
 * so blocks print in the order of the calls.
 */
import { type PaperPen, paperColors, paperFrame, wrapToWidth } from '../print/paper';
import {
  drawTableHead,
  drawTableRow,
  type PaperColumn,
  type PaperTableStyle,
  widenFirstColumn,
} from '../print/paperTable';

/** What the plain memorial is made of: headings, paragraphs and tables, one below the other. */

const { left, right, width } = paperFrame;
const { blue, navy, light } = paperColors;

export function drawRule(pen: PaperPen, color: string): void {
  pen.draw({ kind: 'line', x1: left, x2: right, y: pen.y, color });
}

/** Room for a heading and what must stay with it: a table's head and first row. */
const headingRoom = 27;

export function drawHeading(pen: PaperPen, title: string): void {
  // A heading moves the pen by at most 4 + 2 + 5 = 11, which leaves 16 of the 27, just what
  // `drawTable` asks for next.
  pen.makeRoom(headingRoom);
  if (pen.y > paperFrame.top) pen.y += 4;
  pen.draw({ kind: 'text', text: title, x: left, y: pen.y, size: 11, bold: true, color: blue });
  pen.y += 2;
  drawRule(pen, blue);
  pen.y += 5;
}

export function drawParagraphs(pen: PaperPen, paragraphs: readonly string[]): void {
  for (const paragraph of paragraphs) {
    pen.makeRoom(8);
    for (const text of wrapToWidth(paragraph, width, { size: 9 })) {
      pen.makeRoom(5);
      pen.draw({ kind: 'text', text, x: left, y: pen.y, color: navy, size: 9 });
      pen.y += 5;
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

export function drawTable<Row>(pen: PaperPen, columns: PaperColumn<Row>[], rows: readonly Row[]): void {
  const table = widenFirstColumn({ ...tableStyle, columns }, rows, width);
  // Head (7) and first row (6) fit in this with 3 to spare; each row then asks for its own room.
  pen.makeRoom(16);
  drawTableHead(pen, table);
  rows.forEach((row, i) => {
    pen.makeRoom(tableStyle.rowHeight);
    drawTableRow(pen, table, row, i);
  });
  pen.y += 4;
}
