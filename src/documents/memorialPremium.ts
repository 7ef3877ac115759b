/*
 * Puts together the pdfmake definition of the themed memorial; rendering it is left to the caller.
 * `buildMemorialDocDefinition` settles the theme, company name, letterhead and coordinate system
 * once and hands them to one builder per section, each of which returns plain content objects. A
 * cover without margins comes first, then a second section with the summary, the property's facts,
 * the perimeter in words, the vertex and side tables and the closing. Both tables fit their
 * columns to the rows before they are drawn.
 */
import type { Content, Margins, TDocumentDefinitions } from 'pdfmake/interfaces';
import {
  nameDegreeColumns,
  readCoordinateSystem,
  type SurveySystem,
  surveyToLatLon,
} from '../core/coordinateSystem';
import {
  formatArea,
  formatCoordinate,
  formatDistance,
  formatLatitudeDms,
  formatLongitudeDms,
  formatPlace,
  formatTextOrDash,
  missingMark,
  replaceZoneWithFuso,
} from '../core/format';
import { describeThemedPerimeter, type TextRun } from '../core/memorialSentences';
import type {
  CompanyInfo,
  LatLon,
  MemorialModel,
  MemorialSegment,
  PropertyInfo,
  SurveyPoint,
} from '../core/records';
import { isEasting } from '../core/utmRanges';
import { getVertexLabel } from '../core/vertexNames';
import { declareVertexSources, formatHeight } from '../core/vertexSources';
import { type Run, wrapLongWords, wrapRuns } from '../print/blocks';
import { isImageDataUrl, technicalSupportNotice, unnamedCompany } from '../print/companyIdentity';
import { leaveLetterheadRoom } from '../print/pageUtils';
import { type PlanTheme, type PlanThemeKey, resolvePlanTheme } from '../print/planThemes';
import { describeSheetProjection, nameCompany } from '../print/reportFacts';
import { fitText } from '../print/sheetText';
import { buildClosing } from './memorialClosing';
import { buildMemorialCover } from './memorialCover';
import { buildCroqui } from './memorialCroqui';
import {
  buildCardRow,
  buildDataTable,
  buildSectionHeading,
  buildStyles,
  fitColumns,
  keepWithNext,
  type MemorialColumn,
  memorialPdfPage,
} from './memorialLook';

/** An image given here replaces the company's; an empty text leaves the document without one. */
export interface MemorialPdfOptions {
  /**
   * Lies behind the pages after the cover and decides their margins; the cover itself is built
   * from the company record alone.
   */
  timbreDataUrl?: string;
  assinaturaDataUrl?: string;
  carimboDataUrl?: string;
  /** A ready picture for the location sketch. */
  croquiDataUrl?: string;
  /** When the visual signature was made, as the text to print. */
  signedAt?: string;
}

/**
 * Passed on so that importers of this module can label a vertex just as the coordinate table does.
 */
export { getVertexLabel };

/**
 * The order of the second section's content is the printed order, while the builders below write
 * their section numbers (1 to 5) into their own headings. Moving, adding or dropping a section
 * therefore means renumbering those headings too.
 */
export function buildMemorialDocDefinition(
  model: MemorialModel,
  info: PropertyInfo,
  coordinateSystem: string,
  company: CompanyInfo | null | undefined,
  themeKey: PlanThemeKey,
  options: MemorialPdfOptions = {},
): TDocumentDefinitions {
  const theme = resolvePlanTheme(themeKey, company?.primaryColor, company?.secondaryColor);
  const companyName = nameCompany(company, unnamedCompany);
  const documentNumber = formatTextOrDash(info.numeroDocumento);
  // `??` falls back only on null or undefined. With `||`, a caller who passes an empty text to
  // leave the letterhead out would get the company's back. The signature and the stamp follow the
  // same rule further down.
  const letterhead = options.timbreDataUrl ?? company?.timbreA4DataUrl;
  // Read once, so that the summary and the coordinate table can't disagree about the system.
  const system = readCoordinateSystem(coordinateSystem);
  const { margin, marginTop, marginBottom } = memorialPdfPage;
  return {
    pageSize: 'A4',
    pageMargins: leaveLetterheadRoom([margin, marginTop, margin, marginBottom], letterhead),
    language: 'pt-BR',
    info: { title: `Memorial Descritivo — ${info.nomeImovel || 'Imóvel'}`, author: companyName },
    defaultStyle: { font: 'Arial', fontSize: 9.5, color: theme.ink, lineHeight: 1.15 },
    styles: buildStyles(theme),
    // A letterhead is stretched over the whole sheet and takes the place of the drawn header band.
    // Whatever `isImageDataUrl` turns down, a missing letterhead included, gets the band.
    background: () =>
      isImageDataUrl(letterhead)
        ? { image: letterhead, width: memorialPdfPage.width, height: memorialPdfPage.height }
        : buildHeaderBand(companyName, theme),
    // pdfmake calls this for a page once the layout is done, which is why the total number of
    // pages is known here.
    footer: (page, pageCount) => buildFooter(page, pageCount, companyName, documentNumber, theme),
    content: [
      {
        section: buildMemorialCover({ company, companyName, documentNumber, info }, theme),
        pageMargins: [0, 0, 0, 0],
        background: null as never,
        footer: null as never,
      },
      {
        section: [
          buildSummary(model, system, theme, options.croquiDataUrl),
          buildIdentification(info, theme),
          buildPerimeterDescription(model, info, theme),
          ...buildCoordinateBlocks(model, system, theme),
          buildSidesTable(model, theme),
          buildClosing(info, declareVertexSources(model), companyName, theme, {
            signature: options.assinaturaDataUrl ?? company?.assinaturaDataUrl,
            stamp: options.carimboDataUrl ?? company?.carimboDataUrl,
            signedAt: options.signedAt,
          }),
        ],
      },
    ],
  };
}

