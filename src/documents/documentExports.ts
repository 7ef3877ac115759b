import type { DocumentContext } from '../core/documentContext';
import type { CompanyInfo, MemorialModel, PropertyInfo, SigefData } from '../core/records';
import { logClientError } from '../platform/errorLog';
import { renderLocationImage } from '../platform/locationImages';
import { buildSatelliteImage, type SatelliteCapture, vertexToLatLon } from '../platform/satelliteCapture';
import { waitForPicture } from '../platform/waitForPicture';
import { pdfMakerFor } from '../print/makePdf';
import type { PlanThemeKey } from '../print/planThemes';
import { resolveSignatureDataUrl } from '../project/signature';
import type { documentMakers } from './makers';
import type { MemorialPdfOptions } from './memorialPdf';
import { requireMemorialSigefReadiness } from './memorialSigefReadiness';
import { exportMemorialPdf, exportMemorialSigefPdf } from './pdfExportModule';
import type { PlanSvgOptions } from './planThemed';

const makePdf = pdfMakerFor<typeof documentMakers>();

type Bytes = Promise<Uint8Array<ArrayBuffer>>;

/** The theme of every document for which the user picks none. */
export const exportThemeKey: PlanThemeKey = 'B';

/** A picture of the property's ground for plans and memorials, or null. */
export async function captureProjectSatelliteImage(
  model: MemorialModel,
  coordinateSystem: string,
): Promise<SatelliteCapture | null> {
  try {
    return await waitForPicture(buildSatelliteImage(vertexToLatLon(model.vertices, coordinateSystem)));
  } catch {
    return null;
  }
}

/** The themed memorial descritivo; its options reach the document as they are. */
export function renderMemorialPdf(
  model: MemorialModel,
  info: PropertyInfo,
  coordinateSystem: string,
  company: CompanyInfo | null | undefined,
  themeKey: PlanThemeKey,
  options: MemorialPdfOptions = {},
): Bytes {
  return makePdf('memorial', model, info, coordinateSystem, company, themeKey, options);
}

/** The themed memorial with the company's images, or the plain one when the themed one fails. */
export async function buildMemorialPdfWithFallback(
  model: MemorialModel,
  info: PropertyInfo,
  coordinateSystem: string,
  company: CompanyInfo,
  memorialText: string,
  capture?: SatelliteCapture | null,
): Bytes {
  try {
    const croqui = await renderLocationImage(model, coordinateSystem, capture);
    const bytes = await renderMemorialPdf(model, info, coordinateSystem, company, exportThemeKey, {
      croquiDataUrl: croqui ?? undefined,
      assinaturaDataUrl: resolveSignatureDataUrl(company) ?? '',
      carimboDataUrl: company.carimboDataUrl,
      timbreDataUrl: company.timbreA4DataUrl,
    });
    if (bytes.length > 0) return bytes;
  } catch (error) {
    console.error('[premium] memorial falhou, usando fallback antigo:', error);
  }
  return exportMemorialPdf(model, info, coordinateSystem, memorialText, company);
}

/** The pictures of a themed plan: the ground's, the technician's signature and the stamp. */
export function buildPlanRenderOptions(
  company: CompanyInfo | null | undefined,
  capture: SatelliteCapture | null | undefined,
): PlanSvgOptions {
  return {
    localizacaoDataUrl: capture?.dataUrl,
    localizacaoBbox: capture?.bbox,
    // A sketch that nobody answers for yet is signed by nobody.
    assinaturaDataUrl: company ? resolveSignatureDataUrl(company) : undefined,
    carimboDataUrl: company?.carimboDataUrl,
  };
}

/** The themed plan with its appendix, or the classic plan when the themed one fails. */
export async function exportPlanPdf(
  model: MemorialModel,
  info: PropertyInfo,
  coordinateSystem: string,
  company?: CompanyInfo | null,
  capture?: SatelliteCapture | null,
): Bytes {
  const owner = company ?? undefined;
  try {
    const options = buildPlanRenderOptions(company, capture);
    const bytes = await makePdf('premiumPlan', model, info, coordinateSystem, owner, exportThemeKey, options);
    if (bytes.length > 0) return bytes;
  } catch (error) {
    console.error('[premium] planta falhou, usando fallback antigo:', error);
  }
  return makePdf('classicPlan', model, info, coordinateSystem, capture?.dataUrl, owner, capture?.bbox);
}

/** The typeset SIGEF memorial. Raises `MemorialSigefPendingError` while required facts are missing. */
export async function exportMemorialSigefDocumentPdf(
  context: DocumentContext,
  provided?: Partial<SigefData>,
): Bytes {
  requireMemorialSigefReadiness(context, provided);
  return makePdf('memorialSigef', context, provided);
}

/**
 * The SIGEF memorial, typeset or, when that fails, plain. Raises `MemorialSigefPendingError` while required facts
 * are missing.
 */
export async function exportMemorialSigefPdfWithFallback(
  context: DocumentContext,
  provided?: Partial<SigefData>,
): Bytes {
  requireMemorialSigefReadiness(context, provided);
  try {
    return await exportMemorialSigefDocumentPdf(context, provided);
  } catch (error) {
    const reason = error instanceof Error ? error.message : String(error);
    logClientError(
      `memorialSigef: o gerador de PDF por componentes falhou, usando o memorial composto linha a linha (${reason})`,
    );
    return exportMemorialSigefPdf(context, provided);
  }
}
