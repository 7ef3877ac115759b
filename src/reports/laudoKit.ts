/*
 * Assembles a report kit: one call with a theme yields the colours, measures, styles and block
 * builders a report is written with. `createReportKit` resolves the colours once and hands them to
 * the blocks that need them, so a caller passes only texts and data. The private builders below do
 * the layout and return pdfmake nodes. `headerBand`, `background` and `footer` return functions
 * instead, to be run when the pages are laid out.
 */
import type { Content, Style, StyleDictionary, TableCell } from 'pdfmake/interfaces';
import { formatTextOrDash } from '../core/formatText';
import {
  barred,
  box,
  type LabelledValue,
  pairCells,
  pairRows,
  rule,
  ruled,
  ruledAcross,
  tableLook,
} from '../print/blocks';
import { buildBackground, buildPageFooter, buildRunningHeader } from '../print/pageFurniture';
import { createOrphanControl } from '../print/pageUtils';
import type { PlanTheme } from '../print/planThemes';
import { headedStripes, headedTable } from './headedTable';
import { buildCoverHeader, type CoverHeaderFacts } from './laudoCover';
import {
  reportKitContentWidth as contentWidth,
  createDefaultStyle,
  createReportStyles,
  pickReportColors,
  type ReportColors,
  reportKitGrid,
  reportKitSpacing,
  reportKitTypeScale,
} from './laudoLook';
import { buildSignatureBlock, type ReportSignatureFacts } from './laudoSignature';

const { marginX, marginTop, marginBottom } = reportKitGrid;

/** The look and the blocks of a technical report in the colours of a theme. */
export interface ReportKit {
  colors: ReportColors;
  grid: typeof reportKitGrid & { contentWidth: number };
  pageMargins: [left: number, top: number, right: number, bottom: number];
  type: typeof reportKitTypeScale;
  space: typeof reportKitSpacing;
  styles: StyleDictionary;
  defaultStyle: Style;
  sectionHeader: (number: string, title: string, id?: string) => Content;
  labelValue: (label: string, value: string) => TableCell[];
  infoTable: (items: LabelledValue[], options?: InfoTableOptions) => Content;
  dataTable: (head: string[], rows: TableCell[][], widths: (number | '*' | 'auto')[]) => Content;
  badgePanel: (fillColor: string, title: string, subtitle?: string) => Content;
  bandTitle: (text: string) => Content;
  warningBox: (text: string) => Content;
  noteBox: (text: string) => Content;
  premiumCoverHeader: (facts: CoverHeaderFacts) => Content;
  /**
   * Takes the texts first and gives back a function without parameters, so the band cannot vary
   * with the page number.
   */
  headerBand: (left: string, right: string) => () => Content;
  background: () => () => Content;
  footer: (left: string, right: string) => (page: number, pageCount: number) => Content;
  signatureBlock: (facts: ReportSignatureFacts) => Content;
  pageBreakBefore: (forceNewPageIds?: string[]) => ReturnType<typeof createOrphanControl>;
}

interface InfoTableOptions {
  perRow?: number;
  labelWidth?: number;
}

export function createReportKit(theme: PlanTheme): ReportKit {
  const colors = pickReportColors(theme);
  return {
    colors,
    grid: { ...reportKitGrid, contentWidth },
    pageMargins: [marginX, marginTop, marginX, marginBottom],
    type: reportKitTypeScale,
    space: reportKitSpacing,
    styles: createReportStyles(colors),
    defaultStyle: createDefaultStyle(colors),
    sectionHeader: (number, title, id) => buildSectionHeader({ number, title, id }, colors),
    // Uses the same formatting of values as `infoTable`, so a single pair prints like one from a
    // table.
    labelValue: (label, value) => pairCells([{ label, value: formatTextOrDash(value) }]),
    infoTable: (items, options) => buildInfoTable(items, colors, options),
    dataTable: (head, rows, widths) => buildDataTable({ head, rows, widths }, colors),
    badgePanel: (fillColor, title, subtitle) => buildBadgePanel({ fillColor, title, subtitle }, colors),
    bandTitle: (text) => buildBandTitle(text, colors),
    warningBox: (text) => buildCallout(text, colors.warn, colors),
    noteBox: (text) => buildCallout(text, colors.accent, colors),
    premiumCoverHeader: (facts) => buildCoverHeader(facts, colors),
    headerBand: (left, right) => () => buildHeaderBand(left, right, colors),
    background: () => () => buildPageBands(colors),
    // Both texts become one string on the left, because the middle of the footer is taken by a
    // fixed sentence.
    footer: (left, right) => createFooter(`${left}  ·  ${right}`, colors),
    signatureBlock: (facts) => buildSignatureBlock(facts, colors),
    pageBreakBefore: (forceNewPageIds) => createOrphanControl({ forceNewPageIds }),
  };
}

/**
 * Width of the number's box and the gap after it. Both are also subtracted from the content width
 * to get the length of the rule under the title, so the layout and the rule stay in step when
 * either changes.
 */
const numberWidth = 22;
const numberGap = 9;