/**
 * Each piece is placed absolutely, measured from the sheet's corner, so the texts lie on top of
 * the band instead of below it. The title's column starts at 0 and is `width - margin` wide, so
 * right alignment ends it at the right margin.
 */
function buildHeaderBand(companyName: string, theme: PlanTheme): Content {
  const { width, margin } = memorialPdfPage;
  const title = 'MEMORIAL DESCRITIVO';
  // Keeps 150 points free for the title at the right. The name may not wrap, so its font size has
  // to give way when it is long.
  const nameWidth = width - 2 * margin - 150;
  return {
    stack: [
      {
        canvas: [
          { type: 'rect', x: 0, y: 0, w: width, h: 30, color: theme.primary, lineWidth: 0 },
          { type: 'rect', x: 0, y: 30, w: width, h: 2, color: theme.accent, lineWidth: 0 },
        ],
        absolutePosition: { x: 0, y: 0 },
      },
      {
        text: companyName,
        color: '#ffffff',
        bold: true,
        fontSize: fitText(companyName, nameWidth, { size: 9, bold: true }).size,
        noWrap: true,
        absolutePosition: { x: margin, y: 9 },
      },
      {
        columns: [
          {
            width: width - margin,
            text: title,
            alignment: 'right',
            color: '#dfeef2',
            fontSize: 8,
            characterSpacing: 1,
          },
        ],
        absolutePosition: { x: 0, y: 9 },
      },
    ],
  };
}

function buildFooter(
  page: number,
  pageCount: number,
  companyName: string,
  documentNumber: string,
  theme: PlanTheme,
): Content {
  // The two outer columns share equally what the notice leaves over, which keeps the notice in the
  // middle of the page whatever the lengths at its sides.
  const { margin, contentWidth } = memorialPdfPage;
  const owner = `${companyName}  ·  Doc. ${documentNumber}`;
  return {
    margin: [margin, 6, margin, 0],
    stack: [
      {
        canvas: [
          { type: 'line', x1: 0, y1: 0, x2: contentWidth, y2: 0, lineWidth: 0.5, lineColor: '#d8dee9' },
        ],
      },
      {
        margin: [0, 3, 0, 0],
        columns: [
          {
            width: '*',
            text: owner,
            fontSize: fitText(owner, 130, { size: 7.5 }, 3).size,
            color: theme.muted,
          },
          {
            width: 'auto',
            text: technicalSupportNotice,
            fontSize: 7,
            italics: true,
            color: theme.muted,
            alignment: 'center',
            noWrap: true,
          },
          {
            width: '*',
            text: `Pág. ${page} de ${pageCount}`,
            fontSize: 7.5,
            color: theme.muted,
            alignment: 'right',
          },
        ],
        columnGap: 6,
      },
    ],
  };
}

