import type {
  Content,
  ContentColumns,
  ContentTable,
  CustomTableLayout,
  StyleDictionary,
} from 'pdfmake/interfaces';
import {
  buildNumberedHeading,
  gridLines,
  headedStripes,
  type LabelledValue,
  pairRows,
  rowLines,
  tableLook,
} from '../../print/blocks';
import { buildPageFooter } from '../../print/pageFurniture';
import { a4PortraitSize, computeContentWidth } from '../../print/paper';
import type { PlanTheme } from '../../print/planThemes';
import { technicalSupportNotice } from '../../print/reportFacts';

/** What a formal letter is put together from: sizes, colours, text styles and blocks. */

const mx = 52;
/** In points, like every size of a kit. */
export const documentKitGrid = {
  ...a4PortraitSize,
  mx,
  mtop: 56,
  mbottom: 64,
  CW: computeContentWidth(mx),
} as const;
export const documentKitSpacing = {
  xxs: 2,
  xs: 4,
  sm: 6,
  md: 8,
  lg: 12,
  xl: 16,
  xxl: 20,
  section: 20,
  block: 14,
} as const;
export const documentKitTypeScale = {
  docTitle: 26,
  h1: 16,
  h2: 12.5,
  h3: 11,
  body: 10.5,
  bodySm: 9.5,
  small: 9,
  tiny: 8,
  micro: 7,
  label: 7.4,
  value: 9.5,
  metaLabel: 7,
  metaValue: 9,
  tab: 7.5,
  th: 8,
  td: 8.5,
} as const;
export const documentSafeText = technicalSupportNotice;

const type = documentKitTypeScale;

/** The letter's title, where it has room for it. */
export const documentTitleFont = { size: type.docTitle, bold: true, letterSpacing: 2 } as const;

/** What a letter adds to the theme's colours. */
const fixedColors = {
  white: '#ffffff',
  onPrimary: '#ffffff',
  border: '#dfe3e8',
  borderWarm: '#e6ddc7',
  grid: '#cdd7df',
  line: '#d8dee9',
};

export type DocumentKitTokens = Omit<PlanTheme, 'name' | 'cover'> & typeof fixedColors;

export function buildDocumentKitTokens({ name, cover, ...colors }: PlanTheme): DocumentKitTokens {
  return { ...colors, ...fixedColors };
}

/** By the kind of table: labels with their values, rows below a head, the frame around a signature. */
export type DocumentTableLayouts = Record<'velunorKv' | 'velunorData' | 'velunorFrame', CustomTableLayout>;

export function createTableLayouts(theme: PlanTheme): DocumentTableLayouts {
  const { primary, accent, soft, softLite, white, borderWarm, grid } = buildDocumentKitTokens(theme);
  return {
    velunorKv: tableLook([8, 4.2, 8, 4.2], {
      ...rowLines(0.3, borderWarm),
      fillColor: (row) => (row % 2 === 0 ? softLite : null),
    }),
    velunorData: tableLook([4, 3.4, 4, 3.4], {
      ...gridLines(0.3, grid),
      fillColor: headedStripes(primary, soft),
    }),
    velunorFrame: tableLook([0, 0, 0, 0], { ...gridLines(1, accent), fillColor: white }),
  };
}

export function createKitStyles(theme: PlanTheme) {
  const { primary, accent, ink, muted, onPrimary } = buildDocumentKitTokens(theme);
  return {
    docTitle: {
      fontSize: documentTitleFont.size,
      bold: documentTitleFont.bold,
      color: primary,
      characterSpacing: documentTitleFont.letterSpacing,
    },
    h2: { fontSize: type.h2, bold: true, color: primary },
    tab: { fontSize: type.tab, bold: true, color: accent, characterSpacing: 1.4 },
    kvL: { fontSize: type.label, bold: true, color: muted, characterSpacing: 0.3 },
    kvV: { fontSize: type.value, color: ink },
    metaL: { fontSize: type.metaLabel, bold: true, color: muted, characterSpacing: 0.6 },
    metaV: { fontSize: type.metaValue, color: ink },
    para: { fontSize: type.body, color: ink, alignment: 'left', lineHeight: 1.5 },
    decl: { fontSize: 8.6, color: muted, alignment: 'left', lineHeight: 1.35 },
    th: { fontSize: type.th, bold: true, color: onPrimary, alignment: 'center' },
    td: { fontSize: type.td, color: ink },
    tdC: { fontSize: type.td, bold: true, color: primary, alignment: 'center' },
    tdNum: { fontSize: type.td, color: ink, alignment: 'right' },
  } satisfies StyleDictionary;
}

const { CW: contentWidth } = documentKitGrid;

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
