import type { CompanyInfo } from '../core/records';
import { formatCreaNumber } from '../core/registrationLabels';
import { trimOrEmpty, trimOrNone } from '../core/texts';

/** Stands on every generated document. */
export const technicalSupportNotice =
  'Documento técnico de apoio ao responsável técnico, sujeito à conferência.';

/** What plans, lists and most memorials write for a company without a name. */
export const unnamedCompany = 'Velunor';
/** What reports and the typeset memorial for SIGEF write for it. */
export const defaultCompanyName = 'Velunor Engenharia';

export function nameCompany(company: CompanyInfo | null | undefined, unnamed = defaultCompanyName): string {
  return trimOrEmpty(company?.nomeEmpresa) || unnamed;
}

/** The company's own numbers, those that are given. */
export function listCompanyNumbers(company: CompanyInfo | null | undefined): string[] {
  const crea = trimOrEmpty(company?.creaEmpresa);
  const cnpj = trimOrEmpty(company?.cnpj);
  return [...(crea ? [formatCreaNumber(crea)] : []), ...(cnpj ? [`CNPJ ${cnpj}`] : [])];
}

/** Only PNG and JPEG data URLs are pictures that a document can hold. */
export function isImageDataUrl(text: string | null | undefined): text is string {
  return /^data:image\/(png|jpe?g)/i.test(text ?? '');
}

const companyFormWords = /^(ltda|me|epp|eireli|s\.?a\.?)$/i;

/** The company's initials, shown where there is no logo. */
export function buildCompanyMonogram(companyName: string): string {
  const words = companyName
    .split(/\s+/)
    .filter((word) => /^\p{L}|^\d/u.test(word) && !companyFormWords.test(word));
  return ((words[0]?.[0] ?? 'V') + (words[1]?.[0] ?? '')).toUpperCase();
}

/** What stands at a document's head: the logo, the name, or both. */
export function pickCompanyMark(company: CompanyInfo | null | undefined): { logo?: string; name?: string } {
  const logo = findCompanyLogo(company);
  return { logo, name: logo && !company?.mostrarNomeComLogo ? undefined : trimOrNone(company?.nomeEmpresa) };
}

/** The logo that documents show: one the company wants used and that is a picture. */
export function findCompanyLogo(company: CompanyInfo | null | undefined): string | undefined {
  return company?.usarLogoNosDocumentos && isImageDataUrl(company.logoDataUrl)
    ? company.logoDataUrl
    : undefined;
}
