/*
 * Builds the pdfmake definition of a landscape A4 document: title row, box of property facts,
 * tables of vertices and of sides, and a closing box with the signature. Theme, company name and
 * images are settled once and handed down to small builders that keep no state. What the tables
 * say comes from column descriptions whose print functions turn a row into text; the builders here
 * measure, wrap and style it. Background, header and footer are callbacks that pdfmake runs for
 * each page, drawing within the page margins.
 */
import type { Content, StyleDictionary, TDocumentDefinitions } from 'pdfmake/interfaces';
import { formatDateTime } from '../core/dates';
import { formatPlace, formatTextOrDash } from '../core/format/formatText';
import { formatCreaNumber } from '../core/format/registrationLabels';
import type { DocumentContext } from '../core/memorial/documentContext';
import { trimOrEmpty } from '../core/texts';
import {
  box,
  fitColumn,
  gridLines,
  headedStripes,
  headedTable,
  labelledValues,
  pairRows,
  rowLines,
  rule,
  tableLook,
} from '../print/blocks';
import { wrapLongWords } from '../print/measureText';
import {
  buildBackground,
  buildPageFooter,
  buildRunningHeader,
  createOrphanControl,
} from '../print/pageFurniture';
import { computeContentWidth, pageSizes } from '../print/paper';
import { type PlanTheme, type PlanThemeKey, resolvePlanTheme } from '../print/planThemes';
import {
  type DocumentRenderOptions,
  nameCompany,
  pickReportImages,
  technicalSupportNotice,
  unnamedCompany,
} from '../print/reportFacts';
import { buildSignatureColumns, describeSigner, type SignatureFacts } from '../print/signatureColumns';
import {
  type AnalyticColumn,
  listPropertyFacts,
  listVertexColumns,
  sideColumns,
} from './analyticTableContent';

/**
 * Side margin in points, shared by the page, the header and the footer so that their edges line
 * up. Landscape A4 is about 842 points wide, which leaves about 770 for the content.
 */
const margin = 36;
const contentWidth = computeContentWidth('landscape', margin);
/** A4, landscape, in points. */
export const analyticTablePage = { ...pageSizes.landscape, margin, contentWidth } as const;

const title = 'TABELA ANALÍTICA';
/**
 * Used by the cell styles and by the measuring of fitted columns. Different sizes in the two would
 * make those columns too narrow or too wide for their text.
 */
const cellSize = 7.8;
/** The same in every theme. */
const fixedColors = {
  white: '#ffffff',
  runningTitle: '#dfeef2',
  footerRule: '#d8dee9',
  factRules: '#e6edf1',
  tableRules: '#cdd7df',
};

/** The perimeter's vertices and sides with every figure that a reviewer checks, on landscape pages. */
export function buildAnalyticTableDocDefinition(
  context: DocumentContext,
  themeKey: PlanThemeKey,
  options: DocumentRenderOptions = {},
): TDocumentDefinitions {
  const { imovel, empresa } = context;
  const theme = resolvePlanTheme(themeKey, empresa.primaryColor, empresa.secondaryColor);
  const company = nameCompany(empresa, unnamedCompany);
  const images = pickReportImages(empresa, options);
  // Here a missing name is a dash, as in the box above the table.
  const signer = {
    ...describeSigner(imovel, company, images),
    name: formatTextOrDash(imovel.tecnico),
    isInformed: true,
  };
  return {
    pageSize: 'A4',
    pageOrientation: 'landscape',
    pageMargins: [margin, 46, margin, 46],
    language: 'pt-BR',
    info: { title: `Tabela Analítica — ${formatTextOrDash(imovel.nomeImovel)}`, author: company },
    defaultStyle: { font: 'Arial', fontSize: 9, color: theme.ink, lineHeight: 1.12 },
    styles: createStyles(theme),
    background: () => buildPageBands(theme),
    header: () => buildHeader(company),
    footer: (page, pageCount) => buildFooter(company, theme, page, pageCount),
    pageBreakBefore: createOrphanControl(),
    content: [
      buildTitleRow(context, company, images.logo, theme),
      buildPropertyBox(context, theme),
      buildHeading('Quadro de Coordenadas dos Vértices', theme),
      buildTable(listVertexColumns(context), context.vertices, theme),
      buildHeading('Quadro de Alinhamentos e Confrontações', theme),
      buildTable(sideColumns, context.segments, theme),
      buildClosing(signer, context.generatedAt, theme),
    ],
  };
}

function createStyles({ primary, ink, muted }: PlanTheme): StyleDictionary {
  return {
    h2: { fontSize: 11.5, bold: true, color: primary },
    th: { fontSize: 7.6, bold: true, color: fixedColors.white, alignment: 'center' },
    td: { fontSize: cellSize, color: ink },
    tdC: { fontSize: cellSize, bold: true, color: primary, alignment: 'center' },
    tdNum: { fontSize: cellSize, color: ink, alignment: 'right' },
    kvL: { fontSize: 7.2, bold: true, color: muted, noWrap: true },
    kvV: { fontSize: 9, color: ink },
  };
}

/** Never a letterhead: it is upright and would be squashed on this page. */
function buildPageBands({ primary, accent }: PlanTheme): Content {
  // The bands end at 30 + 2 = 32 points, 14 short of the 46-point top margin where the content
  // starts. A taller head needs a larger top margin, or the content would lie on it.
  const headHeight = 30;
  const bands = [
    { h: headHeight, color: primary },
    { y: headHeight, h: 2, color: accent },
  ];
  return buildBackground(undefined, bands, pageSizes.landscape);
}

