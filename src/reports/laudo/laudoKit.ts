import type { Content, Style, StyleDictionary, TableCell } from 'pdfmake/interfaces';
import { formatTextOrDash } from '../../core/formatText';
import { type LabelledValue, pairCells } from '../../print/blocks';
import { createOrphanControl } from '../../print/pageFurniture';
import type { PlanTheme } from '../../print/planThemes';
import {
  buildBadgePanel,
  buildBandTitle,
  buildCallout,
  buildDataTable,
  buildHeaderBand,
  buildInfoTable,
  buildPageBands,
  buildSectionHeader,
  createFooter,
  type InfoTableOptions,
} from './laudoBlocks';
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

/**
 * The look and the blocks of a technical report in the colours of a theme, for whoever writes one: the present report
 * doesn't have them all.
 */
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
  headerBand: (left: string, right: string) => () => Content;
  background: () => () => Content;
  footer: (left: string, right: string) => (page: number, pageCount: number) => Content;
  signatureBlock: (facts: ReportSignatureFacts) => Content;
  pageBreakBefore: (forceNewPageIds?: string[]) => ReturnType<typeof createOrphanControl>;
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
    sectionHeader: (number, title, id) => ({
      ...(id && { id }),
      ...buildSectionHeader(number, title, colors),
    }),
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
    footer: (left, right) => createFooter(`${left}  ·  ${right}`, colors),
    signatureBlock: (facts) => buildSignatureBlock(facts, colors),
    pageBreakBefore: (forceNewPageIds) => createOrphanControl({ forceNewPageIds }),
  };
}
