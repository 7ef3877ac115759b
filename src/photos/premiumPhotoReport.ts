import type { Content, TDocumentDefinitions } from 'pdfmake/interfaces';
import { formatPlace, formatTextOrDash, formatTextOrNotInformed, trimOrEmpty } from '../core/format';
import type { CompanyInfo, PhotoMap, PropertyInfo, SurveyPoint } from '../core/records';
import { maySpeakOfSurvey } from '../core/vertexSources';
import {
  box,
  buildMonogramTile,
  labelledValues,
  pairRows,
  ruled,
  ruledAcross,
  tableLook,
  wrapLongWords,
} from '../print/blocks';
import { isImageDataUrl, technicalSupportNotice } from '../print/companyIdentity';
import {
  buildBackground,
  buildPageFooter,
  buildRunningHeader,
  leaveLetterheadRoom,
} from '../print/pageUtils';
import { type PlanTheme, type PlanThemeKey, resolvePlanTheme } from '../print/planThemes';
import {
  type DocumentRenderOptions,
  formatDateTime,
  listCompanyNumbers,
  nameCompany,
  pickReportImages,
} from '../print/reportFacts';
import { buildSignatureColumns, describeSigner, type SignatureFacts } from '../print/signatureColumns';
import { buildPhotoReportPage } from './photographPage';
import { listPhotographs } from './photographs';
import {
  accentRule,
  buildPhotoBodyCell,
  buildPhotoHeaderCell,
  buildPhotoKitStyles,
  buildPhotoSectionHeading,
  buildPhotoTableLayout,
  contentWidth,
  marginX,
  reportNeutralColors,
} from './photoReportLook';
import type { VertexMiniMaps } from './vertexMiniMaps';

export interface PhotoReportOptions extends DocumentRenderOptions {
  /** Now when absent. */
  generatedAt?: string;
}

/** A cover and a page for each photographed point, with its place, its coordinates and its note. */
export function buildPhotoReportDocDefinition(
  points: readonly SurveyPoint[],
  photos: PhotoMap,
  info: PropertyInfo,
  companyInfo: CompanyInfo,
  coordinateSystem: string,
  miniMaps: VertexMiniMaps,
  themeKey: PlanThemeKey = 'B',
  options: PhotoReportOptions = {},
): TDocumentDefinitions {
  const theme = resolvePlanTheme(themeKey, companyInfo.primaryColor, companyInfo.secondaryColor);
  const company = nameCompany(companyInfo);
  const images = pickReportImages(companyInfo, options);
  const generatedAt = formatDateTime(options.generatedAt ?? new Date());
  const propertyName = trimOrEmpty(info.nomeImovel);
  const photographs = listPhotographs(points, photos);
  return {
    pageSize: 'A4',
    pageMargins: leaveLetterheadRoom([marginX, 56, marginX, 52], images.letterhead),
    language: 'pt-BR',
    info: { title: `Relatório Fotográfico — ${propertyName || missingPropertyName}`, author: company },
    defaultStyle: { font: 'Roboto', fontSize: 9, color: theme.ink, lineHeight: 1.15 },
    styles: buildPhotoKitStyles(theme),
    background: () =>
      buildBackground(images.letterhead, [
        { h: 7, color: theme.primary },
        { y: 7, h: 2, color: theme.accent },
      ]),
    header: (page) =>
      page === 1 || isImageDataUrl(images.letterhead)
        ? undefined
        : buildRunningHeader(
            marginX,
            22,
            contentWidth,
            { text: company, size: 8.5, color: theme.primary },
            { text: 'RELATÓRIO FOTOGRÁFICO', size: 8, color: theme.muted, letterSpacing: 0.5 },
          ),
    footer: (page, pageCount) =>
      buildPageFooter(
        {
          marginX,
          width: contentWidth,
          rule: { thickness: 0.6, color: theme.accent },
          gap: 4,
          color: theme.muted,
          pageColor: theme.ink,
          left: `Relatório Fotográfico${propertyName && ` · ${propertyName}`}`,
          middle: 'Documento técnico de apoio — sujeito à conferência',
        },
        page,
        pageCount,
      ),
    content: [
      ...buildCover(
        companyInfo,
        company,
        images.logo,
        theme,
        maySpeakOfSurvey(photographs.map(({ point }) => point)),
      ),
      buildSummary(generatedAt, photographs.length, theme),
      buildPhotoSectionHeading(theme, contentWidth, '1', 'Identificação do imóvel'),
      ...buildIdentification(info, propertyName, theme),
      ...(photographs.length > 0
        ? photographs.map((photograph, i) =>
            buildPhotoReportPage(photograph, i, {
              count: photographs.length,
              miniMap: miniMaps.get(photograph.point.id),
              coordinateSystem,
              theme,
            }),
          )
        : buildNoPhotos(theme)),
      buildClosing(describeSigner(info, company, images, options.signedAt), generatedAt, theme),
    ],
  };
}

const missingPropertyName = 'Imóvel não informado';

