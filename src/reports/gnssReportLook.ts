/*
 * Supplies the building blocks of the report's pages: type scale and palette, section headings,
 * callouts, lists, tables, the signing block, and the furniture that repeats from page to page.
 * `buildPanelKitPalette` comes first in use, since the drawing functions take its result and read
 * their colours from it. The block builders return pdfmake content for the document's flow, while
 * the footer, header and background builders return functions that give the content per page.
 * Blocks that draw a rule need the width of the content area, which falls back to `defaultWidth`.
 */
import type { Alignment, Content, ContentTable, Margins, TableCell } from 'pdfmake/interfaces';
import {
  box,
  type LabelledValue,
  pairCells,
  rule,
  ruled,
  ruledBetween,
  tableLook,
  wrapLongWords,
} from '../print/blocks';
import {
  buildBackground,
  buildPageFooter,
  buildRunningHeader,
  computeContentWidth,
  createOrphanControl,
  getPageHeight,
  type PageOrientation,
  pageSizes,
} from '../print/pageUtils';
import type { PlanTheme } from '../print/planThemes';
import { buildSignatureColumns, describeTechnician, listCredentials } from '../print/signatureColumns';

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
export const panelKitSpacing = { xs: 3, sm: 6, md: 10, lg: 16, xl: 24, xxl: 32 } as const;

const type = panelKitTypeScale;
export const defaultMargin = 42;
const defaultWidth = computeContentWidth();

/**
 * Derived from the builder's return value, so a colour added there is part of the type at once.
 */
export type PanelKitPalette = ReturnType<typeof buildPanelKitPalette>;

/**
 * Takes named colours only, so other fields of the theme don't reach the palette. The warning bar
 * reuses `accent` and the note bar `accent2`; surfaces, borders and callout backgrounds are the
 * same for every theme.
 */
export function buildPanelKitPalette({ primary, accent, accent2, ink, muted, soft, softLite }: PlanTheme) {
  return {
    primary,
    accent,
    accent2,
    ink,
    muted,
    soft,
    softLite,
    surface: '#ffffff',
    border: '#e7ecf0',
    borderStrong: '#c9d3db',
    onPrimary: '#ffffff',
    warnBar: accent,
    warnBg: '#fbf7ee',
    noteBar: accent2,
    noteBg: '#eef4f7',
  };
}

/**
 * A one-cell table used as a filled square. The outer `width` sizes it as a column in
 * `sectionHeading`, the inner one sizes the cell, so both have to stay equal. The top margin of 4
 * moves the 9.5 point text towards the middle of the 20 point height.
 */
export function buildPanelNumberBadge(p: PanelKitPalette, text: string): ContentTable & { width: number } {
  return {
    width: 20,
    table: {
      widths: [20],
      heights: 20,
      body: [
        [
          {
            text,
            color: p.onPrimary,
            bold: true,
            fontSize: 9.5,
            alignment: 'center',
            margin: [0, 4, 0, 0],
          },
        ],
      ],
    },
    layout: tableLook([0, 0, 0, 0], { fillColor: p.primary }),
  };
}

interface SectionHeadingOptions {
  subtitle?: string;
  id?: string;
  /** Whether the page-break rule watches this heading. */
  antiOrphan?: boolean;
  width?: number;
}

export function sectionHeading(
  p: PanelKitPalette,
  number: string,
  title: string,
  { subtitle, id, antiOrphan = true, width = defaultWidth }: SectionHeadingOptions = {},
): Content {
  // An absent or empty `id` adds no key. `headlineLevel` is set only with `antiOrphan`, and
  // pdfmake hands it to the page-break function as the mark of a heading.
  return {
    ...(id && { id }),
    ...(antiOrphan && { headlineLevel: 1 }),
    unbreakable: true,
    margin: [0, 18, 0, 8],
    stack: [
      {
        columnGap: 9,
        columns: [
          buildPanelNumberBadge(p, number),
          {
            width: '*',
            stack: [
              { text: title, bold: true, fontSize: type.h2, color: p.primary, characterSpacing: 0.2 },
              ...(subtitle
                ? [
                    {
                      text: subtitle,
                      color: p.muted,
                      fontSize: type.small,
                      margin: [0, 1.5, 0, 0] as Margins,
                    },
                  ]
                : []),
            ],
          },
        ],
      },
      rule(width, 0.8, p.soft, [0, 6, 0, 0]),
    ],
  };
}

export function calloutBox(
  barColor: string,
  backgroundColor: string,
  p: PanelKitPalette,
  title: string,
  text: string,
): Content {
  // The bar is an empty cell with a fill in the same row as the text, so it grows to the height of
  // the text by itself. `barColor` also colours the title.
  return {
    unbreakable: true,
    margin: [0, 3, 0, 3],
    table: {
      widths: [5, '*'],
      body: [
        [
          { text: '', fillColor: barColor },
          {
            fillColor: backgroundColor,
            margin: [12, 10, 12, 10],
            stack: [
              {
                text: title,
                color: barColor,
                bold: true,
                fontSize: 10,
                characterSpacing: 0.4,
                margin: [0, 0, 0, 3],
              },
              { text, color: p.ink, fontSize: type.body, lineHeight: 1.3 },
            ],
          },
        ],
      ],
    },
    layout: tableLook([0, 0, 0, 0]),
  };
}