function buildHeader(company: string): Content {
  return buildRunningHeader(
    { marginX: margin, top: 10, width: contentWidth },
    { text: company, size: 9, color: fixedColors.white },
    { text: title, size: 8, color: fixedColors.runningTitle },
  );
}

function buildFooter(company: string, { muted }: PlanTheme, page: number, pageCount: number): Content {
  const look = {
    marginX: margin,
    top: 4,
    width: contentWidth,
    rule: { thickness: 0.5, color: fixedColors.footerRule },
    gap: 3,
    color: muted,
    left: company,
    middle: technicalSupportNotice,
  };
  return buildPageFooter(look, page, pageCount);
}

/**
 * The outer columns are fixed and the title takes the rest: with a logo, 770 − 96 − 220 − 2 × 12
 * leaves about 430 points. Without one, the logo's column and its gap go to the title.
 */
function buildTitleRow(
  { imovel, empresa }: DocumentContext,
  company: string,
  logo: string | undefined,
  theme: PlanTheme,
): Content {
  const subtitle = `${formatTextOrDash(imovel.nomeImovel)}  ·  ${formatPlace(imovel)}`;
  // A registration made only of spaces counts as missing, and its line then holds a single space
  // instead of a formatted number.
  const crea = trimOrEmpty(empresa.creaEmpresa);
  return {
    margin: [0, 0, 0, 10],
    columnGap: 12,
    columns: [
      ...(logo ? [{ width: 96, image: logo, fit: [96, 44] as [number, number] }] : []),
      {
        width: '*',
        stack: [
          { text: title, color: theme.primary, fontSize: 18, bold: true },
          { text: wrapLongWords(subtitle), color: theme.muted, fontSize: 10, margin: [0, 2, 0, 0] },
        ],
      },
      {
        width: 220,
        alignment: 'right',
        stack: [
          { text: wrapLongWords(company), color: theme.ink, fontSize: 10, bold: true },
          { text: crea ? formatCreaNumber(crea) : ' ', color: theme.muted, fontSize: 8 },
        ],
      },
    ],
  };
}

/**
 * Three facts to a row, each a label and a value, need six column widths, so the 3 given to
 * pairRows and the list of widths must change together.
 */
function buildPropertyBox(context: DocumentContext, theme: PlanTheme): Content {
  return {
    margin: [0, 0, 0, 6],
    table: {
      dontBreakRows: true,
      widths: ['auto', '*', 'auto', '*', 'auto', '*'],
      body: pairRows(labelledValues(listPropertyFacts(context)), 3),
    },
    layout: tableLook([6, 3.4, 6, 3.4], {
      ...rowLines(0.3, fixedColors.factRules),
      // Rows count from 0, so the first, third and fifth are tinted; null leaves a row unfilled.
      fillColor: (row) => (row % 2 === 0 ? theme.softLite : null),
    }),
  };
}

/**
 * Title and rule are one unbreakable block, so no page ends between them. pdfmake passes
 * headlineLevel to the pageBreakBefore function, which can tell a heading by it.
 */
function buildHeading(text: string, theme: PlanTheme): Content {
  return {
    unbreakable: true,
    headlineLevel: 1,
    margin: [0, 12, 0, 6],
    stack: [{ text, style: 'h2' }, rule(contentWidth, 1, theme.accent, [0, 3, 0, 0])],
  };
}

/**
 * The type parameter ties columns to rows, so the compiler rejects vertex columns for segments.
 * Headings, cells and widths are mapped from the same array and therefore stay in the same order.
 */
function buildTable<Row>(columns: readonly AnalyticColumn<Row>[], rows: Row[], theme: PlanTheme): Content {
  // A width with upTo is fitted to the heading and the column's cells, with upTo as the limit; a
  // number or '*' passes through. Measuring in bold suits the headings and the tdC cells, which
  // are bold. A fitted column's print runs here and again for the cell, so both calls must give
  // the same text.
  const measureColumn = ({ title, width, print }: AnalyticColumn<Row>) =>
    typeof width === 'object'
      ? fitColumn([title, ...rows.map(print)], { size: cellSize, bold: true }, width.upTo)
      : width;
  return {
    table: headedTable(
      columns.map(({ title }) => ({ text: title, style: 'th' })),
      rows.map((row) => columns.map(({ style, print }) => ({ text: wrapLongWords(print(row)), style }))),
      columns.map(measureColumn),
    ),
    layout: tableLook([4, 3.2, 4, 3.2], {
      ...gridLines(0.3, fixedColors.tableRules),
      fillColor: headedStripes(theme.primary, theme.soft),
    }),
  };
}

function buildClosing(
  signer: SignatureFacts,
  generatedAt: string,
  { accent, ink, muted }: PlanTheme,
): Content {
  const columns = buildSignatureColumns(signer, {
    ink,
    muted,
    signatureFit: [200, 46],
    signingRoom: 36,
    line: { length: 240 },
    nameSize: 10.5,
    gap: 12,
    stamp: { fit: [130, 92], frameHeight: 88 },
  });
  // Unbreakable, so the signature stays on the same page as the notice and the time of generation.
  return {
    margin: [0, 8, 0, 0],
    unbreakable: true,
    ...box(
      {
        stack: [
          { text: technicalSupportNotice, color: ink, fontSize: 9, margin: [0, 0, 0, 6] },
          {
            text: `Gerado em ${formatDateTime(generatedAt)}.`,
            color: muted,
            fontSize: 8,
            margin: [0, 0, 0, 12],
          },
          columns,
        ],
      },
      [10, 10, 10, 12],
      { ...gridLines(1, accent), fillColor: fixedColors.white },
    ),
  };
}
