import { readCoordinateSystem } from '../core/coordinateSystem';
import type { DocumentContext } from '../core/documentContext';
import { formatScaleFactor } from '../core/format';
import { formatConvergence } from '../core/formatAngle';
import { formatLongDatePtBr } from '../core/formatDate';
import { formatCreaNumber, missingMark } from '../core/formatText';
import type { CompanyInfo } from '../core/records';
import { trimOrEmpty } from '../core/texts';
import { parseCoordinateSystem } from '../core/utmCoordinates';
import { computeCentralMeridian, computeSurveyGrid } from '../core/utmGrid';
import { isEasting } from '../core/utmRanges';
import { findCompanyLogo } from './companyIdentity';

export const defaultCompanyName = 'Velunor Engenharia';

/** An image given here replaces the company's; an empty text leaves the document without one. */
export interface DocumentRenderOptions {
  assinaturaDataUrl?: string;
  carimboDataUrl?: string;
  timbreDataUrl?: string;
  /** When the visual signature was made, as the text to print. */
  signedAt?: string;
}

export interface ReportImages {
  logo?: string;
  signature?: string;
  stamp?: string;
  letterhead?: string;
}

export function pickReportImages(
  company: CompanyInfo | null | undefined,
  options: DocumentRenderOptions,
): ReportImages {
  return {
    logo: findCompanyLogo(company),
    signature: options.assinaturaDataUrl ?? company?.assinaturaDataUrl,
    stamp: options.carimboDataUrl ?? company?.carimboDataUrl,
    letterhead: options.timbreDataUrl ?? company?.timbreA4DataUrl,
  };
}

/** The company's name; reports and plans write different ones for a company without any. */
export function nameCompany(company: CompanyInfo | null | undefined, unnamed = defaultCompanyName): string {
  return trimOrEmpty(company?.nomeEmpresa) || unnamed;
}

/** The company's own numbers, those that are given. */
export function listCompanyNumbers(company: CompanyInfo | null | undefined): string[] {
  const crea = trimOrEmpty(company?.creaEmpresa);
  const cnpj = trimOrEmpty(company?.cnpj);
  return [...(crea ? [formatCreaNumber(crea)] : []), ...(cnpj ? [`CNPJ ${cnpj}`] : [])];
}

export interface ProjectionFacts {
  /** None when the survey is not in UTM. */
  utm?: { zone: string; meridian: number };
  scaleFactor: string;
  convergence: string;
}

/** Zone, point scale factor and grid convergence at the middle of the property. */
export function describeProjection({
  coordSystem,
  centroid,
}: Pick<DocumentContext, 'coordSystem' | 'centroid'>): ProjectionFacts {
  if (coordSystem.projection !== 'UTM') return { scaleFactor: missingMark, convergence: missingMark };
  const system = readCoordinateSystem(coordSystem.raw);
  const { k, convergenceDeg } = computeSurveyGrid(centroid, system);
  return {
    utm: { zone: system.zone, meridian: computeCentralMeridian(system.zone) },
    scaleFactor: formatScaleFactor(k),
    convergence: formatConvergence(convergenceDeg),
  };
}

/**
 * The same for plan sheets: a survey that names no zone counts as one in the usual zone. Local grids, such as a total
 * station's, have none.
 */
export function describeSheetProjection(
  coordinateSystem: string,
  centroid: DocumentContext['centroid'],
): ProjectionFacts {
  const grid = isEasting(centroid.e) ? `UTM zone ${readCoordinateSystem(coordinateSystem).zone}` : '';
  return describeProjection({ coordSystem: parseCoordinateSystem(grid), centroid });
}

/** The date that the user gave the documents, else the day they are made. */
export function dateDocument({ imovel, generatedAt }: DocumentContext): string {
  return trimOrEmpty(imovel.dataLaudo) || formatLongDatePtBr(generatedAt);
}

export function formatDateTime(time: string | Date): string {
  return new Date(time).toLocaleString('pt-BR');
}
