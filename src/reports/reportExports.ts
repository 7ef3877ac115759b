import { buildDocumentContext, type GnssQualitySummary } from '../core/documentContext';
import type {
  CompanyInfo,
  MemorialModel,
  ParsedData,
  PhotoMap,
  PropertyInfo,
  SurveyPoint,
} from '../core/records';
import { nameSurveyPoints } from '../core/vertexNames';
import type { photoMakers } from '../photos/photoMakers';
import type { PhotoReportOptions } from '../photos/premiumPhotoReport';
import { fetchVertexMiniMaps } from '../photos/vertexMiniMaps';
import { pdfMakerFor } from '../print/makePdf';
import { exportThemeKey, type PlanThemeKey } from '../print/planThemes';
import type { DocumentRenderOptions } from '../print/reportFacts';
import { resolveDocumentImages } from '../project/signature';
import { summarizeGnssQuality } from '../quality/gnssQuality';
import type { reportMakers } from './reportMakers';
import type { RequerimentoOptions } from './requerimentoLetter';

const makeReport = pdfMakerFor<typeof reportMakers>();
const makePhotoReport = pdfMakerFor<typeof photoMakers>();

type Bytes = Promise<Uint8Array<ArrayBuffer>>;

type SurveyFacts = [
  polygon: MemorialModel,
  info: PropertyInfo,
  parsedData: ParsedData,
  companyInfo: CompanyInfo,
];

/** A report's bytes; a failure reaches the caller. */
type RenderReport<Options = DocumentRenderOptions> = (
  ...facts: [...SurveyFacts, themeKey?: PlanThemeKey, options?: Options]
) => Bytes;

function createRenderer(
  name: keyof typeof reportMakers,
  summarizeQuality: (polygon: MemorialModel) => GnssQualitySummary | undefined = () => undefined,
): RenderReport {
  return async (polygon, info, parsedData, companyInfo, themeKey = exportThemeKey, options = {}) => {
    const gnss = summarizeQuality(polygon);
    const context = buildDocumentContext({ polygon, info, parsedData, companyInfo, gnss });
    return makeReport(name, context, themeKey, options);
  };
}

export const renderAnalyticTablePdf = createRenderer('analyticTable');
export const renderGnssReportPdf = createRenderer('gnss');
export const renderLaudoTecnicoPdf = createRenderer('laudo', (polygon) =>
  summarizeGnssQuality(nameSurveyPoints(polygon.vertices, polygon)),
);
export const renderAnuenciaPdf = createRenderer('anuencia');
export const renderRequerimentoPdf: RenderReport<RequerimentoOptions> = createRenderer('requerimento');

export async function renderPhotoReportPdf(
  points: readonly SurveyPoint[],
  photos: PhotoMap,
  info: PropertyInfo,
  companyInfo: CompanyInfo,
  coordinateSystem: string,
  themeKey: PlanThemeKey = exportThemeKey,
  options: PhotoReportOptions = {},
  polygon?: MemorialModel | null,
): Bytes {
  const miniMaps = await fetchVertexMiniMaps(points, photos, coordinateSystem, polygon);
  return makePhotoReport(
    'premiumPhotoReport',
    polygon ? nameSurveyPoints(points, polygon) : points,
    photos,
    info,
    companyInfo,
    coordinateSystem,
    miniMaps,
    themeKey,
    options,
  );
}

/** What an export answers when its document could not be made. */
export const emptyPdfBytes = new Uint8Array();

/** The company's images, with the profile's signature where the project has none. */
export function buildReportRenderOptions(company: CompanyInfo): DocumentRenderOptions {
  return resolveDocumentImages(company);
}

/** Never fails: without a document the answer is empty, and the reason stands in the console. */
async function answerBytes(documentName: string, render: () => Bytes): Bytes {
  try {
    return await render();
  } catch (error) {
    console.error(`[premium] ${documentName} falhou:`, error);
    return emptyPdfBytes;
  }
}

function createExport(documentName: string, render: RenderReport) {
  return (...facts: SurveyFacts): Bytes =>
    answerBytes(documentName, () => render(...facts, exportThemeKey, buildReportRenderOptions(facts[3])));
}

export const exportGnssReportPdf = createExport('relatório GNSS', renderGnssReportPdf);
export const exportLaudoTecnicoPdf = createExport('laudo técnico', renderLaudoTecnicoPdf);
export const exportAnuenciaPdf = createExport('anuência de confrontantes', renderAnuenciaPdf);

export function exportRequerimentoPdf(
  polygon: MemorialModel,
  info: PropertyInfo,
  parsedData: ParsedData,
  companyInfo: CompanyInfo,
  letterOptions: RequerimentoOptions = {},
): Bytes {
  return answerBytes('requerimento/ofício', () => {
    const options = { ...buildReportRenderOptions(companyInfo), ...letterOptions };
    return renderRequerimentoPdf(polygon, info, parsedData, companyInfo, exportThemeKey, options);
  });
}

export function exportPhotoReportPdf(
  points: readonly SurveyPoint[],
  photos: PhotoMap,
  info: PropertyInfo,
  companyInfo: CompanyInfo,
  coordinateSystem: string,
  polygon?: MemorialModel | null,
): Bytes {
  return answerBytes('relatório fotográfico', () =>
    renderPhotoReportPdf(
      points,
      photos,
      info,
      companyInfo,
      coordinateSystem,
      exportThemeKey,
      buildReportRenderOptions(companyInfo),
      polygon,
    ),
  );
}
