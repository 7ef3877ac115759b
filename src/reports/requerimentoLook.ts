/*
 * Holds the measures, colours and styles of a formal letter and builds its blocks from them. A
 * theme is first reduced to tokens; styles and table layouts are derived from those, and
 * createDocumentKit closes over all three to return functions that produce pdfmake content. Styles
 * are mostly referred to by name, so a document using these blocks has to register the kit's
 * styles. Some sizes are needed twice, once in a style and once for measuring text, and must
 * agree. The module keeps constants only, with no state that changes between calls.
 */
import type { Column, Content, ContentTable, Margins, StyleDictionary, TableCell } from 'pdfmake/interfaces';
import {
  barred,
  box,
  codeRuns,
  type LabelledValue,
  pairRows,
  rule,
  ruled,
  ruledAcross,
  tableLook,
  wrapLongWords,
} from '../print/blocks';
import { buildCompanyMonogram, isImageDataUrl, technicalSupportNotice } from '../print/companyIdentity';
import {
  a4PortraitSize,
  buildPageFooter,
  computeContentWidth,
  createOrphanControl,
} from '../print/pageUtils';
import type { PlanTheme } from '../print/planThemes';
import { fitText } from '../print/sheetText';
import { buildSignatureColumns } from '../print/signatureColumns';

/** In points, like every size of a kit. */
export const documentKitGrid = {
  ...a4PortraitSize,
  mx: 52,
  mtop: 56,
  mbottom: 64,
  CW: computeContentWidth(52),
} as const;
/**
 * Offered to callers through the kit's space. The blocks below write their margins as numbers, so
 * a change here does not move them.
 */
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
/**
 * Font sizes, read by the styles and also where text is measured. Changing docTitle or metaValue
 * therefore moves the printed size and the starting size of the fit together.
 */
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
/**
 * Stands above the footer line wherever the caller gives no text of its own.
 */
export const documentSafeText = technicalSupportNotice;

const type = documentKitTypeScale;
const { mx, CW: contentWidth } = documentKitGrid;

/**
 * Inferred from the function, so a new token needs to be added in one place only.
 */
export type DocumentKitTokens = ReturnType<typeof buildDocumentKitTokens>;

/**
 * Seven colours pass through from the theme; the others are fixed and stay the same in every
 * theme. The tokens white and onPrimary have equal values but different uses: onPrimary is for
 * text on a primary fill, so it should change together with the contrast of that fill.
 */
export function buildDocumentKitTokens({ primary, accent, accent2, ink, muted, soft, softLite }: PlanTheme) {
  return {
    primary,
    accent,
    accent2,
    ink,
    muted,
    soft,
    softLite,
    white: '#ffffff',
    onPrimary: '#ffffff',
    border: '#dfe3e8',
    borderWarm: '#e6ddc7',
    grid: '#cdd7df',
    line: '#d8dee9',
  };
}

export function createTableLayouts(theme: PlanTheme) {
  const { primary, accent, soft, softLite, white, borderWarm, grid } = buildDocumentKitTokens(theme);
  // The first and third padding lie left and right, the second and fourth above and below. Widths
  // worked out for cells have to leave room for the horizontal ones.
  return {
    velunorKv: tableLook([8, 4.2, 8, 4.2], {
      ...ruledAcross(0.3, borderWarm),
      // Rows count from 0, so the first, third and fifth are tinted; null leaves a row without a
      // fill.
      fillColor: (row) => (row % 2 === 0 ? softLite : null),
    }),
    velunorData: tableLook([4, 3.4, 4, 3.4], {
      ...ruled(0.3, grid),
      // Row 0 is taken for the header and filled with the primary colour, which the white text of
      // the 'th' style needs to be readable. After it rows 2 and 4 are tinted, rows 1 and 3 are
      // not. A table with this layout should thus have one header row.
      fillColor: (row) => (row === 0 ? primary : row % 2 === 0 ? soft : null),
    }),
    velunorFrame: tableLook([0, 0, 0, 0], { ...ruled(1, accent), fillColor: white }),
  };
}

