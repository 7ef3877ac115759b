/*
 * Provides the sizes, colours and layout blocks from which the report is assembled, each builder
 * returning a pdfmake node that the caller places in its content. `buildPanelKitPalette` comes
 * first: it joins the theme's colours with a fixed set, and the builders take their colours from
 * the resulting palette without seeing the theme. Builders keep no state, so their order on the
 * page is up to the caller. Headings assume the default content width; a page with other side
 * margins has to pass its own.
 */
import type { Alignment, Content, ContentTable, Margins, TableCell } from 'pdfmake/interfaces';
import {
  box,
  headedStripes,
  headedTable,
  type LabelledValue,
  linesBetweenRows,
  pairCells,
  rule,
  tableLook,
} from '../../print/blocks';
import { codeRuns, wrapLongWords } from '../../print/measureText';
import { computeContentWidth } from '../../print/paper';
import type { PlanTheme } from '../../print/planThemes';

/** What the GNSS report is put together from: sizes, colours and blocks. */

/** In points, like every size of a kit. */
export const panelKitTypeScale = {
  display: 21,
  h1: 16,
  h2: 12.5,
  h3: 10.5,
  body: 9,
  small: 8.2,
  micro: 7,
  label: 7,
  tableHead: 8,
  tableCell: 8.2,
} as const;
/**
 * These are not pdfmake's names: `buildDataTable` passes `size` on as `fontSize` and
 * `letterSpacing` as `characterSpacing`.
 */
export const tableHeadFont = { size: panelKitTypeScale.tableHead, bold: true, letterSpacing: 0.3 };
export const panelKitSpacing = { xs: 3, sm: 6, md: 10, lg: 16, xl: 24, xxl: 32 } as const;

export const panelPageMargins = { side: 42, top: 46, bottom: 54 };
export const defaultMargin = panelPageMargins.side;
/**
 * Follows the side margin, so a change to that margin also changes the length of the rule under
 * each section heading.
 */
export const defaultWidth = computeContentWidth(defaultMargin);

/** What every palette has, whatever the theme. */
const fixedColors = {
  surface: '#ffffff',
  border: '#e7ecf0',
  borderStrong: '#c9d3db',
  onPrimary: '#ffffff',
  warnBg: '#fbf7ee',
  noteBg: '#eef4f7',
};

/**
 * Drops the two theme entries that aren't plain kit colours and adds the bar colours, which depend
 * on the theme although the backgrounds beside them are fixed.
 */
export type PanelKitPalette = Omit<PlanTheme, 'name' | 'cover'> &
  typeof fixedColors & { warnBar: string; noteBar: string };

/**
 * `name` and `cover` are taken out so that they don't travel along in `colors`. The fixed colours
 * are spread later and therefore win over a theme colour of the same name.
 */
export function buildPanelKitPalette({ name, cover, ...colors }: PlanTheme): PanelKitPalette {
  return { ...colors, ...fixedColors, warnBar: colors.accent, noteBar: colors.accent2 };
}

export function buildPanelNumberBadge(
  palette: PanelKitPalette,
  text: string,
): ContentTable & { width: number } {
  // Serves as both column width and row height, which makes the badge a square. The `width` on the
  // returned node matters inside `columns`: without it pdfmake would give the badge a share of the
  // free space beside the title.
  const side = 20;
  const number: TableCell = {
    text,
    color: palette.onPrimary,
    bold: true,
    fontSize: 9.5,
    alignment: 'center',
    margin: [0, 4, 0, 0],
  };
  return {
    width: side,
    table: { widths: [side], heights: side, body: [[number]] },
    layout: tableLook([0, 0, 0, 0], { fillColor: palette.primary }),
  };
}

interface SectionHeadingOptions {
  subtitle?: string;
  /**
   * Names the node, so that pdfmake can refer to it from elsewhere in the document.
   */
  id?: string;
  /** Whether the page-break rule watches this heading. */
  antiOrphan?: boolean;
  /**
   * Length of the rule under the titles, in points.
   */
  width?: number;
}

export function sectionHeading(
  palette: PanelKitPalette,
  number: string,
  title: string,
  { subtitle, id, antiOrphan = true, width = defaultWidth }: SectionHeadingOptions = {},
): Content {
  const { primary, muted, soft } = palette;
  const titles: Content[] = [
    { text: title, bold: true, fontSize: panelKitTypeScale.h2, color: primary, characterSpacing: 0.2 },
  ];
  if (subtitle)
    titles.push({ text: subtitle, color: muted, fontSize: panelKitTypeScale.small, margin: [0, 1.5, 0, 0] });
  // A missing or empty `id` adds no key at all. `headlineLevel` is what the document's page-break
  // callback can recognise a heading by; with `antiOrphan` off, the heading carries no such mark.
  // `unbreakable` keeps badge, titles and rule on one page.
  return {
    ...(id && { id }),
    ...(antiOrphan && { headlineLevel: 1 }),
    unbreakable: true,
    margin: [0, 18, 0, 8],
    stack: [
      { columnGap: 9, columns: [buildPanelNumberBadge(palette, number), { width: '*', stack: titles }] },
      rule(width, 0.8, soft, [0, 6, 0, 0]),
    ],
  };
}