function buildSectionHeader(
  { number, title, id }: { number: string; title: string; id?: string },
  { primary, accent, onDark }: ReportColors,
): Content {
  // A missing or empty `id` spreads to nothing and leaves the node without that key. `unbreakable`
  // holds number, title and rule together, and pdfmake passes `headlineLevel` on to a page-break
  // callback, which can tell a header from other nodes by it.
  return {
    ...(id && { id }),
    unbreakable: true,
    headlineLevel: 1,
    margin: [0, 8, 0, 5],
    columnGap: numberGap,
    columns: [
      {
        width: numberWidth,
        ...box({ text: number, color: onDark, bold: true, fontSize: 11, alignment: 'center' }, [0, 3, 0, 3], {
          fillColor: primary,
        }),
      },
      {
        width: '*',
        margin: [0, 1.5, 0, 0],
        stack: [
          { text: title, style: 'h2' },
          rule(contentWidth - numberWidth - numberGap, 1, accent, [0, 5, 0, 0]),
        ],
      },
    ],
  };
}

/**
 * Sets label and value pairs side by side, `perRow` to a table row. The widths repeat once per
 * pair: the defaults give [108, '*', 108, '*'], so the value columns share what the labels leave.
 * `pairRows` gets the same `perRow`, since pdfmake needs as many cells in a row as there are
 * widths.
 */
function buildInfoTable(
  items: LabelledValue[],
  { hairline, softLite }: ReportColors,
  { perRow = 2, labelWidth = 108 }: InfoTableOptions = {},
): Content {
  // Makes new objects, so the caller's items keep their raw values.
  const printed = items.map(({ label, value }) => ({ label, value: formatTextOrDash(value) }));
  return {
    table: {
      dontBreakRows: true,
      widths: Array.from({ length: perRow }, () => [labelWidth, '*']).flat(),
      body: pairRows(printed, perRow),
    },
    layout: tableLook([9, 3.6, 9, 3.6], {
      ...ruledAcross(0.5, hairline),
      // Rows 0, 2 and 4 are tinted and the odd ones get no fill. There is no head here, so the
      // stripes start at the first row.
      fillColor: (row) => (row % 2 === 0 ? softLite : null),
    }),
  };
}

interface DataTable {
  head: string[];
  rows: TableCell[][];
  widths: (number | '*' | 'auto')[];
}

/**
 * The head, `widths` and each row need one entry per column; nothing here checks or pads them.
 */
function buildDataTable(
  { head, rows, widths }: DataTable,
  { primary, hairline, softLite }: ReportColors,
): Content {
  // The `th` style prints in white, so the head depends on the primary colour given to
  // `headedStripes`.
  return {
    table: headedTable(
      head.map((text) => ({ text, style: 'th' })),
      rows,
      widths,
    ),
    layout: tableLook([7, 4, 7, 4], {
      ...ruled(0.5, hairline),
      fillColor: headedStripes(primary, softLite),
    }),
  };
}

/**
 * The caller chooses the fill, while the title is white and the subtitle very pale, so a light
 * fill would make both hard to read.
 */
function buildBadgePanel(
  { fillColor, title, subtitle }: { fillColor: string; title: string; subtitle?: string },
  { onDark }: ReportColors,
): Content {
  const stack: Content[] = [{ text: title, color: onDark, bold: true, fontSize: 12 }];
  // An empty subtitle counts as none, and the panel then holds the title alone.
  if (subtitle) stack.push({ text: subtitle, color: '#eaf6f9', fontSize: 8, margin: [0, 2, 0, 0] });
  return {
    unbreakable: true,
    margin: [0, 12, 0, 0],
    ...box({ stack }, [12, 9, 12, 9], { fillColor }),
  };
}

function buildBandTitle(text: string, { primary, onDark }: ReportColors): Content {
  return box({ text, color: onDark, bold: true, fontSize: 8.4, characterSpacing: 1 }, [9, 4, 9, 4], {
    fillColor: primary,
  });
}

/**
 * Warnings and notes share this and differ only in the bar's colour. `barred` is spread after
 * `ruledAcross`, so its setting wins wherever both define the same layout key; the order matters.
 */
function buildCallout(text: string, barColor: string, { ink, hairline, softLite }: ReportColors): Content {
  return {
    margin: [0, 2, 0, 0],
    ...box({ text, color: ink, fontSize: 8.8, lineHeight: 1.3 }, [11, 8, 11, 8], {
      ...ruledAcross(0.5, hairline),
      ...barred(3, barColor),
      fillColor: softLite,
    }),
  };
}

/** Its texts stand on the upper of the page's bands. */
function buildHeaderBand(left: string, right: string, { onDark, onDarkSub }: ReportColors): Content {
  return buildRunningHeader(
    marginX,
    12,
    contentWidth,
    { text: left, size: 9.5, color: onDark },
    { text: right, size: 8, color: onDarkSub, letterSpacing: 1.6 },
  );
}

/**
 * The accent strip starts where the upper band ends, at 36, and reaches 39. Body text begins at
 * the top margin of 52, which leaves 13 points clear, so a taller band needs a larger margin too.
 */
function buildPageBands({ primary, accent }: ReportColors): Content {
  const upperHeight = 36;
  return buildBackground(undefined, [
    { h: upperHeight, color: primary },
    { y: upperHeight, h: 3, color: accent },
  ]);
}

/**
 * The look is put together once per footer; the returned function adds only the page number and
 * the page count.
 */
function createFooter(
  left: string,
  { hairline, muted }: ReportColors,
): (page: number, pageCount: number) => Content {
  const look = {
    marginX,
    top: 6,
    width: contentWidth,
    rule: { thickness: 0.5, color: hairline },
    gap: 4,
    color: muted,
    size: reportKitTypeScale.footer,
    left,
    middle: 'Apoio ao responsável técnico, sujeito à conferência.',
  };
  return (page, pageCount) => buildPageFooter(look, page, pageCount);
}
