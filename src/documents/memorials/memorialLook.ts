/*
 * Holds the page measures, text styles and table builder that the themed memorial's pdfmake
 * content is made with. Columns first go through `fitColumns`, which turns a width given as limits
 * into a number, and then into `buildDataTable`, which accepts settled widths only. The theme
 * supplies the main colours, and cells name their style by key, so the keys of `buildStyles` and
 * those used in the tables must agree.
 */
import type { Content, StyleDictionary, TableCell } from 'pdfmake/interfaces';
import { emptyHeight, fitColumn, gridLines } from '../../print/blocks';
import { wrapLongWords } from '../../print/measureText';
import { a4PortraitSize, computeContentWidth } from '../../print/paper';
import type { PlanTheme } from '../../print/planThemes';

/** In points. */
export const memorialPdfPage = {
  width: a4PortraitSize.W,
  height: a4PortraitSize.H,
  margin: 40,
  contentWidth: computeContentWidth(40),
  marginTop: 64,
  marginBottom: 56,
} as const;

/**
 * Shared by the cell styles and by the measuring in `fitColumns`; with two different sizes the
 * fitted columns would come out too narrow or too wide.
 */
const tableTextSize = 8;

export function buildStyles(theme: PlanTheme): StyleDictionary {
  return {
    h2: { fontSize: 11.5, bold: true, color: theme.primary },
    cont: { fontSize: 9, bold: true, italics: true, color: theme.muted },
    th: { fontSize: 8, bold: true, color: '#ffffff' },
    td: { fontSize: tableTextSize, color: theme.ink },
    tdC: { fontSize: tableTextSize, bold: true, color: theme.primary, alignment: 'center' },
    tdNum: { fontSize: tableTextSize, color: theme.ink, alignment: 'right', noWrap: true },
    kvL: { fontSize: 8, bold: true, color: theme.muted },
    kvV: { fontSize: 9.5, color: theme.ink },
    para: { fontSize: 9.2, alignment: 'left', lineHeight: 1.34 },
    decl: { fontSize: 9, alignment: 'left', lineHeight: 1.3, color: theme.ink },
  };
}

/** Points on paper, or a share of what is left. */
type PaperWidth = number | 'auto' | '*';

export interface MemorialColumn<Row, Width = PaperWidth | { from: number; upTo: number }> {
  title: string;
  /** Between two limits a column is as wide as its texts. */
  width: Width;
  /**
   * Also decides about wrapping: only 'td' cells have their long words broken by `buildDataTable`.
   */
  style: 'td' | 'tdC' | 'tdNum';
  print: (row: Row) => string;
}

/** The columns with the width that all rows need: a table in several blocks has the same in each. */
export function fitColumns<Row>(
  columns: readonly MemorialColumn<Row>[],
  rows: readonly Row[],
): MemorialColumn<Row, PaperWidth>[] {
  return columns.map((column) => {
    const { width, print } = column;
    if (typeof width !== 'object') return { ...column, width };
    // Measured in bold, as 'tdC' cells are printed. Titles aren't measured, so `from` has to leave
    // enough room for the title.
    const needed = fitColumn(rows.map(print), { size: tableTextSize, bold: true }, width.upTo);
    // With limits of 26 and 110, texts that need 18 points get 26 and texts that need 60 get 60.
    return { ...column, width: Math.max(width.from, needed) };
  });
}

export function buildDataTable<Row>(
  columns: readonly MemorialColumn<Row, PaperWidth>[],
  rows: readonly Row[],
  theme: PlanTheme,
): Content {
  // The title row is repeated on each page the table reaches, stays with at least one row below
  // it, and no row is split between pages.
  return {
    table: {
      headerRows: 1,
      keepWithHeaderRows: 1,
      dontBreakRows: true,
      widths: columns.map(({ width }) => width),
      body: [
        columns.map(({ title }): TableCell => ({ text: title, style: 'th', alignment: 'center' })),
        ...rows.map((row) =>
          columns.map(({ style, print }): TableCell => {
            const text = print(row);
            return { text: style === 'td' ? wrapLongWords(text) : text, style };
          }),
        ),
      ],
    },
    layout: {
      // Row 0 is the head; after it rows 2, 4 and so on are tinted and the odd ones stay without a
      // fill.
      fillColor: (row) => (row === 0 ? theme.primary : row % 2 === 0 ? theme.soft : null),
      ...gridLines(0.3, '#cdd7df'),
      paddingTop: () => 3.4,
      paddingBottom: () => 3.4,
    },
  };
}

/** The heading moves to the next page unless `followingHeight` more points are free below it. */
export function keepWithNext(heading: Content, followingHeight: number): Content[] {
  // The heading and an empty space of the wanted height form one unbreakable block, so both must
  // fit on the page. The negative space then takes the height back, and what follows starts right
  // under the heading.
  return [
    { unbreakable: true, stack: [heading, emptyHeight(followingHeight)] },
    emptyHeight(-followingHeight),
  ];
}
