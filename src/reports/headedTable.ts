import type { Table, TableCell } from 'pdfmake/interfaces';

/** A table whose head stands again on every page that it reaches, never alone, and whose rows are never split. */
export function headedTable(head: TableCell[], rows: TableCell[][], widths: Table['widths']): Table {
  return { headerRows: 1, keepWithHeaderRows: 1, dontBreakRows: true, widths, body: [head, ...rows] };
}

/** Fills the head with its colour and every other row below it with the second one. */
export const headedStripes = (headColor: string, stripeColor: string) => (row: number) => {
  if (row === 0) return headColor;
  return row % 2 === 0 ? stripeColor : null;
};
