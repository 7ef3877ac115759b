import type { Content, Margins, TableCell, TDocumentDefinitions } from 'pdfmake/interfaces';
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
  signingPlace,
} from '../core/format';
import { describeThemedPerimeter, type TextRun } from '../core/memorialSentences';
import type { CompanyInfo, MemorialModel, MemorialSegment, PropertyInfo } from '../core/records';
import { isEasting } from '../core/utmCoordinates';
import { declareVertexSources, formatHeight } from '../core/vertexSources';
import { codeRuns, fitColumn, type Run, room, wrapLongWords, wrapRuns } from '../print/blocks';
import { isImageDataUrl, technicalSupportNotice, unnamedCompany } from '../print/companyIdentity';
import { leaveLetterheadRoom } from '../print/pageUtils';
import { type PlanTheme, type PlanThemeKey, resolvePlanTheme } from '../print/planThemes';
import { describeSheetProjection } from '../print/reportFacts';
import { fitText } from '../print/sheetText';
import { buildMemorialCover } from './memorialCover';
import { buildCroqui } from './memorialCroqui';
import {
  buildCardRow,
  buildDataTableLayout,
  buildSectionHeading,
  buildStyles,
  keepWithNext,
  memorialPdfPage,
} from './memorialLook';

/** An image given here replaces the company's; an empty text leaves the document without one. */
export interface MemorialPdfOptions {
  timbreDataUrl?: string;
  assinaturaDataUrl?: string;
  carimboDataUrl?: string;
  /** A ready picture for the location sketch. */
  croquiDataUrl?: string;
  /** When the visual signature was made, as the text to print. */
  signedAt?: string;
}

export function getVertexLabel(model: MemorialModel, index: number): string {
  return model.segments[index]?.fromLabel || `P${index + 1}`;
}

