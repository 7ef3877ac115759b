/*
 * Offers the reports as plain functions in two forms over `reportPdfs`: a render form whose
 * failure rejects, and an export form that logs the failure and answers an empty array. Two
 * factories bind the report name once, so the reports made from a polygon share a signature, while
 * the photo report takes other facts and is written out. The forms also differ in their images:
 * the render form passes on just the options it is given, the export form starts from the
 * company's own.
 */
import type {
  CompanyInfo,
  MemorialModel,
  ParsedData,
  PhotoMap,
  PropertyInfo,
  SurveyPoint,
} from '../core/records';
import type { PhotoReportOptions } from '../photos/premiumPhotoReport';
import type { PlanThemeKey } from '../print/planThemes';
import type { DocumentRenderOptions } from '../print/reportFacts';
import { resolveDocumentImages } from '../project/signature';
import { type ReportName, renderPhotoReport, renderReport } from './reportPdfs';
import type { RequerimentoOptions } from './requerimento/requerimentoLetter';

/** The reports for whoever builds on them, one function each; the program itself calls `reportPdfs`. */

type Bytes = Promise<Uint8Array<ArrayBuffer>>;

/** Answers a report's bytes; a failure reaches the caller. */
const rendererOf =
  <Options extends DocumentRenderOptions>(name: ReportName) =>
  (
    polygon: MemorialModel,
    info: PropertyInfo,
    parsedData: ParsedData,
    companyInfo: CompanyInfo,
    themeKey?: PlanThemeKey,
    options?: Options,
  ): Bytes =>
    renderReport(name, { polygon, info, parsedData, companyInfo }, options ?? {}, themeKey);

export const renderAnalyticTablePdf = rendererOf('analyticTable');
export const renderGnssReportPdf = rendererOf('gnss');
export const renderLaudoTecnicoPdf = rendererOf('laudo');
export const renderAnuenciaPdf = rendererOf('anuencia');
/**
 * The type argument admits the letter's own options; without it only the common render options
 * would be accepted.
 */
export const renderRequerimentoPdf = rendererOf<RequerimentoOptions>('requerimento');

export function renderPhotoReportPdf(
  points: readonly SurveyPoint[],
  photos: PhotoMap,
  info: PropertyInfo,
  companyInfo: CompanyInfo,
  coordinateSystem: string,
  themeKey?: PlanThemeKey,
  options: PhotoReportOptions = {},
  polygon?: MemorialModel | null,
): Bytes {
  const facts = { points, photos, info, companyInfo, coordinateSystem, polygon };
  // `options` is at least `{}` here, so the default images of `renderPhotoReport` do not come in.
  return renderPhotoReport(facts, options, themeKey);
}

/** What an export answers when its document could not be made. */
export const emptyPdfBytes = new Uint8Array();

/** The company's images, with the profile's signature where the project has none. */
export function buildReportRenderOptions(company: CompanyInfo): DocumentRenderOptions {
  return resolveDocumentImages(company);
}

/**
 * The given options are spread last and win over the company's images. The work sits in a closure
 * so that an error thrown while the options are put together also lands in `answerBytes`.
 */
const exporterOf =
  <Options extends DocumentRenderOptions>(name: ReportName, documentName: string) =>
  (
    polygon: MemorialModel,
    info: PropertyInfo,
    parsedData: ParsedData,
    companyInfo: CompanyInfo,
    options?: Options,
  ): Bytes =>
    answerBytes(documentName, () =>
      renderReport(
        name,
        { polygon, info, parsedData, companyInfo },
        { ...buildReportRenderOptions(companyInfo), ...options },
      ),
    );

/** Never fails: without a document the answer is empty, and the reason stands in the console. */
async function answerBytes(documentName: string, render: () => Bytes): Bytes {
  try {
    // The `await` is needed: a promise returned without it would reject outside this `try`, and
    // the failure would reach the caller.
    return await render();
  } catch (error) {
    console.error(`[premium] ${documentName} falhou:`, error);
    // The same array answers every failure, so a caller tells a failed export by its length of 0.
    return emptyPdfBytes;
  }
}

export const exportGnssReportPdf = exporterOf('gnss', 'relatório GNSS');
export const exportLaudoTecnicoPdf = exporterOf('laudo', 'laudo técnico');
export const exportAnuenciaPdf = exporterOf('anuencia', 'anuência de confrontantes');
export const exportRequerimentoPdf = exporterOf<RequerimentoOptions>('requerimento', 'requerimento/ofício');

export function exportPhotoReportPdf(
  points: readonly SurveyPoint[],
  photos: PhotoMap,
  info: PropertyInfo,
  companyInfo: CompanyInfo,
  coordinateSystem: string,
  polygon?: MemorialModel | null,
): Bytes {
  const facts = { points, photos, info, companyInfo, coordinateSystem, polygon };
  // With no options passed, `renderPhotoReport` takes the images from `companyInfo` by its own
  // default.
  return answerBytes('relatório fotográfico', () => renderPhotoReport(facts));
}