export function calloutBox(
  barColor: string,
  backgroundColor: string,
  { ink }: PanelKitPalette,
  title: string,
  text: string,
): Content {
  const heading: Content = {
    text: title,
    color: barColor,
    bold: true,
    fontSize: 10,
    characterSpacing: 0.4,
    margin: [0, 0, 0, 3],
  };
  const message: Content = {
    text: codeRuns(text),
    color: ink,
    fontSize: panelKitTypeScale.body,
    lineHeight: 1.3,
  };
  // An empty cell whose fill is the coloured bar. As it shares its row with the text, it grows as
  // tall as the message needs.
  const bar: TableCell = { text: '', fillColor: barColor };
  const words: TableCell = {
    fillColor: backgroundColor,
    margin: [12, 10, 12, 10],
    stack: [heading, message],
  };
  return {
    unbreakable: true,
    margin: [0, 3, 0, 3],
    table: { widths: [5, '*'], body: [[bar, words]] },
    layout: tableLook([0, 0, 0, 0]),
  };
}

export function buildWarningCallout(palette: PanelKitPalette, title: string, text: string): Content {
  return calloutBox(palette.warnBar, palette.warnBg, palette, title, text);
}

export function bulletList(palette: PanelKitPalette, items: string[], { panel = false } = {}): ContentTable {
  // A table of two columns keeps wrapped lines clear of the bullet, and `dontBreakRows` keeps an
  // item from being split between pages.
  const list: ContentTable = {
    table: {
      dontBreakRows: true,
      widths: [10, '*'],
      body: items.map((text): TableCell[] => [
        { text: '•', color: palette.accent, fontSize: panelKitTypeScale.body, alignment: 'center' },
        {
          text,
          color: palette.ink,
          fontSize: panelKitTypeScale.small,
          lineHeight: 1.3,
          margin: [2, 0, 0, 0],
        },
      ]),
    },
    layout: tableLook([0, 3.5, 0, 3.5]),
  };
  return panel ? box(list, [12, 8, 12, 8], { fillColor: palette.softLite }) : list;
}

/** One row of figures across the page, each under its label. */
export function statStrip(palette: PanelKitPalette, items: LabelledValue[]): ContentTable {
  const { border, ink, muted, softLite } = palette;
  const cells = items.map(
    ({ label, value }): TableCell => ({
      margin: [12, 8, 12, 8],
      stack: [
        { text: label.toUpperCase(), color: muted, fontSize: 6.6, bold: true, characterSpacing: 1.1 },
        { text: wrapLongWords(value), color: ink, fontSize: 9, margin: [0, 2.5, 0, 0] },
      ],
    }),
  );
  // All columns share the width equally, however long their values are.
  return {
    margin: [0, 0, 0, 2],
    table: { widths: items.map(() => '*'), body: [cells] },
    layout: tableLook([0, 0, 0, 0], {
      fillColor: softLite,
      vLineWidth: (line) => (line === 0 || line === items.length ? 0 : 0.8),
      vLineColor: () => border,
    }),
  };
}

/** Values stand as they are given. */
export function buildKvGrid(
  palette: PanelKitPalette,
  rows: LabelledValue[][],
  { margin }: { margin?: Margins } = {},
): ContentTable {
  // `noWrap` holds a label on one line, so its 'auto' column becomes as wide as the longest label
  // and the values wrap in what is left.
  const label = {
    fontSize: panelKitTypeScale.label,
    bold: true,
    color: palette.muted,
    characterSpacing: 0.4,
    noWrap: true,
  };
  // The widths come from the first row alone: two pairs give 'auto', '*', 'auto', '*'. No later
  // row may hold more pairs than the first one. Without rows the list of widths is empty.
  return {
    margin,
    table: {
      dontBreakRows: true,
      widths: (rows[0] ?? []).flatMap(() => ['auto', '*']),
      body: rows.map((row) => pairCells(row, { label, value: { fontSize: 9, color: palette.ink } })),
    },
    layout: tableLook([4, 5.6, 8, 5.6], {
      ...linesBetweenRows(0.4, palette.border),
      // Rows count from 0, so the second, fourth and so on are tinted.
      fillColor: (row) => (row % 2 === 1 ? palette.softLite : null),
    }),
  };
}

interface PanelTable {
  head: string[];
  rows: TableCell[][];
  /**
   * One entry per column, in the order of `head`; each row needs as many cells.
   */
  widths: (number | '*' | 'auto')[];
  /** Per column; centred where none is given. */
  headAlign?: Alignment[];
  margin?: Margins;
}

export function buildDataTable(
  palette: PanelKitPalette,
  { head, rows, widths, headAlign = [], margin }: PanelTable,
): ContentTable {
  const stripes = headedStripes(palette.primary, palette.softLite);
  const { size, bold, letterSpacing } = tableHeadFont;
  const headStyle = { bold, color: palette.onPrimary, fontSize: size, characterSpacing: letterSpacing };
  return {
    margin,
    table: headedTable(
      head.map((text, column) => ({ ...headStyle, text, alignment: headAlign[column] ?? 'center' })),
      rows,
      widths,
    ),
    layout: tableLook([7, 5, 7, 5], {
      // The stripes give a colour only to some rows; the others get the surface colour, so a page
      // background doesn't show through.
      fillColor: (row) => stripes(row) ?? palette.surface,
      hLineWidth: (line) => (line <= 1 || line === rows.length + 1 ? 0.8 : 0.4),
      // Only the two lines around the head take the primary colour; the heavy bottom line keeps
      // the border colour.
      hLineColor: (line) => (line <= 1 ? palette.primary : palette.border),
    }),
  };
}
