/*
 * Turns a theme into a kit for formal letters. The theme is resolved once into tokens, styles and
 * table layouts, and the returned functions close over these, so blocks from one kit share their
 * look. Each block is plain pdfmake content that the caller places in a document. Several blocks
 * refer to styles by name, such as 'h2', 'kvV' or 'th', so the document definition has to include
 * the kit's styles. Cover and signature come from their own modules, while the other blocks are
 * built below.
 */
import type {
  Content,
  ContentTable,
  CustomTableLayout,
  StyleDictionary,
  TableCell,
} from 'pdfmake/interfaces';
import { barred, box, type LabelledValue, pairRows, rule, ruledAcross, wrapLongWords } from '../print/blocks';
import { isImageDataUrl } from '../print/companyIdentity';
import { buildPageFooter } from '../print/pageFurniture';
import { createOrphanControl, type OrphanControlOptions } from '../print/pageUtils';
import type { PlanTheme } from '../print/planThemes';
import { headedTable } from './headedTable';
import { buildCoverHeader, type DocumentCoverFacts } from './requerimentoCover';
import {
  buildDocumentKitTokens,
  createKitStyles,
  createTableLayouts,
  type DocumentKitTokens,
  type DocumentTableLayouts,
  documentKitGrid,
  documentKitSpacing,
  documentKitTypeScale,
  documentSafeText,
} from './requerimentoLook';
import { buildSignatureBlock, type DocumentSignatureFacts } from './requerimentoSignature';

const { mx, CW: contentWidth } = documentKitGrid;

/** The look and the blocks of a formal letter in the colours of a theme. */
export interface DocumentKit {
  tokens: DocumentKitTokens;
  type: typeof documentKitTypeScale;
  space: typeof documentKitSpacing;
  grid: typeof documentKitGrid;
  styles: StyleDictionary;
  tableLayouts: DocumentTableLayouts;
  isImg: typeof isImageDataUrl;
  /**
   * Hands the block back unchanged; the type parameter keeps its exact type for the caller.
   */
  node: <Block>(block: Block) => Block;
  coverHeader: (facts: DocumentCoverFacts) => Content;
  sectionHeader: (number: string, title: string, options?: SectionOptions) => Content;
  /** Values stand as they are given. */
  infoTable: (items: LabelledValue[], options?: { columns?: number }) => ContentTable;
  labelValue: (label: string, value: string) => Content;
  noteBox: (text: string) => Content;
  warningBox: (text: string, title?: string) => Content;
  signatureBlock: (facts: DocumentSignatureFacts) => Content;
  dataTable: (head: string[], rows: TableCell[][], options?: TableOptions) => ContentTable;
  /**
   * Called in two steps: the texts once, then the resulting function with the number of a page and
   * the page count.
   */
  footer: (texts: FooterTexts) => (page: number, pageCount: number) => Content;
  /**
   * The ratio is left out of the options because the kit sets it.
   */
  orphanControl: (options?: Omit<OrphanControlOptions, 'orphanRatio'>) => PageBreakTest;
}

interface SectionOptions {
  /**
   * Becomes a property of the content node, where a page break function can read it; 1 if left
   * out.
   */
  headlineLevel?: number;
  id?: string;
  startOnNewPage?: boolean;
}

interface TableOptions {
  dontBreakRows?: boolean;
  /**
   * One entry for each column of the head; equal shares if left out.
   */
  widths?: (number | string)[];
}

interface FooterTexts {
  left: string;
  center: string;
  /**
   * Replaces the default notice above the footer. Only undefined brings the default back, so an
   * empty string stays empty.
   */
  safeText?: string;
}

type PageBreakTest = ReturnType<typeof createOrphanControl>;

export function createDocumentKit(theme: PlanTheme): DocumentKit {
  const tokens = buildDocumentKitTokens(theme);
  const styles = createKitStyles(theme);
  const tableLayouts = createTableLayouts(theme);
  return {
    tokens,
    type: documentKitTypeScale,
    space: documentKitSpacing,
    grid: documentKitGrid,
    styles,
    tableLayouts,
    isImg: isImageDataUrl,
    node: (block) => block,
    coverHeader: (facts) => buildCoverHeader(facts, tokens),
    // Spreading options that are undefined adds nothing, so the defaults of the builder still
    // apply.
    sectionHeader: (number, title, options) => buildSectionHeader({ number, title, ...options }, tokens),
    infoTable: (items, options) => buildInfoTable(items, { styles, tableLayouts }, options),
    labelValue: buildLabelOverValue,
    noteBox: (text) => buildNoteBox(text, tokens),
    // The default title steps in for undefined only; an empty string would leave an empty title
    // line.
    warningBox: (text, title = 'Atenção') => buildWarningBox(text, title, tokens),
    signatureBlock: (facts) => buildSignatureBlock(facts, tokens, tableLayouts.velunorFrame),
    dataTable: (head, rows, options) => buildDataTable({ head, rows, ...options }, tableLayouts.velunorData),
    footer: (texts) => createFooter(texts, tokens),
    // The ratio stands after the spread, so it wins even if an untyped caller passes one.
    orphanControl: (options) => createOrphanControl({ ...options, orphanRatio: 0.88 }),
  };
}

