/*
 * Binds the blocks of a technical report to one theme and hands them out as a single object, so a
 * report can use them without passing colours along. The palette is picked once, and the kit's
 * functions close over it. The cover head and the signature block are built here, the other blocks
 * come from laudoBlocks. Header, background and footer come as functions, because pdfmake asks for
 * them page by page. The kit's styles and default style have to go into the same document as its
 * blocks.
 */
import type { Column, Content, Style, StyleDictionary, TableCell } from 'pdfmake/interfaces';
import { formatTextOrDash } from '../../core/format/formatText';
import { box, gridLines, type LabelledValue, leftBar, pairCells } from '../../print/blocks';
import { wrapLongWords } from '../../print/measureText';
import { createOrphanControl } from '../../print/pageFurniture';
import type { PlanTheme } from '../../print/planThemes';
import { describeTechnician, listCredentials, type SignatureImages } from '../../print/reportFacts';
import { buildSignatureColumns } from '../../print/signatureColumns';
import {
  buildBadgePanel,
  buildBandTitle,
  buildCallout,
  buildDataTable,
  buildHeaderBand,
  buildInfoTable,
  buildPageBands,
  buildSectionHeader,
  reportKitContentWidth as contentWidth,
  createDefaultStyle,
  createFooter,
  createReportStyles,
  type InfoTableOptions,
  pickReportColors,
  type ReportColors,
  reportKitGrid,
  reportKitSpacing,
  reportKitTypeScale,
} from './laudoBlocks';

const { marginX, marginTop, marginBottom } = reportKitGrid;

/**
 * The look and the blocks of a technical report in the colours of a theme, for whoever writes one: the present report
 * doesn't have them all.
 */
export interface ReportKit {
  /**
   * The palette the kit's own blocks use, for text that a report colours itself.
   */
  colors: ReportColors;
  grid: typeof reportKitGrid & { contentWidth: number };
  /**
   * In pdfmake's order; a report with a letterhead may start from these and widen them.
   */
  pageMargins: [left: number, top: number, right: number, bottom: number];
  type: typeof reportKitTypeScale;
  space: typeof reportKitSpacing;
  /**
   * The blocks refer to these styles by name, so a document without them prints those texts in its
   * default style.
   */
  styles: StyleDictionary;
  defaultStyle: Style;
  /**
   * The id is optional and ends up on the heading's node, where pdfmake's page break callback can
   * see it.
   */
  sectionHeader: (number: string, title: string, id?: string) => Content;
  /**
   * Gives the cells of one pair for a table the caller builds, where infoTable gives a finished
   * table.
   */
  labelValue: (label: string, value: string) => TableCell[];
  infoTable: (items: LabelledValue[], options?: InfoTableOptions) => Content;
  dataTable: (head: string[], rows: TableCell[][], widths: (number | '*' | 'auto')[]) => Content;
  badgePanel: (fillColor: string, title: string, subtitle?: string) => Content;
  bandTitle: (text: string) => Content;
  warningBox: (text: string) => Content;
  noteBox: (text: string) => Content;
  premiumCoverHeader: (facts: CoverHeaderFacts) => Content;
  /**
   * The first call fixes the texts; pdfmake makes the second one for each page.
   */
  headerBand: (left: string, right: string) => () => Content;
  background: () => () => Content;
  footer: (left: string, right: string) => (page: number, pageCount: number) => Content;
  signatureBlock: (facts: ReportSignatureFacts) => Content;
  /**
   * Gives the callback for pdfmake's option of the same name, which decides on page breaks from
   * the nodes around it.
   */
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
    // Without an id the spread adds nothing, so the node has no id key at all instead of one that
    // is undefined.
    sectionHeader: (number, title, id) => ({
      ...(id && { id }),
      ...buildSectionHeader(number, title, colors),
    }),
    labelValue: (label, value) => pairCells([{ label, value: formatTextOrDash(value) }]),
    infoTable: (items, options) => buildInfoTable(items, colors, options),
    dataTable: (head, rows, widths) => buildDataTable({ head, rows, widths }, colors),
    badgePanel: (fillColor, title, subtitle) => buildBadgePanel({ fillColor, title, subtitle }, colors),
    bandTitle: (text) => buildBandTitle(text, colors),
    // Differs from noteBox in the colour of the bar alone: the fixed warning colour here, the
    // theme's accent there.
    warningBox: (text) => buildCallout(text, colors.warn, colors),
    noteBox: (text) => buildCallout(text, colors.accent, colors),
    premiumCoverHeader: (facts) => buildCoverHeader(facts, colors),
    headerBand: (left, right) => () => buildHeaderBand(left, right, colors),
    // The outer call is made while the definition is written, the inner one by pdfmake for each
    // page, as with headerBand.
    background: () => () => buildPageBands(colors),
    // Both texts become the footer's left one, joined by a dot, because its middle holds a fixed
    // notice.
    footer: (left, right) => createFooter(`${left}  ·  ${right}`, colors),
    signatureBlock: (facts) => buildSignatureBlock(facts, colors),
    pageBreakBefore: (forceNewPageIds) => createOrphanControl({ forceNewPageIds }),
  };
}

