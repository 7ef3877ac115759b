import { describeVertexSources } from '../core/describeVertexSources';
import type { DocumentContext } from '../core/documentContext';
import { formatLongDatePtBr } from '../core/formatDate';
import type { CompanyInfo } from '../core/records';
import { trimOrEmpty } from '../core/texts';
import { findCompanyLogo, isImageDataUrl } from './companyIdentity';

/** An image given here replaces the company's; an empty text leaves the document without one. */
export interface DocumentRenderOptions {
  assinaturaDataUrl?: string;
  carimboDataUrl?: string;
  timbreDataUrl?: string;
  /** When the visual signature was made, as the text to print. */
  signedAt?: string;
}

/** What stands where a document is signed. */
export interface SignatureImages {
  assinaturaDataUrl?: string;
  carimboDataUrl?: string;
  /** When the signature was drawn, as the text to print. */
  signedAt?: string;
}

/** Pictures that a document can hold. */
export interface ReportImages extends SignatureImages {
  logo?: string;
  letterhead?: string;
}

export function pickReportImages(
  company: CompanyInfo | null | undefined,
  options: DocumentRenderOptions,
): ReportImages {
  const printable = (image: string | undefined) => (isImageDataUrl(image) ? image : undefined);
  return {
    logo: findCompanyLogo(company),
    assinaturaDataUrl: printable(options.assinaturaDataUrl ?? company?.assinaturaDataUrl),
    carimboDataUrl: printable(options.carimboDataUrl ?? company?.carimboDataUrl),
    letterhead: printable(options.timbreDataUrl ?? company?.timbreA4DataUrl),
    signedAt: options.signedAt,
  };
}

/** "obtidas por levantamento georreferenciado": completes "As coordenadas foram …", with the labels of exceptions. */
export function describeCoordinateSources({ vertices }: DocumentContext): string {
  return describeVertexSources(
    vertices,
    vertices.map(({ label }) => label),
  );
}

/** The date that the user gave the documents, else the day they are made. */
export function dateDocument({ imovel, generatedAt }: DocumentContext): string {
  return trimOrEmpty(imovel.dataLaudo) || formatLongDatePtBr(generatedAt);
}
