/*
 * Turns a theme into what a technical report is laid out with: colours, measures, named styles and
 * functions that return pdfmake nodes. `createReportKit` does this in one closure, so its blocks
 * share colours and content width without being passed them. The cover header and the signature
 * block are separate functions that receive the theme itself rather than the merged colours, and
 * they read the hero size and white from the module's constants. Header band, background and
 * footer yield functions, to be run when the pages are laid out.
 */
import type { Column, Content, Margins, Style, StyleDictionary, TableCell } from 'pdfmake/interfaces';
import { formatTextOrDash } from '../core/format';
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
  wrapLongWords,
} from '../print/blocks';
import {
  buildBackground,
  buildPageFooter,
  buildRunningHeader,
  computeContentWidth,
  createOrphanControl,
} from '../print/pageUtils';
import type { PlanTheme } from '../print/planThemes';
import { buildSignatureColumns, describeTechnician, listCredentials } from '../print/signatureColumns';

/** In points, like every size of a kit. */
export const reportKitGrid = { marginX: 42, marginTop: 52, marginBottom: 48 } as const;
/**
 * The running header and the footer take this width together with `marginX`, so it has to be
 * derived from that same margin for them to line up with the body.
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
/**
 * `white` and `onDark` hold the same value but serve different ends: one fills the signature box,
 * the other colours text on filled areas. Changing one leaves the other as it is.
 */
export const reportKitNeutrals = {
  white: '#ffffff',
  hairline: '#dbe6ea',
  onDark: '#ffffff',
  onDarkSub: '#cfeaf1',
} as const;
export const reportKitStatusColors = { warn: '#b45309', danger: '#b91c1c', ok: '#15803d' } as const;

interface CoverHeaderFacts {
  eyebrow: string;
  title: string;
  subtitle?: string;
  caption?: string;
  /** Stands beside the titles. */
  right?: Column;
}

/**
 * The title, both images and `signedAt` may be missing; they are then handed on as undefined, with
 * no default set here.
 */
interface ReportSignatureFacts {
  declaration: string;
  dateLine: string;
  empresa: string;
  tecnico: string;
  tituloTecnico?: string;
  crea: string;
  art: string;
  assinaturaDataUrl?: string;
  carimboDataUrl?: string;
  signedAt?: string;
}

/**
 * Derived from what the function returns, so a block added or changed there changes this type as
 * well.
 */
export type ReportKit = ReturnType<typeof createReportKit>;

