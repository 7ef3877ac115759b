import type { Content, ContentTable, StyleDictionary, TableCell } from 'pdfmake/interfaces';
import type { LabelledValue } from '../../print/blocks';
import { createOrphanControl, type OrphanControlOptions } from '../../print/pageFurniture';
import type { PlanTheme } from '../../print/planThemes';
import { isImageDataUrl } from '../../print/reportFacts';
import { buildInfoTable, buildSectionHeader, createFooter, type FooterTexts } from './requerimentoBlocks';
import { buildCoverHeader, type DocumentCoverFacts } from './requerimentoCover';
import {
  buildDataTable,
  buildLabelOverValue,
  buildNoteBox,
  buildWarningBox,
  type TableOptions,
} from './requerimentoExtras';
import {
  buildDocumentKitTokens,
  createKitStyles,
  createTableLayouts,
  type DocumentKitTokens,
  type DocumentTableLayouts,
  documentKitGrid,
  documentKitSpacing,
  documentKitTypeScale,
} from './requerimentoLook';
import { buildSignatureBlock, type DocumentSignatureFacts } from './requerimentoSignature';

/**
 * The look and the blocks of a formal letter in the colours of a theme, for whoever writes one: the present letter doesn't
 * have them all.
 */
export interface DocumentKit {
  tokens: DocumentKitTokens;
  type: typeof documentKitTypeScale;
  space: typeof documentKitSpacing;
  grid: typeof documentKitGrid;
  styles: StyleDictionary;
  tableLayouts: DocumentTableLayouts;
  isImg: typeof isImageDataUrl;
  /** Gives the block back as it is. */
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
  footer: (texts: FooterTexts) => (page: number, pageCount: number) => Content;
  orphanControl: (options?: Omit<OrphanControlOptions, 'orphanRatio'>) => PageBreakTest;
}

interface SectionOptions {
  headlineLevel?: number;
  id?: string;
  startOnNewPage?: boolean;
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
    sectionHeader: (number, title, { startOnNewPage, ...options } = {}) => ({
      ...buildSectionHeader(number, title, tokens),
      ...options,
      ...(startOnNewPage && { pageBreak: 'before' as const }),
    }),
    infoTable: (items, options) => buildInfoTable(items, { styles, tableLayouts }, options),
    labelValue: buildLabelOverValue,
    noteBox: (text) => buildNoteBox(text, tokens),
    warningBox: (text, title = 'Atenção') => buildWarningBox(text, title, tokens),
    signatureBlock: (facts) => buildSignatureBlock(facts, tokens, tableLayouts.velunorFrame),
    dataTable: (head, rows, options) => buildDataTable({ head, rows, ...options }, tableLayouts.velunorData),
    footer: (texts) => createFooter(texts, tokens),
    orphanControl: (options) => createOrphanControl({ ...options, orphanRatio: 0.88 }),
  };
}
