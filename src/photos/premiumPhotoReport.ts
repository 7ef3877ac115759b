/*
 * Assembles the pdfmake definition of the premium photo report: cover, one page for each
 * photograph or a notice that there are none, and a closing with the signature. The points and
 * photos are first narrowed to a single list of photographs, and the cover's count, the page
 * numbers and the choice of the notice all rest on that list. Theme, company name, images and time
 * are likewise settled once and passed down, so that every part agrees. Nothing is fetched here:
 * the small maps must be ready before the call.
 */
import type { Content, TDocumentDefinitions } from 'pdfmake/interfaces';
import { formatDateTime } from '../core/dates';
import type { CompanyInfo, PhotoMap, PropertyInfo, SurveyPoint } from '../core/records';
import { trimOrEmpty } from '../core/texts';
import { box, gridLines } from '../print/blocks';
import {
  buildBackground,
  buildPageFooter,
  buildRunningHeader,
  leaveLetterheadRoom,
} from '../print/pageFurniture';
import { type PlanTheme, type PlanThemeKey, resolvePlanTheme } from '../print/planThemes';
import {
  type DocumentRenderOptions,
  nameCompany,
  pickReportImages,
  technicalSupportNotice,
} from '../print/reportFacts';
import { buildSignatureColumns, describeSigner, type SignatureFacts } from '../print/signatureColumns';
import { buildPhotoReportPage } from './photographPage';
import { listPhotographs } from './photographs';
import { buildPhotoReportCover, namePhotographedProperty } from './photoReportCover';
import {
  buildPhotoKitStyles,
  buildPhotoSectionHeading,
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
  const companyName = nameCompany(companyInfo);
  const images = pickReportImages(companyInfo, options);
  // Formatted once, so that the cover and the closing show the same time even when it defaults to
  // now.
  const generatedAt = formatDateTime(options.generatedAt ?? new Date());
  // Points without photo data drop out here, before anything is counted; with four photos of which
  // one is empty, both the cover and the pages speak of 3.
  const photographs = listPhotographs(points, photos);
  // The map may hold null for a point whose picture could not be had, or no entry at all; both
  // become undefined, which the page answers with a placeholder.
  const pages = photographs.map((photograph, i) =>
    buildPhotoReportPage(photograph, i, {
      count: photographs.length,
      miniMap: miniMaps.get(photograph.point.id) ?? undefined,
      coordinateSystem,
      theme,
    }),
  );
  // The margins start from 56 points at the top and 52 at the bottom and are then adapted to the
  // letterhead, if there is one. The photo pages bring their own page breaks, while the notice and
  // the closing follow on directly from what stands before them.
  return {
    pageSize: 'A4',
    pageMargins: leaveLetterheadRoom([marginX, 56, marginX, 52], images.letterhead),
    language: 'pt-BR',
    info: {
      title: `Relatório Fotográfico — ${namePhotographedProperty(info)}`,
      author: companyName,
    },
    defaultStyle: { font: 'Roboto', fontSize: 9, color: theme.ink, lineHeight: 1.15 },
    styles: buildPhotoKitStyles(theme),
    ...buildPageFrame(companyName, trimOrEmpty(info.nomeImovel), images.letterhead, theme),
    content: [
      ...buildPhotoReportCover({ company: companyInfo, info, photographs, generatedAt }, theme),
      ...(pages.length > 0 ? pages : buildNoPhotos(theme)),
      buildClosing(describeSigner(info, companyName, images), generatedAt, theme),
    ],
  };
}

/** What stands on every page: the letterhead, or else coloured bands and a running header; and the footer. */
function buildPageFrame(
  companyName: string,
  propertyName: string,
  letterhead: string | undefined,
  { primary, accent, ink, muted }: PlanTheme,
): Pick<TDocumentDefinitions, 'background' | 'header' | 'footer'> {
  // pdfmake calls these functions for the pages as it lays them out, with page numbers from 1. The
  // two bands take up the top 9 points, 7 in the primary colour and 2 in the accent, which leaves
  // them clear of the running header at 22.
  return {
    background: () =>
      buildBackground(letterhead, [
        { h: 7, color: primary },
        { y: 7, h: 2, color: accent },
      ]),
    // Page 1 goes without because the cover's head already names the company and the report; a
    // letterhead takes the header's place on every page.
    header: (page) =>
      page === 1 || letterhead
        ? undefined
        : buildRunningHeader(
            { marginX, top: 22, width: contentWidth },
            { text: companyName, size: 8.5, color: primary },
            { text: 'RELATÓRIO FOTOGRÁFICO', size: 8, color: muted, letterSpacing: 0.5 },
          ),
    // With an empty property name the `&&` yields an empty string, so the separating dot
    // disappears along with the name. That is why the caller passes the trimmed name here and not
    // the fallback used in the title.
    footer: (page, pageCount) =>
      buildPageFooter(
        {
          marginX,
          width: contentWidth,
          rule: { thickness: 0.6, color: accent },
          gap: 4,
          color: muted,
          pageColor: ink,
          left: `Relatório Fotográfico${propertyName && ` · ${propertyName}`}`,
          middle: 'Documento técnico de apoio — sujeito à conferência',
        },
        page,
        pageCount,
      ),
  };
}

/**
 * Numbered 2 because the cover's property section is number 1. It has no page break, so it can
 * share the first page with the cover; with photographs this section is not printed at all.
 */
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
        { ...gridLines(1, reportNeutralColors.frame), fillColor: theme.softLite },
      ),
    },
  ];
}

/**
 * Kept in one piece: when the space left on the last page is too small, the whole box moves to the
 * next page, so the signature line is not parted from the notice and date above it. Its size
 * therefore decides whether a report needs one page more.
 */
function buildClosing(signer: SignatureFacts, generatedAt: string, { ink, muted }: PlanTheme): Content {
  return {
    unbreakable: true,
    margin: [0, 16, 0, 0],
    ...box(
      {
        stack: [
          { text: 'ENCERRAMENTO', style: 'boxTitle', characterSpacing: 1.2 },
          { text: technicalSupportNotice, color: ink, fontSize: 9, margin: [0, 4, 0, 6] },
          { text: `Gerado em ${generatedAt}.`, color: muted, fontSize: 8, margin: [0, 0, 0, 14] },
          buildSignatureColumns(signer, {
            ink,
            muted,
            signatureFit: [210, 48],
            signingRoom: 26,
            line: { length: 220 },
            nameSize: 10.5,
            gap: 16,
            stamp: { fit: [140, 92], frameHeight: 90, hint: 'Espaço reservado para carimbo e' },
          }),
        ],
      },
      [14, 12, 14, 14],
      { ...gridLines(1, reportNeutralColors.line), fillColor: reportNeutralColors.white },
    ),
  };
}