/** The look and the blocks of a technical report in the colours of a theme. */
export function createReportKit(theme: PlanTheme) {
  const { primary, accent, ink, muted, soft, softLite } = theme;
  // Only the first six follow the theme. The neutrals and status colours are the same in each kit,
  // so a warning looks alike in all themes.
  const colors = {
    primary,
    accent,
    ink,
    muted,
    soft,
    softLite,
    ...reportKitNeutrals,
    ...reportKitStatusColors,
  };
  const type = reportKitTypeScale;
  const space = reportKitSpacing;
  const { marginX, marginTop, marginBottom } = reportKitGrid;
  const contentWidth = reportKitContentWidth;

  // `satisfies` checks the entries against pdfmake's dictionary but keeps the exact keys in
  // `ReportKit`; a type annotation would widen them to any string.
  const styles = {
    h1: { fontSize: type.h1, bold: true, color: primary },
    h2: { fontSize: type.h2, bold: true, color: primary },
    th: { fontSize: type.th, bold: true, color: colors.onDark },
    td: { fontSize: type.td, color: ink },
    tdC: { fontSize: type.td, bold: true, color: primary, alignment: 'center' },
    tdNum: { fontSize: type.td, color: ink, alignment: 'right' },
    kvL: { fontSize: type.label, bold: true, color: muted, characterSpacing: 0.3 },
    kvV: { fontSize: type.value, color: ink },
    // Justified lines would open gaps after the hyphens and slashes inside words.
    para: { fontSize: type.body, color: ink, alignment: 'left', lineHeight: 1.3, margin: [0, 0, 0, 1] },
    decl: { fontSize: 9.2, color: ink, alignment: 'left', lineHeight: 1.36 },
    eyebrow: { fontSize: type.eyebrow, bold: true, color: muted, characterSpacing: 2.4 },
  } satisfies StyleDictionary;

  // Shared by `warningBox` and `noteBox`, which differ only in the bar's colour. `barred` has to
  // be spread after `ruledAcross`, so that the bar wins where both set the same layout key.
  const callout = (barColor: string, text: string): Content => ({
    margin: [0, 2, 0, 0],
    ...box({ text, color: ink, fontSize: 8.8, lineHeight: 1.3 }, [11, 8, 11, 8], {
      ...ruledAcross(0.5, colors.hairline),
      ...barred(3, barColor),
      fillColor: softLite,
    }),
  });

  // The margins need the cast to a tuple: the literal alone would be inferred as `number[]`, which
  // pdfmake's margin type does not accept.
  return {
    colors,
    grid: { ...reportKitGrid, contentWidth },
    pageMargins: [marginX, marginTop, marginX, marginBottom] as [number, number, number, number],
    type,
    space,
    styles,
    defaultStyle: { font: 'Arial', fontSize: type.body, color: ink, lineHeight: 1.18 } satisfies Style,

    // The number's column is 22 wide and the gap 9, which makes the 31 taken off the content width
    // for the rule. Change one of them without the 31 and the rule no longer ends at the right
    // margin. `headlineLevel` is what a page-break callback can recognise a header by, and an
    // empty `id` adds no key.
    sectionHeader: (number: string, title: string, id?: string): Content => ({
      ...(id && { id }),
      unbreakable: true,
      headlineLevel: 1,
      margin: [0, 8, 0, 5],
      columnGap: 9,
      columns: [
        {
          width: 22,
          ...box(
            { text: number, color: colors.onDark, bold: true, fontSize: 11, alignment: 'center' },
            [0, 3, 0, 3],
            {
              fillColor: primary,
            },
          ),
        },
        {
          width: '*',
          margin: [0, 1.5, 0, 0],
          stack: [{ text: title, style: 'h2' }, rule(contentWidth - 31, 1, accent, [0, 5, 0, 0])],
        },
      ],
    }),

    labelValue: (label: string, value: string): TableCell[] =>
      pairCells([{ label, value: formatTextOrDash(value) }]),

    // Each pair takes two columns, a fixed label and a flexible value: `perRow` 3 gives [108, '*',
    // 108, '*', 108, '*']. The same `perRow` goes to `pairRows`, so that cells and widths agree.
    // The options may be left out altogether.
    infoTable: (items: LabelledValue[], { perRow = 2, labelWidth = 108 } = {}): Content => ({
      table: {
        dontBreakRows: true,
        widths: Array.from({ length: perRow }, () => [labelWidth, '*']).flat(),
        body: pairRows(
          items.map(({ label, value }) => ({ label, value: formatTextOrDash(value) })),
          perRow,
        ),
      },
      layout: tableLook([9, 3.6, 9, 3.6], {
        ...ruledAcross(0.5, colors.hairline),
        // Counts from the first pair of the table, as there is no head: rows 0 and 2 are tinted,
        // row 1 is not.
        fillColor: (row) => (row % 2 === 0 ? softLite : null),
      }),
    }),

    // The head must stay the first row of the body, because `headerRows` repeats that row on each
    // page the table reaches. `keepWithHeaderRows` keeps the first data row next to it, so a head
    // is not left alone at the foot of a page, and `dontBreakRows` moves a row to the next page
    // whole. Each row needs as many cells as `widths` has entries.
    dataTable: (head: string[], rows: TableCell[][], widths: (number | '*' | 'auto')[]): Content => ({
      table: {
        headerRows: 1,
        keepWithHeaderRows: 1,
        dontBreakRows: true,
        widths,
        body: [head.map((text): TableCell => ({ text, style: 'th' })), ...rows],
      },
      layout: tableLook([7, 4, 7, 4], {
        ...ruled(0.5, colors.hairline),
        // Row 0 must be tested first: it is even too, and would otherwise get the stripe's tint
        // behind its white text. Row 1 then has no fill, row 2 is tinted and row 3 is not.
        fillColor: (row) => (row === 0 ? primary : row % 2 === 0 ? softLite : null),
      }),
    }),

    // The text colours are fixed and light, so the caller's fill has to be dark enough to carry
    // them. An empty subtitle adds no line.
    badgePanel: (fillColor: string, title: string, subtitle?: string): Content => ({
      unbreakable: true,
      margin: [0, 12, 0, 0],
      ...box(
        {
          stack: [
            { text: title, color: colors.onDark, bold: true, fontSize: 12 },
            ...(subtitle
              ? [{ text: subtitle, color: '#eaf6f9', fontSize: 8, margin: [0, 2, 0, 0] as Margins }]
              : []),
          ],
        },
        [12, 9, 12, 9],
        { fillColor },
      ),
    }),

    bandTitle: (text: string): Content =>
      box({ text, color: colors.onDark, bold: true, fontSize: 8.4, characterSpacing: 1 }, [9, 4, 9, 4], {
        fillColor: primary,
      }),

    warningBox: (text: string) => callout(colors.warn, text),
    // The bar follows the theme's accent, whereas that of a warning is a fixed status colour.
    noteBox: (text: string) => callout(accent, text),

    premiumCoverHeader: (facts: CoverHeaderFacts) => buildCoverHeader(facts, theme),

    // The outer call takes the texts while the document is being written. The inner one has no
    // parameters, so the band is the same wherever it is drawn.
    headerBand: (left: string, right: string) => (): Content =>
      buildRunningHeader(
        marginX,
        12,
        contentWidth,
        { text: left, size: 9.5, color: colors.onDark },
        { text: right, size: 8, color: colors.onDarkSub, letterSpacing: 1.6 },
      ),

    // The primary band is 36 high and the accent strip covers 36 to 39. With body text starting at
    // the top margin of 52, 13 points stay clear; the two 36s must change together.
    background: () => (): Content =>
      buildBackground(undefined, [
        { h: 36, color: primary },
        { y: 36, h: 3, color: accent },
      ]),

    // The texts 'A' and 'B' are printed as one, 'A  ·  B', on the left, since the middle holds a
    // fixed sentence. Only the page number and count differ from one call of the inner function to
    // the next.
    footer:
      (left: string, right: string) =>
      (page: number, pageCount: number): Content =>
        buildPageFooter(
          {
            marginX,
            top: 6,
            width: contentWidth,
            rule: { thickness: 0.5, color: colors.hairline },
            gap: 4,
            color: muted,
            size: type.footer,
            left: `${left}  ·  ${right}`,
            middle: 'Apoio ao responsável técnico, sujeito à conferência.',
          },
          page,
          pageCount,
        ),

    signatureBlock: (facts: ReportSignatureFacts) => buildSignatureBlock(facts, theme),

    // With no argument the orphan control still receives an array, an empty one.
    pageBreakBefore: (forceNewPageIds: string[] = []) => createOrphanControl({ forceNewPageIds }),
  };
}