export interface CoverHeaderFacts {
  eyebrow: string;
  title: string;
  subtitle?: string;
  caption?: string;
  /** Stands beside the titles. */
  right?: Column;
}

/** The head of the report's first page. */
export function buildCoverHeader(facts: CoverHeaderFacts, colors: ReportColors): Content {
  const { accent, softLite } = colors;
  // The star gives the titles the width that the right column leaves, or the whole box if there is
  // none.
  const titles: Column = { width: '*', stack: listTitles(facts, colors) };
  return {
    margin: [0, 0, 0, 9],
    ...box({ columnGap: 14, columns: facts.right ? [titles, facts.right] : [titles] }, [16, 10, 16, 10], {
      ...leftBar(4, accent),
      fillColor: softLite,
    }),
  };
}

function listTitles(
  { eyebrow, title, subtitle, caption }: CoverHeaderFacts,
  { primary, ink, muted }: ReportColors,
): Content[] {
  const titles: Content[] = [
    { text: eyebrow, style: 'eyebrow' },
    { text: title, color: primary, fontSize: reportKitTypeScale.hero, bold: true, margin: [0, 2, 0, 2] },
  ];
  // Long words are wrapped, since names typed by a user may hold one wider than the column. An
  // empty subtitle is skipped like a missing one.
  if (subtitle) titles.push({ text: wrapLongWords(subtitle), color: ink, fontSize: 12.5, bold: true });
  if (caption) {
    titles.push({ text: wrapLongWords(caption), color: muted, fontSize: 9.5, margin: [0, 1, 0, 0] });
  }
  return titles;
}

/**
 * What the signature block prints, along with the images it inherits. The title of the technician
 * may be missing, the other texts may not.
 */
export interface ReportSignatureFacts extends SignatureImages {
  declaration: string;
  dateLine: string;
  empresa: string;
  tecnico: string;
  tituloTecnico?: string;
  crea: string;
  art: string;
}

/** The end of the report: what the technician declares, and the place to sign it. */
export function buildSignatureBlock(facts: ReportSignatureFacts, colors: ReportColors): Content {
  const date: Content = {
    text: wrapLongWords(facts.dateLine),
    alignment: 'right',
    color: colors.muted,
    fontSize: 9.5,
    margin: [0, 0, 6, 16],
  };
  // Date and signing place form an unbreakable stack of their own inside the frame, so that they
  // move to a new page together if the declaration fills the current one.
  return {
    margin: [0, 2, 0, 0],
    ...box(
      {
        stack: [
          { text: facts.declaration, style: 'decl', margin: [0, 0, 0, 16] },
          { unbreakable: true, stack: [date, buildTechnicianColumns(facts, colors)] },
        ],
      },
      [16, 16, 16, 18],
      { ...gridLines(1, colors.accent), fillColor: colors.white },
    ),
  };
}

/**
 * Translates the report's facts into those of the shared signature columns.
 */
function buildTechnicianColumns(facts: ReportSignatureFacts, { ink, muted }: ReportColors): Content {
  // The facts are spread first, so the technician's description, the joined credentials and the
  // company replace members of the same name. The signature image is fitted into 210 points, the
  // length of the line it stands on, and so can't reach beyond it.
  return buildSignatureColumns(
    {
      ...facts,
      ...describeTechnician(facts.tecnico, facts.tituloTecnico),
      credentials: listCredentials(facts.crea, facts.art).join('     ·     '),
      company: facts.empresa,
    },
    {
      ink,
      muted,
      signatureFit: [210, 52],
      signingRoom: 40,
      line: { length: 210 },
      nameSize: 11.5,
      gap: 16,
      stamp: { fit: [140, 88], frameHeight: 60, hint: 'Espaço reservado para carimbo e' },
    },
  );
}