function buildSummary(
  model: MemorialModel,
  system: SurveySystem,
  theme: PlanTheme,
  croquiDataUrl?: string,
): Content {
  // `utm` can be missing, and the card for zone and central meridian then prints the missing mark.
  const { utm, scaleFactor, convergence } = describeSheetProjection(system.text, model.centroid);
  // Each inner list is one row of cards. In the system's text a slash and the blanks around it
  // become a middle dot, so "A / B" prints as "A · B"; a text that ends up empty prints the
  // missing mark.
  const rows: [string, string][][] = [
    [
      ['Área', formatArea(model.area)],
      ['Perímetro', formatDistance(model.perimeter)],
      ['Nº de vértices', String(model.vertices.length)],
    ],
    [
      ['Sistema', replaceZoneWithFuso(system.text).replace(/\s*\/\s*/g, ' · ') || missingMark],
      ['Fuso / MC', utm ? `${utm.zone} · ${utm.meridian}°` : missingMark],
    ],
    [
      ['Fator K', scaleFactor],
      ['Convergência γ', convergence],
    ],
  ];
  // What is left beside the sketch: 12 is the `columnGap` below and 188 the sketch's column. The
  // three numbers have to change together, or the cards overlap the sketch or fall short of it.
  const cardsWidth = memorialPdfPage.contentWidth - 12 - 188;
  return {
    stack: [
      buildSectionHeading(1, 'Resumo Técnico', theme),
      {
        columns: [
          { width: cardsWidth, stack: rows.map((cards) => buildCardRow(cards, cardsWidth, theme)) },
          { width: 188, stack: [buildCroqui(model, 188, 176, theme, croquiDataUrl)] },
        ],
        columnGap: 12,
      },
    ],
  };
}

function buildIdentification(info: PropertyInfo, theme: PlanTheme): Content {
  // One entry is one table row with two facts side by side: label, value, label, value. Blank
  // values still get their row and print a dash.
  const pairs: [string, string | undefined, string, string | undefined][] = [
    ['Imóvel', info.nomeImovel, 'Proprietário/Contratante', info.proprietario],
    ['CPF/CNPJ', info.cpfCnpj, 'Matrícula', info.matricula],
    ['Município/UF', formatPlace(info), 'Comarca', info.comarca],
    ['Código INCRA', info.codigoIncra, 'Tipo de serviço', info.tipoServico],
  ];
  return {
    unbreakable: true,
    stack: [
      buildSectionHeading(2, 'Identificação do Imóvel', theme),
      {
        table: {
          widths: ['auto', '*', 'auto', '*'],
          body: pairs.map(([label, value, otherLabel, otherValue]) => [
            { text: label, style: 'kvL', noWrap: true },
            { text: wrapLongWords(formatTextOrDash(value)), style: 'kvV' },
            { text: otherLabel, style: 'kvL', noWrap: true },
            { text: wrapLongWords(formatTextOrDash(otherValue)), style: 'kvV' },
          ]),
        },
        layout: {
          hLineWidth: (line) => (line === 0 ? 0 : 0.3),
          vLineWidth: () => 0,
          hLineColor: () => '#e6edf1',
          // Without padding in the first column the labels start at the same left edge as the
          // heading.
          paddingLeft: (column) => (column === 0 ? 0 : 6),
          paddingRight: () => 0,
          paddingTop: () => 4,
          paddingBottom: () => 4,
        },
      },
    ],
  };
}

function buildPerimeterDescription(model: MemorialModel, info: PropertyInfo, theme: PlanTheme): Content {
  // `flatMap` is needed because one run can come back from `styleRun` as several.
  const paragraphs = describeThemedPerimeter(model, info).map((runs) =>
    runs.flatMap((run) => styleRun(run, theme)),
  );
  // The paragraphs are rows of a one-column table, which gives them a common tinted ground.
  // `dontBreakRows` keeps a sentence whole, so pages end between sentences. Without any paragraph
  // a single empty row stands in, since the table needs one to draw.
  return {
    stack: [
      ...keepWithNext(buildSectionHeading(3, 'Descrição do Perímetro', theme), 70),
      {
        table: {
          widths: ['*'],
          dontBreakRows: true,
          body: paragraphs.length > 0 ? paragraphs.map((text) => [{ text, style: 'para' }]) : [['']],
        },
        layout: {
          fillColor: theme.softLite,
          hLineWidth: () => 0,
          vLineWidth: (line) => (line === 0 ? 3 : 0),
          vLineColor: () => theme.accent,
          paddingLeft: () => 13,
          paddingRight: () => 14,
          // The gap of six points between two sentences is split between their rows, so that a page can end there.
          paddingTop: (row) => (row === 0 ? 10 : 3),
          paddingBottom: (row) => (row >= paragraphs.length - 1 ? 12 : 3),
        },
      },
    ],
  };
}

function styleRun({ text, role }: TextRun, theme: PlanTheme): Run[] {
  // A code such as "DMW7-M-0102" broken after a hyphen would read as another one.
  if (role === 'vertex') return [{ text, bold: true, color: theme.primary, noWrap: true }];
  // A number must not be parted from its sign or unit at a line's end.
  if (role === 'coordinate') return [{ text, noWrap: true }];
  // Names of neighbours can be long, so they go through `wrapRuns`, which may return several bold
  // runs; other text stays one plain run.
  return role === 'neighbour' ? wrapRuns(text, { bold: true }) : [{ text }];
}

