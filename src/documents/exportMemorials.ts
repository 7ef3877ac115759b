import type { DocumentContext } from '../core/memorial/documentContext';
import type { CompanyInfo, MemorialModel, PropertyInfo, SigefData } from '../core/records';
import { logClientError } from '../platform/logs/errorLog';
import { failureText } from '../platform/logs/failureText';
import { renderLocationImage } from '../platform/pictures/locationImages';
import type { SatelliteCapture } from '../platform/pictures/satelliteCapture';
import { pdfMakerFor } from '../print/pdf/pdfMakerFor';
import { exportThemeKey, type PlanThemeKey } from '../print/planThemes';
import { resolveDocumentImages } from '../project/signature';
import type { documentMakers } from './documentMakers';
import type { MemorialPdfOptions } from './memorials/memorialPremium';
import { requireMemorialSigefReadiness } from './memorials/sigef/memorialSigefReadiness';
import { complainOf, withPlainForm } from './withPlainForm';

type Bytes = Promise<Uint8Array<ArrayBuffer>>;

const makePdf = pdfMakerFor<typeof documentMakers>();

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
export function buildMemorialPdfWithFallback(
  model: MemorialModel,
  info: PropertyInfo,
  coordinateSystem: string,
  company: CompanyInfo,
  memorialText: string,
  capture?: SatelliteCapture | null,
): Bytes {
  const makeThemed = async () => {
    const croqui = await renderLocationImage(model, coordinateSystem, capture);
    return renderMemorialPdf(model, info, coordinateSystem, company, exportThemeKey, {
      croquiDataUrl: croqui ?? undefined,
      ...resolveDocumentImages(company),
    });
  };
  const makePlain = () => exportMemorialPdf(model, info, coordinateSystem, memorialText, company);
  return withPlainForm(makeThemed, makePlain, complainOf('memorial'));
}

/** The plain memorial descritivo, for when the themed one fails: it shares no engine with it. */
export function exportMemorialPdf(
  model: MemorialModel,
  info: PropertyInfo,
  coordinateSystem: string,
  memorialText: string,
  company?: CompanyInfo | null,
): Bytes {
  return makePdf('plainMemorial', model, info, coordinateSystem, memorialText, company);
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
 * Typesetting more vertices needs more memory than a cheap phone has. The plain memorial, with the same content, is
 * used instead.
 */
const mostTypesetVertices = 800;

/**
 * The SIGEF memorial, typeset or, when that fails, plain. Raises `MemorialSigefPendingError` while required facts
 * are missing.
 */
export async function exportMemorialSigefPdfWithFallback(
  context: DocumentContext,
  provided?: Partial<SigefData>,
): Bytes {
  requireMemorialSigefReadiness(context, provided);
  const makePlain = () => exportMemorialSigefPdf(context, provided);
  if (context.vertices.length > mostTypesetVertices) return makePlain();
  return withPlainForm(
    () => exportMemorialSigefDocumentPdf(context, provided),
    makePlain,
    (error) =>
      logClientError(
        `memorialSigef: o gerador de PDF por componentes falhou, usando o memorial composto linha a linha (${failureText(error)})`,
      ),
  );
}

/**
 * The plain SIGEF memorial, for when the typeset one fails: it shares no engine with it. Raises
 * `MemorialSigefPendingError` while required facts are missing.
 */
export async function exportMemorialSigefPdf(context: DocumentContext, provided?: Partial<SigefData>): Bytes {
  requireMemorialSigefReadiness(context, provided);
  return makePdf('plainMemorialSigef', context, provided);
}