export function buildWarningCallout(p: PanelKitPalette, title: string, text: string): Content {
  return calloutBox(p.warnBar, p.warnBg, p, title, text);
}

export function bulletList(p: PanelKitPalette, items: string[], { panel = false } = {}): ContentTable {
  // The bullets have a column of 10 points, so wrapped lines align under the text and not under
  // the bullet. `dontBreakRows` keeps an item whole on one page.
  const list: ContentTable = {
    table: {
      dontBreakRows: true,
      widths: [10, '*'],
      body: items.map((text): TableCell[] => [
        { text: '•', color: p.accent, fontSize: type.body, alignment: 'center' },
        { text, color: p.ink, fontSize: type.small, lineHeight: 1.3, margin: [2, 0, 0, 0] },
      ]),
    },
    layout: tableLook([0, 3.5, 0, 3.5]),
  };
  return panel ? box(list, [12, 8, 12, 8], { fillColor: p.softLite }) : list;
}

export function statStrip(p: PanelKitPalette, items: LabelledValue[]): ContentTable {
  return {
    margin: [0, 0, 0, 2],
    table: {
      widths: items.map(() => '*'),
      body: [
        items.map(
          ({ label, value }): TableCell => ({
            margin: [12, 8, 12, 8],
            stack: [
              { text: label.toUpperCase(), color: p.muted, fontSize: 6.6, bold: true, characterSpacing: 1.1 },
              { text: wrapLongWords(value), color: p.ink, fontSize: 9, margin: [0, 2.5, 0, 0] },
            ],
          }),
        ),
      ],
    },
    layout: tableLook([0, 0, 0, 0], {
      fillColor: p.softLite,
      vLineWidth: (line) => (line === 0 || line === items.length ? 0 : 0.8),
      vLineColor: () => p.border,
    }),
  };
}

/** Values stand as they are given. */
export function buildKvGrid(
  p: PanelKitPalette,
  rows: LabelledValue[][],
  { margin }: { margin?: Margins } = {},
): ContentTable {
  // `noWrap` goes with the `auto` label columns, which become as wide as their longest label and
  // leave the rest to the values.
  const label = { fontSize: type.label, bold: true, color: p.muted, characterSpacing: 0.4, noWrap: true };
  // The first row sets the columns: two pairs give `auto, *, auto, *`, so the other rows need as
  // many cells. No rows give empty widths and an empty body.
  return {
    margin,
    table: {
      dontBreakRows: true,
      widths: (rows[0] ?? []).flatMap(() => ['auto', '*']),
      body: rows.map((row) => pairCells(row, label, { fontSize: 9, color: p.ink })),
    },
    layout: tableLook([4, 5.6, 8, 5.6], {
      ...ruledBetween(0.4, p.border),
      // Row 0 stays unfilled and rows 1, 3, 5 are tinted.
      fillColor: (row) => (row % 2 === 1 ? p.softLite : null),
    }),
  };
}

interface PanelTable {
  head: string[];
  rows: TableCell[][];
  widths: (number | '*' | 'auto')[];
  /** Per column; centred where none is given. */
  headAlign?: Alignment[];
  margin?: Margins;
}

export function buildDataTable(
  p: PanelKitPalette,
  { head, rows, widths, headAlign = [], margin }: PanelTable,
): ContentTable {
  // The heading row repeats on each page the table reaches, and `keepWithHeaderRows` keeps it from
  // standing alone at the foot of a page. Cells of `rows` go in as they are, so their size, colour
  // and alignment are the caller's.
  return {
    margin,
    table: {
      headerRows: 1,
      keepWithHeaderRows: 1,
      dontBreakRows: true,
      widths,
      body: [
        head.map(
          (text, column): TableCell => ({
            text,
            bold: true,
            color: p.onPrimary,
            fontSize: type.tableHead,
            characterSpacing: 0.3,
            alignment: headAlign[column] ?? 'center',
          }),
        ),
        ...rows,
      ],
    },
    layout: tableLook([7, 5, 7, 5], {
      // Row 0 is the heading, so data begins at row 1 on `surface` and row 2 is the first tinted
      // one.
      fillColor: (row) => (row === 0 ? p.primary : row % 2 === 0 ? p.softLite : p.surface),
      hLineWidth: (line) => (line <= 1 || line === rows.length + 1 ? 0.8 : 0.4),
      hLineColor: (line) => (line <= 1 ? p.primary : p.border),
    }),
  };
}

interface StatementSignatureFacts {
  title: string;
  metaRight?: string;
  statement: string;
  rtName: string;
  rtTitle?: string;
  crea: string;
  art: string;
  company: string;
  assinaturaDataUrl?: string;
  carimboDataUrl?: string;
  signedAt?: string;
}

/**
 * The images arrive as `assinaturaDataUrl` and `carimboDataUrl` and are mapped here to the
 * `signature` and `stamp` that `buildSignatureColumns` takes.
 */
