import type { Table, TableCell } from 'pdfmake/interfaces';

/** A table whose head stands again on every page that it reaches, never alone, and whose rows are never split. */
export function headedTable(head: TableCell[], rows: TableCell[][], widths: Table['widths']): Table {
  return { headerRows: 1, keepWithHeaderRows: 1, dontBreakRows: true, widths, body: [head, ...rows] };
}
