/** A column of a table set in letters of one width. */
export interface TextColumn {
  title: string;
  /** In letters; a longer text widens it. */
  width: number;
  /** Texts stand on the left of their column, numbers on the right. */
  isNumber?: true;
}

/** The head and the rows, each a line of text. */
export function layTextTable(columns: readonly TextColumn[], rows: readonly (readonly string[])[]): string[] {
  const lines = [columns.map(({ title }) => title), ...rows];
  const widths = columns.map(({ width }, column) =>
    lines.reduce((widest, cells) => Math.max(widest, cells[column]!.length), width),
  );
  const pad = (text: string, column: number) =>
    columns[column]!.isNumber ? text.padStart(widths[column]!) : text.padEnd(widths[column]!);
  return lines.map((cells) => cells.map(pad).join(' '));
}