export function statementSignatureBlock(
  p: PanelKitPalette,
  facts: StatementSignatureFacts,
  { width = defaultWidth } = {},
): Content {
  // The rule below is 38 points shorter than the block: 18 of padding on either side and 2 more,
  // so a width of 500 gives 462. A change of the side padding has to be repeated there.
  const { ink, muted } = p;
  return {
    unbreakable: true,
    margin: [0, 18, 0, 0],
    ...box(
      {
        stack: [
          {
            columns: [
              {
                width: '*',
                text: facts.title,
                color: p.primary,
                bold: true,
                fontSize: type.h3,
                characterSpacing: 0.4,
              },
              ...(facts.metaRight
                ? [
                    {
                      width: 'auto',
                      text: facts.metaRight,
                      color: muted,
                      fontSize: type.small,
                      alignment: 'right' as Alignment,
                      noWrap: true,
                      margin: [0, 2, 0, 0] as Margins,
                    },
                  ]
                : []),
            ],
          },
          rule(width - 38, 0.8, p.soft, [0, 7, 0, 0]),
          { text: facts.statement, color: ink, fontSize: type.body, lineHeight: 1.3, margin: [0, 9, 0, 16] },
          buildSignatureColumns(
            {
              ...describeTechnician(facts.rtName, facts.rtTitle),
              credentials: listCredentials(facts.crea, facts.art, ' ').join('     ·     '),
              company: facts.company,
              signature: facts.assinaturaDataUrl,
              stamp: facts.carimboDataUrl,
              signedAt: facts.signedAt,
            },
            {
              ink,
              muted,
              signatureFit: [210, 46],
              signingRoom: 38,
              line: { length: 232 },
              nameSize: 10.5,
              nameAbove: 6,
              missingNameSize: 9,
              textSize: type.small,
              titleAbove: 1,
              credentialsAbove: 3,
              companyAbove: 3,
              gap: 20,
              stamp: {
                width: 150,
                fit: [132, 92],
                frame: { width: 132, height: 86, radius: 6, color: p.borderStrong },
              },
            },
          ),
        ],
      },
      [18, 16, 18, 18],
      { ...ruled(1.2, p.accent), fillColor: p.surface },
    ),
  };
}

interface PanelFooterFacts {
  company: string;
  docLabel: string;
  dateLabel: string;
  note?: string;
}

/**
 * `margin` and `width` default separately, so a caller with other side margins passes both.
 */
export function pageFooter(
  p: PanelKitPalette,
  { company, docLabel, dateLabel, note }: PanelFooterFacts,
  { margin = defaultMargin, width = defaultWidth } = {},
): (page: number, pageCount: number) => Content {
  return (page, pageCount) =>
    buildPageFooter(
      {
        marginX: margin,
        width,
        rule: { thickness: 0.8, color: p.accent },
        gap: 4,
        color: p.muted,
        left: company,
        middle: `${docLabel} · ${dateLabel}`,
        middleFont: { size: 7.5 },
        below: note
          ? {
              text: note,
              fontSize: 6.8,
              italics: true,
              color: p.muted,
              alignment: 'center',
              margin: [0, 2, 0, 0],
            }
          : undefined,
      },
      page,
      pageCount,
    );
}

/** None on the first page, which has its cover band. */
export function pageHeader(
  p: PanelKitPalette,
  { company, docLabel }: { company: string; docLabel: string },
  { margin = defaultMargin, width = defaultWidth } = {},
): (page: number) => Content | undefined {
  return (page) =>
    page === 1
      ? undefined
      : {
          stack: [
            buildRunningHeader(
              margin,
              16,
              width,
              { text: company, size: type.small, color: p.primary },
              { text: docLabel, size: 7.5, color: p.muted, letterSpacing: 0.6 },
            ),
            rule(width, 0.6, p.soft, [margin, 5, margin, 0]),
          ],
        };
}

export function buildPageBackground(
  p: PanelKitPalette,
  orientation: PageOrientation = 'portrait',
  letterhead?: string,
): () => Content {
  // The bar's height follows `orientation`, which must match the document's, or the bar ends short
  // of the page's foot or runs past it.
  return () =>
    buildBackground(
      letterhead,
      [{ w: 5, h: getPageHeight(orientation), color: p.primary }],
      pageSizes[orientation],
    );
}

/** The top margin that the kit's pages have. */
const topMargin = 46;

/** Moves a heading to the next page when no more than `reserve` points would be left below its start. */
export function createPageOrphanControl({
  orientation = 'portrait' as PageOrientation,
  bottomMargin = 54,
  reserve = 110,
} = {}) {
  // A landscape page 595 points high leaves 595 - 46 - 54 = 495 points, and (495 - 110) / 495 is
  // about 0.78. Where the margins use up the whole page, the fixed 0.86 avoids dividing by zero or
  // by a negative height.
  const usable = getPageHeight(orientation) - topMargin - bottomMargin;
  return createOrphanControl({ orphanRatio: usable > 0 ? (usable - reserve) / usable : 0.86 });
}
