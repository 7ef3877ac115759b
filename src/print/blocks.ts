import type { Content, ContentTable, CustomTableLayout, Margins, TableCell } from 'pdfmake/interfaces';
import { type Insets, tableLook } from './tableLook';

/** Content in a box as wide as its place. */
export function box(content: TableCell, insets: Insets, look: CustomTableLayout = {}): ContentTable {
  return { table: { widths: ['*'], body: [[content]] }, layout: tableLook(insets, look) };
}

/** A horizontal line. */
export function rule(width: number, thickness: number, color: string, margin?: Margins): Content {
  return {
    canvas: [{ type: 'line', x1: 0, y1: 0, x2: width, y2: 0, lineWidth: thickness, lineColor: color }],
    margin,
  };
}

/** A negative height moves what follows up. */
export const emptyHeight = (height: number): Content => ({ stack: [], margin: [0, height, 0, 0] });