/**
 * Blocks are unbreakable, so this number has to stay low enough for a block with its heading to
 * fit on one page.
 */
const largestCoordinateBlock = 14;

/**
 * Everything a column prints is merged into one row, so that `print` needs no second source.
 */
type CoordinateRow = SurveyPoint & LatLon & { label: string };

/** A survey that isn't placed in the world, on a total station's own grid, has no degrees. */
const listCoordinateColumns = (system: SurveySystem, isPlaced: boolean): MemorialColumn<CoordinateRow>[] => {
  // The headings of the degree columns depend on the coordinate system's text.
  const [latitude, longitude] = nameDegreeColumns(system.text);
  return [
    { title: 'Vért.', width: { from: 26, upTo: 110 }, style: 'tdC', print: ({ label }) => label },
    { title: 'E (m)', width: 70, style: 'tdNum', print: ({ e }) => formatCoordinate(e) },
    { title: 'N (m)', width: 74, style: 'tdNum', print: ({ n }) => formatCoordinate(n) },
    { title: 'Alt (m)', width: 38, style: 'tdNum', print: (row) => formatHeight(row) },
    {
      title: latitude,
      width: '*',
      style: 'tdNum',
      // The degrees are worked out for every vertex all the same; this flag decides whether they
      // are shown.
      print: ({ lat }) => (isPlaced ? formatLatitudeDms(lat) : missingMark),
    },
    {
      title: longitude,
      width: '*',
      style: 'tdNum',
      print: ({ lon }) => (isPlaced ? formatLongitudeDms(lon) : missingMark),
    },
  ];
};

/**
 * Whether the survey is placed is judged once, by the centroid's easting, so the degree columns
 * are either filled for all vertices or for none.
 */
function buildCoordinateBlocks(model: MemorialModel, system: SurveySystem, theme: PlanTheme): Content[] {
  // Later spreads win: the label found by `getVertexLabel` replaces the one the vertex carries.
  const rows = model.vertices.map((vertex, i) => ({
    ...vertex,
    ...surveyToLatLon(vertex, system),
    label: getVertexLabel(model, i),
  }));
  // Fitted to all rows before they are split, so that every block has the same column widths.
  const columns = fitColumns(listCoordinateColumns(system, isEasting(model.centroid.e)), rows);
  return splitBalanced(rows, largestCoordinateBlock).map((block, i) => ({
    unbreakable: true,
    stack: [
      i === 0
        ? buildSectionHeading(4, 'Quadro de Coordenadas dos Vértices', theme)
        : { text: 'Quadro de Coordenadas — continuação', style: 'cont', margin: [0, 12, 0, 9] as Margins },
      buildDataTable(columns, block, theme),
    ],
  }));
}

/** As few blocks as the largest size allows, of nearly equal length. */
function splitBalanced<T>(rows: T[], largest: number): T[][] {
  // For 15 rows and a largest size of 14 this gives 2 blocks of at most 8, so 8 + 7 instead of 14
  // + 1. With no rows the size is 0, but the loop below doesn't start and the result is empty.
  const size = Math.ceil(rows.length / Math.max(1, Math.ceil(rows.length / largest)));
  const blocks: T[][] = [];
  for (let start = 0; start < rows.length; start += size) blocks.push(rows.slice(start, start + size));
  return blocks;
}

const sideColumns: MemorialColumn<MemorialSegment>[] = [
  {
    title: 'Segmento',
    width: { from: 40, upTo: 200 },
    style: 'tdC',
    // Labels may hold hyphens themselves, so an en dash between blanks parts the two.
    print: ({ fromLabel, toLabel }) => `${fromLabel} – ${toLabel}`,
  },
  { title: 'Azimute', width: 'auto', style: 'tdNum', print: ({ azimuthDMS }) => azimuthDMS },
  { title: 'Distância', width: 'auto', style: 'tdNum', print: ({ distance }) => formatDistance(distance) },
  {
    title: 'Confrontante',
    width: '*',
    style: 'td',
    print: ({ confrontante }) => formatTextOrDash(confrontante),
  },
];

/**
 * Unlike the coordinate table, this one isn't cut into unbreakable blocks and may run on over a
 * page's end; `keepWithNext` is there for the heading.
 */
function buildSidesTable({ segments }: MemorialModel, theme: PlanTheme): Content {
  return {
    stack: [
      ...keepWithNext(buildSectionHeading(5, 'Quadro de Confrontações e Alinhamentos', theme), 60),
      buildDataTable(fitColumns(sideColumns, segments), segments, theme),
    ],
  };
}
