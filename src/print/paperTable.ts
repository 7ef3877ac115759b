import { fitText, measureText } from './measureText';
import { mmToPoints, type PaperPen, type PaperText, pointsToMm } from './paper';

export interface PaperColumn<Row> {
  title: string;
  width: number;
  print: (row: Row) => string;
}

/** In millimetres and points. */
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

export function drawTableHead<Row>(
  pen: PaperPen,
  columns: readonly PaperColumn<Row>[],
  style: PaperTableStyle,
): void {
  const { x, headHeight, headFill, headSize, indent } = style;
  pen.draw({
    kind: 'rect',
    x,
    y: pen.y,
    width: sumWidths(columns),
    height: headHeight,
    fill: headFill,
  });
  let left = x + indent;
  for (const { title, width } of columns) {
    pen.draw({
      kind: 'text',
      text: title,
      x: left,
      y: pen.y + headHeight - 2,
      size: headSize,
      bold: true,
      color: '#ffffff',
    });
    left += width;
  }
  pen.y += headHeight;
}

export function drawTableRow<Row>(
  pen: PaperPen,
  row: Row,
  rowIndex: number,
  columns: readonly PaperColumn<Row>[],
  style: PaperTableStyle,
): void {
  const { x, rowHeight, stripe, outline, indent } = style;
  pen.draw({
    kind: 'rect',
    x,
    y: pen.y,
    width: sumWidths(columns),
    height: rowHeight,
    fill: rowIndex % 2 === 1 ? stripe : undefined,
    stroke: outline,
  });
  let left = x + indent;
  for (const { width, print } of columns) {
    pen.draw(...setCell(print(row), left, pen.y, width - style.slack, style));
    left += width;
  }
  pen.y += rowHeight;
}

/** Widens the first column for long vertex codes, into what the table leaves free of the page's width. */
export function widenFirstColumn<Row>(
  columns: readonly PaperColumn<Row>[],
  rows: readonly Row[],
  pageWidth: number,
  { size, slack }: PaperTableStyle,
): readonly PaperColumn<Row>[] {
  const [first, ...others] = columns;
  if (!first) return columns;
  const widest = first.width + pageWidth - sumWidths(columns);
  const longest = rows.reduce((most, row) => Math.max(most, measureText(first.print(row), { size })), 0);
  const wanted = pointsToMm(longest) + slack + 0.2;
  return [{ ...first, width: Math.min(widest, Math.max(first.width, wanted)) }, ...others];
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

const sumWidths = (columns: readonly { width: number }[]) =>
  columns.reduce((sum, { width }) => sum + width, 0);