export function buildMemorialDocDefinition(
  model: MemorialModel,
  info: PropertyInfo,
  coordinateSystem: string,
  company: CompanyInfo | null | undefined,
  themeKey: PlanThemeKey,
  options: MemorialPdfOptions = {},
): TDocumentDefinitions {
  const theme = resolvePlanTheme(themeKey, company?.primaryColor, company?.secondaryColor);
  const companyName = company?.nomeEmpresa || unnamedCompany;
  const documentNumber = formatTextOrDash(info.numeroDocumento);
  const letterhead = options.timbreDataUrl ?? company?.timbreA4DataUrl;
  const system = readCoordinateSystem(coordinateSystem);
  const { margin, marginTop, marginBottom } = memorialPdfPage;
  return {
    pageSize: 'A4',
    pageMargins: leaveLetterheadRoom([margin, marginTop, margin, marginBottom], letterhead),
    language: 'pt-BR',
    info: { title: `Memorial Descritivo — ${info.nomeImovel || 'Imóvel'}`, author: companyName },
    defaultStyle: { font: 'Arial', fontSize: 9.5, color: theme.ink, lineHeight: 1.15 },
    styles: buildStyles(theme),
    background: () =>
      isImageDataUrl(letterhead)
        ? { image: letterhead, width: memorialPdfPage.width, height: memorialPdfPage.height }
        : buildHeaderBand(companyName, theme),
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

function buildHeaderBand(companyName: string, theme: PlanTheme): Content {
  const { width, margin } = memorialPdfPage;
  const title = 'MEMORIAL DESCRITIVO';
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
  const { utm, scaleFactor, convergence } = describeSheetProjection(system.text, model.centroid);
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
  const paragraphs = describeThemedPerimeter(model, info).map((runs) =>
    runs.flatMap((run) => styleRun(run, theme)),
  );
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
  if (role === 'coordinate') return [{ text, noWrap: true }];
  return role === 'neighbour' ? wrapRuns(text, { bold: true }) : [{ text }];
}

/** Of the tables' names for vertices and sides, in the style `tdC`. */
const codeFont = { size: 8, bold: true };

const largestCoordinateBlock = 14;

function buildCoordinateBlocks(model: MemorialModel, system: SurveySystem, theme: PlanTheme): Content[] {
  const isPlaced = isEasting(model.centroid.e);
  const rows = model.vertices.map((vertex, i): TableCell[] => {
    const { lat, lon } = surveyToLatLon(vertex, system);
    return [
      { text: getVertexLabel(model, i), style: 'tdC' },
      { text: formatCoordinate(vertex.e), style: 'tdNum' },
      { text: formatCoordinate(vertex.n), style: 'tdNum' },
      { text: formatHeight(vertex), style: 'tdNum' },
      { text: isPlaced ? formatLatitudeDms(lat) : missingMark, style: 'tdNum' },
      { text: isPlaced ? formatLongitudeDms(lon) : missingMark, style: 'tdNum' },
    ];
  });
  const labels = model.vertices.map((_, i) => getVertexLabel(model, i));
  const labelWidth = Math.max(26, fitColumn(labels, codeFont, 110));
  return splitBalanced(rows, largestCoordinateBlock).map((block, i) => ({
    unbreakable: true,
    stack: [
      i === 0
        ? buildSectionHeading(4, 'Quadro de Coordenadas dos Vértices', theme)
        : { text: 'Quadro de Coordenadas — continuação', style: 'cont', margin: [0, 12, 0, 9] as Margins },
      {
        table: {
          headerRows: 1,
          dontBreakRows: true,
          widths: [labelWidth, 70, 74, 38, '*', '*'],
          body: [
            headerRow('Vért.', 'E (m)', 'N (m)', 'Alt (m)', ...nameDegreeColumns(system.text)),
            ...block,
          ],
        },
        layout: buildDataTableLayout(theme),
      },
    ],
  }));
}

/** As few blocks as the largest size allows, of nearly equal length. */
function splitBalanced<T>(rows: T[], largest: number): T[][] {
  const size = Math.ceil(rows.length / Math.max(1, Math.ceil(rows.length / largest)));
  const blocks: T[][] = [];
  for (let start = 0; start < rows.length; start += size) blocks.push(rows.slice(start, start + size));
  return blocks;
}

function headerRow(...titles: string[]): TableCell[] {
  return titles.map((text) => ({ text, style: 'th', alignment: 'center' }));
}

function buildSidesTable(model: MemorialModel, theme: PlanTheme): Content {
  const nameSide = ({ fromLabel, toLabel }: MemorialSegment) => `${fromLabel} – ${toLabel}`;
  return {
    stack: [
      ...keepWithNext(buildSectionHeading(5, 'Quadro de Confrontações e Alinhamentos', theme), 60),
      {
        table: {
          headerRows: 1,
          keepWithHeaderRows: 1,
          dontBreakRows: true,
          widths: [Math.max(40, fitColumn(model.segments.map(nameSide), codeFont, 200)), 'auto', 'auto', '*'],
          body: [
            headerRow('Segmento', 'Azimute', 'Distância', 'Confrontante'),
            ...model.segments.map((segment): TableCell[] => [
              { text: nameSide(segment), style: 'tdC' },
              { text: segment.azimuthDMS, style: 'tdNum' },
              { text: formatDistance(segment.distance), style: 'tdNum' },
              { text: wrapLongWords(formatTextOrDash(segment.confrontante)), style: 'td' },
            ]),
          ],
        },
        layout: buildDataTableLayout(theme),
      },
    ],
  };
}

interface ClosingImages {
  signature?: string;
  stamp?: string;
  signedAt?: string;
}

function buildClosing(
  info: PropertyInfo,
  declaration: string,
  companyName: string,
  theme: PlanTheme,
  images: ClosingImages,
): Content {
  return {
    unbreakable: true,
    stack: [
      buildSectionHeading(6, 'Encerramento e Responsabilidade Técnica', theme),
      {
        margin: [0, 6, 0, 0],
        table: {
          widths: ['*'],
          body: [
            [
              {
                stack: [
                  {
                    text: codeRuns(`${declaration} ${technicalSupportNotice}`),
                    style: 'decl',
                    margin: [0, 0, 0, 14],
                  },
                  {
                    text: `${signingPlace(info)}, ${info.dataLaudo || '______'}`,
                    alignment: 'right',
                    color: theme.muted,
                    fontSize: 9.5,
                    margin: [0, 0, 4, 12],
                  },
                  {
                    columns: [
                      {
                        width: signatureWidth,
                        stack: buildSignature(info, companyName, theme, images),
                        alignment: 'center',
                      },
                      { width: '*', text: '' },
                      { width: 150, stack: buildStamp(images.stamp, theme) },
                    ],
                    columnGap: 10,
                  },
                ],
              },
            ],
          ],
        },
        layout: {
          fillColor: '#ffffff',
          hLineWidth: () => 1,
          vLineWidth: () => 1,
          hLineColor: () => theme.accent,
          vLineColor: () => theme.accent,
          paddingLeft: () => 10,
          paddingRight: () => 10,
          paddingTop: () => 12,
          paddingBottom: () => 14,
        },
      },
    ],
  };
}

/** The signature's line is 220 points long and centred in this width, like everything around it. */
const signatureWidth = 290;

function buildSignature(
  info: PropertyInfo,
  companyName: string,
  theme: PlanTheme,
  { signature, signedAt }: ClosingImages,
): Content[] {
  const signed = isImageDataUrl(signature);
  const registrations = `CREA/CFT: ${formatTextOrDash(info.crea)}    ·    ART/TRT: ${formatTextOrDash(info.art)}`;
  return [
    signed ? { image: signature, fit: [200, 50], alignment: 'center' } : room(26),
    {
      canvas: [{ type: 'line', x1: 0, y1: 0, x2: 220, y2: 0, lineWidth: 0.8, lineColor: theme.ink }],
    },
    {
      text: info.tecnico || '[RESPONSÁVEL TÉCNICO]',
      bold: true,
      fontSize: 11,
      color: theme.ink,
      margin: [0, 5, 0, 0],
    },
    { text: info.tituloTecnico || 'Responsável Técnico', color: theme.muted, fontSize: 8.5 },
    {
      text: registrations,
      color: theme.ink,
      fontSize: fitText(registrations, signatureWidth, { size: 8.5 }).size,
      noWrap: true,
      margin: [0, 2, 0, 0],
    },
    { text: companyName, color: theme.muted, fontSize: 8, margin: [0, 2, 0, 0] },
    ...(signed && signedAt
      ? [
          {
            text: `Assinado visualmente no Velunor em ${signedAt}.`,
            color: theme.muted,
            italics: true,
            fontSize: 7.5,
            margin: [0, 4, 0, 0] as Margins,
          },
        ]
      : []),
  ];
}

function buildStamp(stamp: string | undefined, theme: PlanTheme): Content[] {
  if (isImageDataUrl(stamp)) return [{ image: stamp, fit: [130, 96], alignment: 'center' }];
  const hint = { alignment: 'center', color: theme.muted, fontSize: 7.5 } as const;
  return [
    {
      canvas: [
        {
          type: 'rect',
          x: 8,
          y: 4,
          w: 130,
          h: 92,
          r: 6,
          dash: { length: 3 },
          lineWidth: 0.8,
          lineColor: '#b8c2cc',
        },
      ],
    },
    { text: 'Espaço para carimbo e', ...hint, margin: [0, -58, 4, 0] },
    { text: 'assinatura do responsável técnico', ...hint, margin: [0, 0, 4, 0] },
    // The hint was moved up into the frame. This brings the block's end back below the frame, so that the frame
    // counts for its height.
    room(40),
  ];
}
