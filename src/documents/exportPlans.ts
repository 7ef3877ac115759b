import type { NeighbourParcel } from '../core/earth/publicFeature';
import type { CompanyInfo, MemorialModel, PropertyInfo } from '../core/records';
import { isOnGlobe, vertexToLatLon } from '../core/systems/coordinateSystem';
import { buildSatelliteImage, type SatelliteCapture } from '../platform/pictures/satelliteCapture';
import { waitForPicture } from '../platform/pictures/waitForPicture';
import { pdfMakerFor } from '../print/pdf/pdfMakerFor';
import { exportThemeKey } from '../print/planThemes';
import { resolveSignatureDataUrl } from '../project/signature';
import type { documentMakers } from './documentMakers';
import type { PlanSvgOptions } from './plans/premium/planPremium';
import type { CadSheetEntity } from './plans/subdivision/cadSheetEntities';
import type { SubdivisionSheetLot } from './plans/subdivision/lotTable';
import type { TractCorner } from './plans/subdivision/planSubdivision';
import type { PlanSheetImage } from './plans/upright/sheetGround';
import { complainOf, withPlainForm } from './withPlainForm';

type Bytes = Promise<Uint8Array<ArrayBuffer>>;

const makePdf = pdfMakerFor<typeof documentMakers>();

/** A picture of the property's ground for plans and memorials, or null; a local grid lies nowhere. */
export async function captureProjectSatelliteImage(
  model: MemorialModel,
  coordinateSystem: string,
): Promise<SatelliteCapture | null> {
  if (!isOnGlobe(model, coordinateSystem)) return null;
  try {
    return await waitForPicture(buildSatelliteImage(vertexToLatLon(model.vertices, coordinateSystem)));
  } catch {
    return null;
  }
}

/** The pictures of a themed plan: the ground's, the technician's signature and the stamp. */
export function buildPlanRenderOptions(
  company: CompanyInfo | null | undefined,
  capture: SatelliteCapture | null | undefined,
): PlanSvgOptions {
  return {
    localizacaoDataUrl: capture?.dataUrl,
    localizacaoBbox: capture?.bbox,
    // Without company data nobody is responsible for the plan yet, so it carries no signature.
    assinaturaDataUrl: company ? resolveSignatureDataUrl(company) : undefined,
    carimboDataUrl: company?.carimboDataUrl,
  };
}

/** The themed plan with its appendix, or the classic plan when the themed one fails. */
export function exportPlanPdf(
  model: MemorialModel,
  info: PropertyInfo,
  coordinateSystem: string,
  company?: CompanyInfo | null,
  capture?: SatelliteCapture | null,
): Bytes {
  const owner = company ?? undefined;
  const options = buildPlanRenderOptions(company, capture);
  return withPlainForm(
    () => makePdf('premiumPlan', model, info, coordinateSystem, owner, exportThemeKey, options),
    () => makePdf('classicPlan', model, info, coordinateSystem, capture?.dataUrl, owner, capture?.bbox),
    complainOf('planta'),
  );
}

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
  return makePdf('sigefPlan', { model, info, coordinateSystem, company, background, neighbours });
}

/** The subdivision plan, followed by the table of all lots where the sheet has no room for it. */
export function exportPlantaLoteamentoPdf(
  lots: SubdivisionSheetLot[],
  perimeter: TractCorner[],
  info: PropertyInfo,
  coordinateSystem: string,
  background?: PlanSheetImage,
  company?: CompanyInfo,
  { cadEntities }: { cadEntities?: CadSheetEntity[] } = {},
): Bytes {
  return makePdf('subdivisionPlan', {
    lots,
    perimeter,
    info,
    coordinateSystem,
    background,
    company,
    cadEntities,
  });
}