function buildCover(
  companyInfo: CompanyInfo,
  company: string,
  logo: string | undefined,
  theme: PlanTheme,
  isSurveyed: boolean,
): Content[] {
  const { ink, muted, primary, accent } = theme;
  return [
    {
      columns: [
        logo
          ? { width: 92, image: logo, fit: [92, 56] }
          : {
              width: 54,
              ...buildMonogramTile(company, {
                side: 54,
                fontSize: 20,
                above: 15,
                color: reportNeutralColors.white,
                fillColor: primary,
              }),
            },
        {
          width: '*',
          margin: [14, 2, 8, 0],
          stack: [
            { text: 'DOCUMENTO TÉCNICO DE APOIO', style: 'eyebrow' },
            { text: 'Relatório Fotográfico', style: 'docTitle', margin: [0, 3, 0, 0] },
            {
              text: `Registro fotográfico dos vértices do ${isSurveyed ? 'levantamento topográfico' : 'imóvel'}`,
              style: 'docSubtitle',
              margin: [0, 3, 0, 0],
            },
          ],
        },
        {
          width: 136,
          alignment: 'right',
          stack: [
            { text: wrapLongWords(company), color: ink, fontSize: 10.5, bold: true },
            ...listCompanyNumbers(companyInfo).map(
              (text): Content => ({
                text,
                color: muted,
                fontSize: 8,
                margin: [0, 1, 0, 0],
              }),
            ),
          ],
        },
      ],
    },
    {
      margin: [0, 10, 0, 0],
      stack: [
        accentRule(contentWidth, { y: 0, thickness: 1, accentLength: 92, accentThickness: 2.6, accent }),
      ],
    },
  ];
}

function buildSummary(generatedAt: string, photoCount: number, theme: PlanTheme): Content {
  return {
    margin: [0, 14, 0, 0],
    table: {
      widths: ['*', '*', 'auto'],
      body: [
        ['Tipo de documento', 'Data de geração', 'Fotografias'].map(buildPhotoHeaderCell),
        [
          buildPhotoBodyCell(theme, 'Relatório fotográfico'),
          buildPhotoBodyCell(theme, generatedAt),
          buildPhotoBodyCell(theme, String(photoCount), 'center'),
        ],
      ],
    },
    layout: buildPhotoTableLayout(theme),
  };
}

function buildIdentification(info: PropertyInfo, propertyName: string, theme: PlanTheme): Content[] {
  const items = labelledValues([
    ['Proprietário', formatTextOrDash(info.proprietario)],
    ['CPF / CNPJ', formatTextOrDash(info.cpfCnpj)],
    ['Matrícula', formatTextOrDash(info.matricula)],
    ['Município / UF', formatPlace(info)],
    ['Comarca', formatTextOrDash(info.comarca)],
    ['Responsável técnico', formatTextOrNotInformed(info.tecnico)],
    ['CREA / CFT', formatTextOrDash(info.crea)],
    ['ART / TRT', formatTextOrDash(info.art)],
  ]);
  return [
    {
      margin: [0, 12, 0, 0],
      ...box(
        {
          stack: [
            {
              text: 'IMÓVEL',
              color: reportNeutralColors.heroEyebrow,
              fontSize: 7.4,
              bold: true,
              characterSpacing: 1.4,
            },
            {
              text: wrapLongWords(propertyName || missingPropertyName),
              color: reportNeutralColors.white,
              fontSize: 16,
              bold: true,
              margin: [0, 1, 0, 0],
            },
          ],
        },
        [12, 8, 12, 9],
        { fillColor: theme.primary },
      ),
    },
    {
      margin: [0, 8, 0, 0],
      table: { dontBreakRows: true, widths: ['auto', '*', 'auto', '*'], body: pairRows(items, 2) },
      layout: tableLook([8, 4.6, 8, 4.6], {
        ...ruledAcross(0.4, '#e6edf1'),
        fillColor: (row) => (row % 2 === 1 ? theme.softLite : reportNeutralColors.white),
      }),
    },
  ];
}

function buildNoPhotos(theme: PlanTheme): Content[] {
  return [
    buildPhotoSectionHeading(theme, contentWidth, '2', 'Registro fotográfico'),
    {
      unbreakable: true,
      margin: [0, 10, 0, 0],
      ...box(
        {
          alignment: 'center',
          stack: [
            { text: 'Nenhuma fotografia informada.', bold: true, fontSize: 13, color: theme.primary },
            {
              text: 'Este relatório não possui fotografias associadas aos vértices do levantamento. Quando fotografias forem vinculadas aos pontos, cada uma será apresentada em página própria, com o vértice, as coordenadas e a legenda correspondentes.',
              color: theme.muted,
              fontSize: 9,
              lineHeight: 1.3,
              margin: [34, 6, 34, 0],
            },
          ],
        },
        [10, 26, 10, 26],
        { ...ruled(1, reportNeutralColors.frame), fillColor: theme.softLite },
      ),
    },
  ];
}

function buildClosing(
  signer: SignatureFacts,
  generatedAt: string,
  { primary, ink, muted }: PlanTheme,
): Content {
  return {
    unbreakable: true,
    margin: [0, 16, 0, 0],
    ...box(
      {
        stack: [
          { text: 'ENCERRAMENTO', color: primary, bold: true, fontSize: 7.4, characterSpacing: 1.2 },
          { text: technicalSupportNotice, color: ink, fontSize: 9, margin: [0, 4, 0, 6] },
          { text: `Gerado em ${generatedAt}.`, color: muted, fontSize: 8, margin: [0, 0, 0, 14] },
          buildSignatureColumns(signer, {
            ink,
            muted,
            signatureFit: [210, 48],
            signingRoom: 26,
            line: { length: 220 },
            nameSize: 10.5,
            nameAbove: 5,
            credentialsAbove: 3,
            gap: 16,
            stamp: {
              width: 160,
              fit: [140, 92],
              frame: { width: 140, height: 90, radius: 6 },
              hint: 'Espaço reservado para carimbo e',
            },
          }),
        ],
      },
      [14, 12, 14, 14],
      { ...ruled(1, reportNeutralColors.line), fillColor: reportNeutralColors.white },
    ),
  };
}