export function createKitStyles(theme: PlanTheme) {
  const { primary, accent, ink, muted, onPrimary } = buildDocumentKitTokens(theme);
  // The character spacing of docTitle has to equal the letterSpacing used to fit the title. The
  // closing satisfies checks the styles without widening their type, so the kit can still spread
  // styles.kvL by name.
  return {
    docTitle: { fontSize: type.docTitle, bold: true, color: primary, characterSpacing: 2 },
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

interface DocumentCoverFacts {
  /**
   * Used only if it is an image data URL; otherwise the initials of empresa are drawn.
   */
  logoDataUrl?: string;
  empresa: string;
  title: string;
  subtitle: string;
  meta: LabelledValue[];
}

interface DocumentSignatureFacts {
  fecho: string;
  declaration: string;
  localData: string;
  assinaturaDataUrl?: string;
  /**
   * Tells the signature columns whether rtName is a real name, since the text alone does not show
   * it.
   */
  rtInformed: boolean;
  /** Or what stands in for a missing name. */
  rtName: string;
  rtTitle: string;
  /**
   * Joined into one line with wide dots between the entries; an empty list gives an empty text.
   */
  creaArt: string[];
  empresa: string;
  signedAt?: string;
  carimboDataUrl?: string;
  /** Who asks, and so signs first. */
  requester?: { name: string; cpfCnpj: string };
}

export type DocumentKit = ReturnType<typeof createDocumentKit>;

/** The look and the blocks of a formal letter in the colours of a theme. */
export function createDocumentKit(theme: PlanTheme) {
  // Every block of this kit shares these tokens. The styles and layouts compute their own from the
  // same theme, which gives equal values.
  const tokens = buildDocumentKitTokens(theme);
  const { primary, accent, accent2, ink, muted, softLite, border, line } = tokens;
  const styles = createKitStyles(theme);
  const tableLayouts = createTableLayouts(theme);

  // Shared by note and warning. Both get the same padding and fill, and differ only in content and
  // in the colours of the bar and the rules.
  const callout = (content: TableCell, barColor: string, ruleColor: string): Content => ({
    margin: [0, 8, 0, 0],
    ...box(content, [12, 8, 12, 8], {
      ...ruledAcross(0.4, ruleColor),
      ...barred(3, barColor),
      fillColor: softLite,
    }),
  });

  return {
    tokens,
    type,
    space: documentKitSpacing,
    grid: documentKitGrid,
    styles,
    tableLayouts,
    isImg: isImageDataUrl,
    // Identity function that keeps the exact type of the block passed in.
    node: <Block>(block: Block): Block => block,

    coverHeader: (facts: DocumentCoverFacts) => buildCoverHeader(facts, tokens),

    // Number column and gap take 21 + 9 = 30 points, the amount taken off the length of the rule,
    // so all three numbers change together. An empty id is left out, and unbreakable keeps number,
    // title and rule on one page.
    sectionHeader: (
      number: string,
      title: string,
      {
        headlineLevel = 1,
        id,
        startOnNewPage = false,
      }: { headlineLevel?: number; id?: string; startOnNewPage?: boolean } = {},
    ): Content => ({
      ...(id && { id }),
      ...(startOnNewPage && { pageBreak: 'before' as const }),
      unbreakable: true,
      headlineLevel,
      margin: [0, 20, 0, 8],
      columnGap: 9,
      columns: [
        {
          width: 21,
          ...box(
            { text: number, color: tokens.onPrimary, bold: true, fontSize: 11, alignment: 'center' },
            [0, 3, 0, 3],
            { fillColor: primary },
          ),
        },
        {
          width: '*',
          margin: [0, 1, 0, 0],
          stack: [{ text: title, style: 'h2' }, rule(contentWidth - 30, 1, accent, [0, 3, 0, 0])],
        },
      ],
    }),

    /** Values stand as they are given. */
    infoTable: (items: LabelledValue[], { columns = 2 } = {}): ContentTable => {
      // Only 2 sets two pairs side by side; 1, 3 or any other number gives one pair in a row.
      const perRow = columns === 2 ? 2 : 1;
      // For two pairs the widths become auto, *, auto, *. Labels may not wrap, so their column is
      // as wide as the longest. The borderless cell goes to pairRows for a place left over, as
      // with three items in two columns.
      return {
        table: {
          dontBreakRows: true,
          widths: Array.from({ length: perRow }, () => ['auto', '*']).flat(),
          body: pairRows(
            items,
            perRow,
            { ...styles.kvL, noWrap: true },
            { style: 'kvV' },
            {
              border: [false, false, false, false],
            },
          ),
        },
        layout: tableLayouts.velunorKv,
      };
    },

    // The label is put in capitals here, so callers can pass it in normal spelling. Only the value
    // is treated for long words.
    labelValue: (label: string, value: string): Content => ({
      stack: [
        { text: label.toUpperCase(), style: 'kvL' },
        { text: wrapLongWords(value), style: 'kvV', margin: [0, 1, 0, 0] },
      ],
    }),

    noteBox: (text: string) => callout({ text, color: ink, fontSize: 9 }, accent2, border),

    // The default title replaces undefined only, so passing an empty string does not bring it
    // back.
    warningBox: (text: string, title = 'Atenção') =>
      callout(
        {
          stack: [
            { text: title.toUpperCase(), bold: true, fontSize: 7, color: accent, characterSpacing: 1 },
            { text, color: ink, fontSize: 9, margin: [0, 3, 0, 0] },
          ],
        },
        accent,
        accent,
      ),

    // A single cell makes the frame's border run round the complete signature content.
    signatureBlock: (facts: DocumentSignatureFacts): Content => ({
      margin: [0, 8, 0, 0],
      table: { widths: ['*'], body: [[buildSignatureContent(facts, tokens)]] },
      layout: tableLayouts.velunorFrame,
    }),

    // The header row repeats on each page the table reaches, and keepWithHeaderRows holds the
    // first row of data beside it, so no page ends with a header alone. The body puts the head
    // first, as row 0 of the layout. Every row needs as many cells as the head has texts.
    dataTable: (
      head: string[],
      rows: TableCell[][],
      {
        dontBreakRows = true,
        widths = head.map(() => '*'),
      }: { dontBreakRows?: boolean; widths?: (number | string)[] } = {},
    ): ContentTable => ({
      table: {
        headerRows: 1,
        keepWithHeaderRows: 1,
        dontBreakRows,
        widths,
        body: [head.map((text): TableCell => ({ text, style: 'th' })), ...rows],
      },
      layout: tableLayouts.velunorData,
    }),

    // Takes the texts first and returns the function to be called for each page. The default
    // notice applies only if safeText is undefined, so an empty string suppresses the words.
    footer:
      ({ left, center, safeText = documentSafeText }: { left: string; center: string; safeText?: string }) =>
      (page: number, pageCount: number): Content =>
        buildPageFooter(
          {
            marginX: mx,
            top: 6,
            width: contentWidth,
            rule: { thickness: 0.5, color: line },
            above: {
              text: safeText,
              fontSize: 7,
              italics: true,
              color: muted,
              alignment: 'center',
              margin: [0, 3, 0, 1],
            },
            gap: 1,
            color: muted,
            left,
            middle: center,
            middleFont: { size: 7.5 },
          },
          page,
          pageCount,
        ),

    // The empty default lets callers leave out the argument altogether. The ratio is fixed here
    // and cannot be passed in.
    orphanControl: ({
      forceNewPageIds,
      orphanHeadlineLevel = 1,
    }: {
      forceNewPageIds?: string[];
      /**
       * The default of 1 matches the default level of sectionHeader; raising one without the other
       * would separate the two.
       */
      orphanHeadlineLevel?: number;
    } = {}) => createOrphanControl({ forceNewPageIds, orphanHeadlineLevel, orphanRatio: 0.88 }),
  };
}

function buildCoverHeader(
  { logoDataUrl, empresa, title, subtitle, meta }: DocumentCoverFacts,
  tokens: DocumentKitTokens,
): Content {
  const { primary, accent, muted } = tokens;
  const metaWidth = 168;
  // Takes off the logo's 58, the title's margins of 14 + 10 = 24, and the meta table's 168. A
  // change to one of these in the columns below has to be made here too, or the title is fitted to
  // a width it does not have.
  const titleWidth = contentWidth - 58 - 24 - metaWidth;
  // Repeats weight and spacing of the docTitle style, for measuring. The title may not wrap, so
  // its size has to come down until it fits.
  const titleFont = { size: type.docTitle, bold: true, letterSpacing: 2 };
  return {
    stack: [
      {
        columns: [
          isImageDataUrl(logoDataUrl)
            ? { width: 58, image: logoDataUrl, fit: [58, 58] }
            : buildMonogramTile(tokens, empresa),
          {
            width: '*',
            margin: [14, 4, 10, 0],
            stack: [
              {
                text: title,
                style: 'docTitle',
                fontSize: fitText(title, titleWidth, titleFont).size,
                noWrap: true,
              },
              { text: wrapLongWords(subtitle), color: muted, fontSize: 10.5, margin: [0, 3, 0, 0] },
            ],
          },
          { width: metaWidth, ...buildMetaTable(meta, metaWidth, tokens) },
        ],
      },
      {
        margin: [0, 12, 0, 0],
        canvas: [
          { type: 'line', x1: 0, y1: 0, x2: contentWidth, y2: 0, lineWidth: 1.4, lineColor: primary },
          { type: 'rect', x: 0, y: -1.2, w: 128, h: 2.4, color: accent, lineWidth: 0 },
        ],
      },
    ],
  };
}

function buildMetaTable(
  entries: LabelledValue[],
  width: number,
  { borderWarm, softLite }: DocumentKitTokens,
): ContentTable {
  const labelWidth = 32;
  // The second 32 is the padding of two cells, 4 * 8. With a width of 168 this leaves 168 - 32 -
  // 32 = 104 points for the value.
  const valueWidth = width - labelWidth - 32;
  // A value made of underscores alone is fitted to 103.5 points, half a point less than its
  // column, and skips the breaking of long words. Other values, the empty one included, keep the
  // normal size and may wrap.
  return {
    table: {
      widths: [labelWidth, valueWidth],
      body: entries.map(({ label, value }): TableCell[] => [
        { text: label.toUpperCase(), style: 'metaL', margin: [0, 1.5, 0, 0] },
        {
          // A line to fill by hand takes one line of the table.
          text: /^_+$/.test(value) ? value : wrapLongWords(value),
          fontSize: /^_+$/.test(value)
            ? fitText(value, valueWidth - 0.5, { size: type.metaValue }).size
            : type.metaValue,
          style: 'metaV',
        },
      ]),
    },
    layout: tableLook([8, 4, 8, 4], { ...ruledAcross(0.4, borderWarm), fillColor: softLite }),
  };
}

function buildSignatureContent(facts: DocumentSignatureFacts, tokens: DocumentKitTokens): TableCell {
  const { accent, ink, muted } = tokens;
  // Closing words and declaration may be parted from what follows. The inner stack is unbreakable,
  // so place, date and signatures stay together on one page.
  return {
    margin: [14, 13, 14, 14],
    stack: [
      { text: facts.fecho, style: 'para', margin: [0, 0, 0, 12] },
      { text: codeRuns(facts.declaration), style: 'decl', margin: [0, 0, 0, 12] },
      {
        unbreakable: true,
        stack: [
          {
            text: facts.localData,
            alignment: 'right',
            color: ink,
            fontSize: type.body,
            margin: [0, 0, 4, 16],
          },
          ...(facts.requester ? [buildRequesterLine(facts.requester, tokens)] : []),
          buildSignatureColumns(
            {
              name: facts.rtName,
              isInformed: facts.rtInformed,
              title: facts.rtTitle,
              credentials: facts.creaArt.join('    ·    '),
              company: facts.empresa,
              signature: facts.assinaturaDataUrl,
              stamp: facts.carimboDataUrl,
              signedAt: facts.signedAt,
            },
            {
              ink,
              muted,
              signatureFit: [200, 50],
              signingRoom: 40,
              line: { length: 220, thickness: 1, color: accent },
              nameSize: 11,
              nameAbove: 6,
              textSize: 9,
              companyAbove: 3,
              gap: 12,
              stamp: {
                width: 150,
                fit: [130, 84],
                frame: { width: 146, height: 66, radius: 0 },
              },
            },
          ),
        ],
      },
    ],
  };
}

function buildRequesterLine(
  { name, cpfCnpj }: { name: string; cpfCnpj: string },
  { accent, ink, muted }: DocumentKitTokens,
): Content {
  // If cpfCnpj is empty, the && gives an empty string and the separator is left out with the
  // number.
  const role = `Proprietário(a)/Requerente${cpfCnpj && `    ·    CPF/CNPJ: ${cpfCnpj}`}`;
  // The upper margin of 34 is the room to sign above the rule. An empty name prints as
  // 'Requerente', so there is always a text under the line.
  return {
    alignment: 'center',
    margin: [0, 34, 0, 26],
    stack: [
      rule(300, 1, accent),
      {
        text: wrapLongWords(name || 'Requerente'),
        bold: true,
        color: ink,
        fontSize: 11,
        margin: [0, 6, 0, 0],
      },
      { text: wrapLongWords(role), color: muted, fontSize: 9 },
    ],
  };
}

function buildMonogramTile({ primary, accent, white }: DocumentKitTokens, company: string): Column {
  // The foot covers the lowest 10 of the 58 points. The initials are drawn after the square and
  // lifted by 44, so they start 14 below its top edge; at a height of 26 they end at 40, and the
  // margin of 18 brings the stack back to 58.
  return {
    width: 58,
    stack: [
      {
        canvas: [
          { type: 'rect', x: 0, y: 0, w: 58, h: 58, r: 9, color: primary, lineWidth: 0 },
          { type: 'rect', x: 0, y: 48, w: 58, h: 10, r: 5, color: accent, lineWidth: 0 },
        ],
      },
      {
        text: buildCompanyMonogram(company),
        color: white,
        bold: true,
        fontSize: 22,
        alignment: 'center',
        margin: [0, -44, 0, 18] as Margins,
      },
    ],
  };
}
