/*
 * Holds the measures, colours and text styles of a technical report and builds its blocks as
 * pdfmake content. Sizes are constants, while the palette is picked from a plan theme and passed
 * to the builders as an argument, so no theme is remembered here. Several blocks name their text
 * styles by string, so they look right just in a document that carries the dictionary from
 * createReportStyles. Headings, header and footer take their width from one shared constant and
 * therefore line up.
 */
import type { Content, ContentColumns, Style, StyleDictionary, TableCell } from 'pdfmake/interfaces';
import { formatTextOrDash } from '../../core/format/formatText';
import {
  box,
  buildNumberedHeading,
  gridLines,
  headedStripes,
  headedTable,
  type LabelledValue,
  leftBar,
  pairRows,
  rowLines,
  tableLook,
} from '../../print/blocks';
import { buildBackground, buildPageFooter, buildRunningHeader } from '../../print/pageFurniture';
import { computeContentWidth } from '../../print/paper';
import type { PlanTheme } from '../../print/planThemes';

/** What a technical report is put together from: sizes, colours, text styles and blocks. */

/** In points, like every size of a kit. */
export const reportKitGrid = { marginX: 42, marginTop: 52, marginBottom: 48 } as const;
/**
 * Derived from marginX instead of being written out, so a change of the margin carries over to
 * headings, header and footer.
 */
export const reportKitContentWidth = computeContentWidth(reportKitGrid.marginX);
export const reportKitSpacing = { none: 0, xxs: 2, xs: 4, sm: 6, md: 8, lg: 12, xl: 16, xxl: 24 } as const;
export const reportKitTypeScale = {
  hero: 21,
  h1: 16,
  h2: 13,
  lead: 10.5,
  body: 9.3,
  small: 8.2,
  label: 7.2,
  value: 9,
  th: 8,
  td: 8.2,
  footer: 7.4,
  eyebrow: 7.6,
} as const;
export const reportKitNeutrals = {
  white: '#ffffff',
  hairline: '#dbe6ea',
  onDark: '#ffffff',
  onDarkSub: '#cfeaf1',
} as const;
/**
 * Fixed rather than themed, so a warning keeps its colour whatever the company's own colours are.
 */
export const reportKitStatusColors = { warn: '#b45309', danger: '#b91c1c', ok: '#15803d' } as const;

/**
 * The theme colours a report uses. A name added here must also be returned by pickReportColors, or
 * that function no longer compiles.
 */
type ThemeColor = 'primary' | 'accent' | 'ink' | 'muted' | 'soft' | 'softLite';

export type ReportColors = Pick<PlanTheme, ThemeColor> &
  typeof reportKitNeutrals &
  typeof reportKitStatusColors;

/**
 * Copies just the named colours, leaving the theme's other members out of the palette, and adds
 * the fixed neutrals and status colours.
 */
export function pickReportColors(theme: PlanTheme): ReportColors {
  const { primary, accent, ink, muted, soft, softLite } = theme;
  return {
    primary,
    accent,
    ink,
    muted,
    soft,
    softLite,
    ...reportKitNeutrals,
    ...reportKitStatusColors,
  };
}

const type = reportKitTypeScale;

/**
 * The keys are the names that blocks give as their style. The compiler doesn't compare the two, so
 * renaming a key here would leave those blocks in the default style without an error.
 */
export function createReportStyles({ primary, ink, muted, onDark }: ReportColors): StyleDictionary {
  return {
    h1: { fontSize: type.h1, bold: true, color: primary },
    h2: { fontSize: type.h2, bold: true, color: primary },
    th: { fontSize: type.th, bold: true, color: onDark },
    td: { fontSize: type.td, color: ink },
    tdC: { fontSize: type.td, bold: true, color: primary, alignment: 'center' },
    tdNum: { fontSize: type.td, color: ink, alignment: 'right' },
    kvL: { fontSize: type.label, bold: true, color: muted, characterSpacing: 0.3 },
    kvV: { fontSize: type.value, color: ink },
    // Justified lines would open gaps after the hyphens and slashes inside words.
    para: { fontSize: type.body, color: ink, alignment: 'left', lineHeight: 1.3, margin: [0, 0, 0, 1] },
    decl: { fontSize: 9.2, color: ink, alignment: 'left', lineHeight: 1.36 },
    eyebrow: { fontSize: type.eyebrow, bold: true, color: muted, characterSpacing: 2.4 },
  };
}

/**
 * pdfmake fails on a font it wasn't given, so whoever renders the document has to register Arial.
 */
export function createDefaultStyle({ ink }: ReportColors): Style {
  return { font: 'Arial', fontSize: type.body, color: ink, lineHeight: 1.18 };
}

const { marginX } = reportKitGrid;
/** On the colour of a badge. */
const badgeSubtitleColor = '#eaf6f9';

/** Each section begins with its number and title. */
export function buildSectionHeader(
  number: string,
  title: string,
  { primary, accent, onDark }: ReportColors,
): ContentColumns {
  return buildNumberedHeading(number, title, {
    width: reportKitContentWidth,
    tileWidth: 22,
    above: 8,
    below: 5,
    titleDrop: 1.5,
    ruleDrop: 5,
    colors: { tile: primary, number: onDark, rule: accent },
  });
}