/**
 * Number column and gap take 21 + 9 = 30 points. The rule below the title is shortened by the same
 * sum, so it ends at the right edge of the content.
 */
const numberWidth = 21;
const numberGap = 9;

function buildSectionHeader(
  {
    number,
    title,
    headlineLevel = 1,
    id,
    startOnNewPage,
  }: SectionOptions & { number: string; title: string },
  { primary, accent, onPrimary }: DocumentKitTokens,
): Content {
  // An empty or missing id adds no property at all, and the page break is set only on request.
  // Being unbreakable, the header keeps its number, title and rule on one page.
  return {
    ...(id && { id }),
    ...(startOnNewPage && { pageBreak: 'before' as const }),
    unbreakable: true,
    headlineLevel,
    margin: [0, 20, 0, 8],
    columnGap: numberGap,
    columns: [
      {
        width: numberWidth,
        ...box(
          { text: number, color: onPrimary, bold: true, fontSize: 11, alignment: 'center' },
          [0, 3, 0, 3],
          { fillColor: primary },
        ),
      },
      {
        width: '*',
        margin: [0, 1, 0, 0],
        stack: [
          { text: title, style: 'h2' },
          rule(contentWidth - numberWidth - numberGap, 1, accent, [0, 3, 0, 0]),
        ],
      },
    ],
  };
}

function buildInfoTable(
  items: LabelledValue[],
  { styles, tableLayouts }: Pick<DocumentKit, 'styles' | 'tableLayouts'>,
  { columns = 2 }: { columns?: number } = {},
): ContentTable {
  // Anything but 2 gives a single pair in a row, so a request for 3 columns yields 1.
  const perRow = columns === 2 ? 2 : 1;
  // Labels stay on one line, and the 'auto' column grows to the widest of them; the values share
  // what is left.
  const labelStyle = { ...styles.kvL, noWrap: true };
  // Handed to pairRows for the place without an item, as with three items at two in a row; its
  // borders are switched off.
  const filler: { border: [boolean, boolean, boolean, boolean] } = { border: [false, false, false, false] };
  // Two pairs in a row give the widths auto, *, auto, *. Rows are not split between pages, so a
  // label stays with its value.
  return {
    table: {
      dontBreakRows: true,
      widths: Array.from({ length: perRow }, () => ['auto', '*']).flat(),
      body: pairRows(items, perRow, labelStyle, { style: 'kvV' }, filler),
    },
    layout: tableLayouts.velunorKv,
  };
}

function buildLabelOverValue(label: string, value: string): Content {
  return {
    stack: [
      { text: label.toUpperCase(), style: 'kvL' },
      { text: wrapLongWords(value), style: 'kvV', margin: [0, 1, 0, 0] },
    ],
  };
}

function buildNoteBox(text: string, { accent2, border, ink, softLite }: DocumentKitTokens): Content {
  // Bar and rules differ in colour here, while a warning uses the accent for both.
  return buildCallout(
    { text, color: ink, fontSize: 9 },
    { barColor: accent2, ruleColor: border, fillColor: softLite },
  );
}

function buildWarningBox(text: string, title: string, { accent, ink, softLite }: DocumentKitTokens): Content {
  return buildCallout(
    {
      stack: [
        { text: title.toUpperCase(), bold: true, fontSize: 7, color: accent, characterSpacing: 1 },
        { text, color: ink, fontSize: 9, margin: [0, 3, 0, 0] },
      ],
    },
    { barColor: accent, ruleColor: accent, fillColor: softLite },
  );
}

interface CalloutColors {
  barColor: string;
  ruleColor: string;
  fillColor: string;
}

function buildCallout(content: TableCell, { barColor, ruleColor, fillColor }: CalloutColors): Content {
  // The order of the spreads matters: where two of them set the same layout key, the later one
  // wins.
  return {
    margin: [0, 8, 0, 0],
    ...box(content, [12, 8, 12, 8], { ...ruledAcross(0.4, ruleColor), ...barred(3, barColor), fillColor }),
  };
}

function buildDataTable(
  {
    head,
    rows,
    dontBreakRows = true,
    widths = head.map(() => '*'),
  }: TableOptions & { head: string[]; rows: TableCell[][] },
  layout: CustomTableLayout,
): ContentTable {
  // The row setting follows the spread, so the caller's choice overrides whatever headedTable may
  // bring. Each row needs as many cells as the head has texts, because the widths are counted from
  // the head.
  return {
    table: {
      ...headedTable(
        head.map((text) => ({ text, style: 'th' })),
        rows,
        widths,
      ),
      dontBreakRows,
    },
    layout,
  };
}

function createFooter(
  { left, center, safeText = documentSafeText }: FooterTexts,
  { line, muted }: DocumentKitTokens,
): (page: number, pageCount: number) => Content {
  // Built once for each set of texts and reused on every page, since only the page numbers change.
  const look = {
    marginX: mx,
    top: 6,
    width: contentWidth,
    rule: { thickness: 0.5, color: line },
    gap: 1,
    color: muted,
    middleFont: { size: 7.5 },
  };
  const above: Content = {
    text: safeText,
    fontSize: 7,
    italics: true,
    color: muted,
    alignment: 'center',
    margin: [0, 3, 0, 1],
  };
  return (page, pageCount) => buildPageFooter({ ...look, above, left, middle: center }, page, pageCount);
}
