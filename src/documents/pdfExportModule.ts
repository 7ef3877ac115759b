import type { DocumentContext } from '../core/documentContext';
import type { NeighbourParcel } from '../core/publicFeature';
import type { CompanyInfo, MemorialModel, PropertyInfo, SigefData } from '../core/records';
import { pdfMakerFor } from '../print/makePdf';
import type { documentMakers } from './makers';
import { requireMemorialSigefReadiness } from './memorialSigefReadiness';
import type { PlanSheetImage } from './planSigef';
import type { CadSheetEntity, SubdivisionSheetLot } from './planSubdivision';

const makePdf = pdfMakerFor<typeof documentMakers>();

type Bytes = Promise<Uint8Array<ArrayBuffer>>;

/** A landscape plan sheet as one A4 page; no bytes for a text without an SVG. */
export function exportPlantaPdf(svg: string): Bytes {
  return makePdf('drawnSheets', [svg]);
}

/** Landscape plan sheets, one A4 page each; texts without an SVG are left out. */
export function exportSvgPagesPdf(svgs: string[]): Bytes {
  return makePdf('drawnSheets', svgs);
}

/** The SIGEF plan sheet, followed by its coordinate table where the sheet has no room for it. */
export function exportPlantaSigefPdf(
  model: MemorialModel,
  info: PropertyInfo,
  coordinateSystem: string,
  company: CompanyInfo,
  background?: PlanSheetImage,
  neighbours?: NeighbourParcel[],
): Bytes {
  return makePdf('sigefPlan', model, info, coordinateSystem, company, background, neighbours);
}

/** The subdivision plan, followed by the table of all lots where the sheet has no room for it. */
export function exportPlantaLoteamentoPdf(
  lots: SubdivisionSheetLot[],
  perimeter: { e: number; n: number }[],
  info: PropertyInfo,
  coordinateSystem: string,
  background?: PlanSheetImage,
  company?: CompanyInfo,
  { cadEntities }: { cadEntities?: CadSheetEntity[] } = {},
): Bytes {
  return makePdf(
    'subdivisionPlan',
    lots,
    perimeter,
    info,
    coordinateSystem,
    background,
    company,
    cadEntities,
  );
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

/**
 * The plain SIGEF memorial, for when the typeset one fails: it shares no engine with it. Raises
 * `MemorialSigefPendingError` while required facts are missing.
 */
export async function exportMemorialSigefPdf(context: DocumentContext, provided?: Partial<SigefData>): Bytes {
  requireMemorialSigefReadiness(context, provided);
  return makePdf('plainMemorialSigef', context, provided);
}