export function buildInfoTable(
  items: LabelledValue[],
  { hairline, softLite }: ReportColors,
  { perRow = 2, labelWidth = 108 }: InfoTableOptions = {},
): Content {
  // Blank values are replaced here, so callers can pass their fields as they are.
  const printed = items.map(({ label, value }) => ({ label, value: formatTextOrDash(value) }));
  // Label and value columns alternate: two items in a row give the widths [108, '*', 108, '*'],
  // and the value columns share what the labels leave.
  return {
    table: {
      dontBreakRows: true,
      widths: Array.from({ length: perRow }, () => [labelWidth, '*']).flat(),
      body: pairRows(printed, perRow),
    },
    layout: tableLook([9, 3.6, 9, 3.6], {
      ...rowLines(0.5, hairline),
      // Rows count from 0, so the first, third and fifth are tinted; null leaves the others
      // unfilled.
      fillColor: (row) => (row % 2 === 0 ? softLite : null),
    }),
  };
}

export interface InfoTableOptions {
  /**
   * Pairs of label and value side by side, two if left out.
   */
  perRow?: number;
  /**
   * In points, for each label column; 108 if left out.
   */
  labelWidth?: number;
}

/**
 * The head, the widths and each row need the same number of entries, one for each column.
 */
interface DataTable {
  head: string[];
  rows: TableCell[][];
  widths: (number | '*' | 'auto')[];
}

/**
 * Just the head gets its text style here. Cells of the rows have to bring their own, such as 'td'
 * or 'tdNum', or they fall back on the default style.
 */
export function buildDataTable(
  { head, rows, widths }: DataTable,
  { primary, hairline, softLite }: ReportColors,
): Content {
  return {
    table: headedTable(
      head.map((text) => ({ text, style: 'th' })),
      rows,
      widths,
    ),
    layout: tableLook([7, 4, 7, 4], {
      ...gridLines(0.5, hairline),
      fillColor: headedStripes(primary, softLite),
    }),
  };
}

/**
 * Title and subtitle are light whatever the fill, so fillColor must be dark enough to read them
 * on.
 */
export function buildBadgePanel(
  { fillColor, title, subtitle }: { fillColor: string; title: string; subtitle?: string },
  { onDark }: ReportColors,
): Content {
  const stack: Content[] = [{ text: title, color: onDark, bold: true, fontSize: 12 }];
  if (subtitle) stack.push({ text: subtitle, color: badgeSubtitleColor, fontSize: 8, margin: [0, 2, 0, 0] });
  return {
    unbreakable: true,
    margin: [0, 12, 0, 0],
    ...box({ stack }, [12, 9, 12, 9], { fillColor }),
  };
}

export function buildBandTitle(text: string, { primary, onDark }: ReportColors): Content {
  return box({ text, color: onDark, bold: true, fontSize: 8.4, characterSpacing: 1 }, [9, 4, 9, 4], {
    fillColor: primary,
  });
}

/**
 * The bar's colour is what tells one kind of callout from another. The left bar is spread after
 * the row lines, so its settings win where both define the same key.
 */
export function buildCallout(
  text: string,
  barColor: string,
  { ink, hairline, softLite }: ReportColors,
): Content {
  return {
    margin: [0, 2, 0, 0],
    ...box({ text, color: ink, fontSize: 8.8, lineHeight: 1.3 }, [11, 8, 11, 8], {
      ...rowLines(0.5, hairline),
      ...leftBar(3, barColor),
      fillColor: softLite,
    }),
  };
}

/** Its texts stand on the upper of the page's bands. */
export function buildHeaderBand(left: string, right: string, { onDark, onDarkSub }: ReportColors): Content {
  // The texts are white or nearly so and start 12 points from the top, within the 36-point band of
  // buildPageBands. Without that background they would be lost on white paper.
  return buildRunningHeader(
    { marginX, top: 12, width: reportKitContentWidth },
    { text: left, size: 9.5, color: onDark },
    { text: right, size: 8, color: onDarkSub, letterSpacing: 1.6 },
  );
}

export function buildPageBands({ primary, accent }: ReportColors): Content {
  const upperHeight = 36;
  // The accent strip starts where the upper band ends: 36 + 3 = 39 points, which leaves 13 points
  // before the content at the top margin of 52.
  return buildBackground(undefined, [
    { h: upperHeight, color: primary },
    { y: upperHeight, h: 3, color: accent },
  ]);
}

/**
 * The look is put together once; pdfmake then calls the returned function for each page, because
 * the page count is known just after the layout.
 */
export function createFooter(
  left: string,
  { hairline, muted }: ReportColors,
): (page: number, pageCount: number) => Content {
  const look = {
    marginX,
    top: 6,
    width: reportKitContentWidth,
    rule: { thickness: 0.5, color: hairline },
    gap: 4,
    color: muted,
    size: reportKitTypeScale.footer,
    left,
    middle: 'Apoio ao responsável técnico, sujeito à conferência.',
  };
  return (page, pageCount) => buildPageFooter(look, page, pageCount);
}
