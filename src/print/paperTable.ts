import { fitText, measureText } from './measureText';
import { mmToPoints, type PaperPen, type PaperText, paperColors, pointsToMm } from './paper';

export interface PaperColumn<Row> {
  title: string;
  width: number;
  print: (row: Row) => string;
}

/** In millimetres; the sizes of letters in points. */
export interface PaperTableStyle {
  x: number;
  headHeight: number;
  headFill: string;
  headSize: number;
  rowHeight: number;
  size: number;
  stripe: string;
  outline: string;
  color: string;
  /** Left of each text. */
  indent: number;
  /** Kept free in a column beside its text. */
  slack: number;
}

interface PaperTable<Row> extends PaperTableStyle {
  columns: readonly PaperColumn<Row>[];
}

export function drawTableHead<Row>(pen: PaperPen, table: PaperTable<Row>): void {
  const { x, columns, headHeight, headFill } = table;
  const width = sumWidths(columns);
  pen.draw({ kind: 'rect', x, y: pen.y, width, height: headHeight, fill: headFill });
  const style = { y: pen.y + headHeight - 2, size: table.headSize, bold: true, color: paperColors.white };
  let left = x + table.indent;
  for (const column of columns) {
    pen.draw({ kind: 'text', text: column.title, x: left, ...style });
    left += column.width;
  }
  pen.y += headHeight;
}

/** Every second row has a ground. */
export function drawTableRow<Row>(pen: PaperPen, table: PaperTable<Row>, row: Row, rowIndex: number): void {
  const { x, columns, rowHeight, outline } = table;
  const fill = rowIndex % 2 === 1 ? table.stripe : undefined;
  const width = sumWidths(columns);
  pen.draw({ kind: 'rect', x, y: pen.y, width, height: rowHeight, fill, stroke: outline });
  let left = x + table.indent;
  for (const column of columns) {
    pen.draw(...setCell(column.print(row), left, pen.y, column.width - table.slack, table));
    left += column.width;
  }
  pen.y += rowHeight;
}

/** A cell's whole text: where it is too long it gets smaller, or goes on in a second line. */
function setCell(
  text: string,
  x: number,
  top: number,
  width: number,
  { rowHeight, size, color }: PaperTableStyle,
): PaperText[] {
  const fitted = fitText(text, mmToPoints(width), { size }, 2);
  const lineHeight = pointsToMm(fitted.size);
  const firstBaseline = fitted.lines.length === 1 ? rowHeight - 1.5 : rowHeight / 2 - 0.2 * lineHeight;
  return fitted.lines.map((line, i) => ({
    kind: 'text',
    text: line,
    x,
    y: top + firstBaseline + i * lineHeight,
    size: fitted.size,
    color,
  }));
}

/** Widens the first column for long vertex codes, into what the table leaves free of the page's width. */
export function widenFirstColumn<Row>(
  table: PaperTable<Row>,
  rows: readonly Row[],
  pageWidth: number,
): PaperTable<Row> {
  const { columns, size, slack } = table;
  const [first, ...others] = columns;
  if (!first) return table;
  const widest = first.width + pageWidth - sumWidths(columns);
  const longest = rows.reduce((most, row) => Math.max(most, measureText(first.print(row), { size })), 0);
  const wanted = pointsToMm(longest) + slack + 0.2;
  const width = Math.min(widest, Math.max(first.width, wanted));
  return { ...table, columns: [{ ...first, width }, ...others] };
}

const sumWidths = (columns: readonly { width: number }[]) =>
  columns.reduce((sum, { width }) => sum + width, 0);
