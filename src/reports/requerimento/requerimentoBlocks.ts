import type { Content, ContentColumns, ContentTable, StyleDictionary } from 'pdfmake/interfaces';
import { type LabelledValue, pairRows } from '../../print/blocks';
import { buildPageFooter } from '../../print/pageFurniture';
import { buildNumberedHeading } from '../numberedHeading';
import {
  type DocumentKitTokens,
  type DocumentTableLayouts,
  documentKitGrid,
  documentSafeText,
} from './requerimentoLook';

/** What a formal letter is put together from, in its colours. */

const { mx, CW: contentWidth } = documentKitGrid;

/** Each section begins with its number and title. */
export function buildSectionHeader(
  number: string,
  title: string,
  { primary, accent, onPrimary }: DocumentKitTokens,
): ContentColumns {
  return buildNumberedHeading(number, title, {
    width: contentWidth,
    tileWidth: 21,
    above: 20,
    below: 8,
    titleDrop: 1,
    ruleDrop: 3,
    colors: { tile: primary, number: onPrimary, rule: accent },
  });
}

export function buildInfoTable(
  items: LabelledValue[],
  { styles, tableLayouts }: { styles: StyleDictionary; tableLayouts: DocumentTableLayouts },
  { columns = 2 }: { columns?: number } = {},
): ContentTable {
  const perRow = columns === 2 ? 2 : 1;
  const label = { ...styles.kvL, noWrap: true };
  return {
    table: {
      dontBreakRows: true,
      widths: Array.from({ length: perRow }, () => ['auto', '*']).flat(),
      body: pairRows(items, perRow, { label, fillerBorder: [false, false, false, false] }),
    },
    layout: tableLayouts.velunorKv,
  };
}

export interface FooterTexts {
  left: string;
  center: string;
  safeText?: string;
}

export function createFooter(
  { left, center, safeText = documentSafeText }: FooterTexts,
  { line, muted }: DocumentKitTokens,
): (page: number, pageCount: number) => Content {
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
