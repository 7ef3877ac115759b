import type { DocumentContext } from '../core/documentContext';
import { formatLongDatePtBr } from '../core/formatDate';
import type { CompanyInfo } from '../core/records';
import { trimOrEmpty } from '../core/texts';
import { findCompanyLogo } from './companyIdentity';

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

/** The date that the user gave the documents, else the day they are made. */
export function dateDocument({ imovel, generatedAt }: DocumentContext): string {
  return trimOrEmpty(imovel.dataLaudo) || formatLongDatePtBr(generatedAt);
}