function buildCoverHeader(
  { eyebrow, title, subtitle, caption, right }: CoverHeaderFacts,
  { primary, accent, ink, muted, softLite }: PlanTheme,
): Content {
  // The titles take the width that `right` leaves; without it no second column is added and they
  // fill the row. Subtitle and caption are dropped when empty, which also saves their margins.
  // Both pass through `wrapLongWords`, while eyebrow and title are printed as given.
  return {
    margin: [0, 0, 0, 9],
    ...box(
      {
        columnGap: 14,
        columns: [
          {
            width: '*',
            stack: [
              { text: eyebrow, style: 'eyebrow' },
              {
                text: title,
                color: primary,
                fontSize: reportKitTypeScale.hero,
                bold: true,
                margin: [0, 2, 0, 2],
              },
              ...(subtitle
                ? [{ text: wrapLongWords(subtitle), color: ink, fontSize: 12.5, bold: true }]
                : []),
              ...(caption
                ? [
                    {
                      text: wrapLongWords(caption),
                      color: muted,
                      fontSize: 9.5,
                      margin: [0, 1, 0, 0] as Margins,
                    },
                  ]
                : []),
            ],
          },
          ...(right ? [right] : []),
        ],
      },
      [16, 10, 16, 10],
      { ...barred(4, accent), fillColor: softLite },
    ),
  };
}

/**
 * Translates the facts into the names `buildSignatureColumns` takes: `assinaturaDataUrl` becomes
 * `signature`, `carimboDataUrl` becomes `stamp` and `empresa` becomes `company`.
 */
function buildSignatureBlock(facts: ReportSignatureFacts, { accent, ink, muted }: PlanTheme): Content {
  // The date and the signature columns share an unbreakable stack, so a page cannot end between
  // them; the declaration is outside it. The stamp's column is 156 wide, which holds both an image
  // fitted to 140 and the empty frame of 136.
  return {
    margin: [0, 2, 0, 0],
    ...box(
      {
        stack: [
          { text: facts.declaration, style: 'decl', margin: [0, 0, 0, 16] },
          {
            unbreakable: true,
            stack: [
              {
                text: facts.dateLine,
                alignment: 'right',
                color: muted,
                fontSize: 9.5,
                margin: [0, 0, 6, 16],
              },
              buildSignatureColumns(
                {
                  ...describeTechnician(facts.tecnico, facts.tituloTecnico),
                  credentials: listCredentials(facts.crea, facts.art).join('     ·     '),
                  company: facts.empresa,
                  signature: facts.assinaturaDataUrl,
                  stamp: facts.carimboDataUrl,
                  signedAt: facts.signedAt,
                },
                {
                  ink,
                  muted,
                  signatureFit: [210, 52],
                  signingRoom: 40,
                  line: { length: 210 },
                  nameSize: 11.5,
                  nameAbove: 6,
                  companyAbove: 3,
                  gap: 16,
                  stamp: {
                    width: 156,
                    fit: [140, 88],
                    frame: { width: 136, height: 60, radius: 8, thickness: 0.9 },
                    hint: 'Espaço reservado para carimbo e',
                  },
                },
              ),
            ],
          },
        ],
      },
      [16, 16, 16, 18],
      { ...ruled(1, accent), fillColor: reportKitNeutrals.white },
    ),
  };
}
