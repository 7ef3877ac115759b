import { formatLongDatePtBr } from '../core/dates';
import { formatScaleFactor } from '../core/format/format';
import { formatConvergence } from '../core/format/formatAngle';
import { formatTextOrDash, missingMark } from '../core/format/formatText';
import { formatCreaNumber, registrationLabels } from '../core/format/registrationLabels';
import type { DocumentContext } from '../core/memorial/documentContext';
import type { CompanyInfo, PropertyInfo } from '../core/records';
import { describeVertexSources } from '../core/survey/vertexSources';
import { isOnGlobe, readCoordinateSystem } from '../core/systems/coordinateSystem';
import { computeCentralMeridian, computeSurveyGrid } from '../core/systems/utmGrid';
import { isNonBlank, trimOrEmpty, trimOrNone } from '../core/texts';
import { satelliteCredit } from '../platform/tiles/satelliteCredit';

/** What documents state of the company, of who signs them and of the survey. */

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

/** Stands on every generated document. */
export const technicalSupportNotice =
  'Documento técnico de apoio ao responsável técnico, sujeito à conferência.';

/** Of a satellite picture in a document. */
export const pictureCredit = `Imagem: ${satelliteCredit}`;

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

/** Whoever answers for the survey. */
export interface Technician {
  /** The signer's name, or what is printed when there is none. */
  name: string;
  isInformed: boolean;
  title: string;
}

export function describeTechnician(name: string | undefined, title: string | undefined): Technician {
  return {
    name: trimOrEmpty(name) || 'Responsável técnico não informado',
    isInformed: isNonBlank(name),
    title: trimOrEmpty(title) || 'Responsável Técnico',
  };
}

/** Both registrations in one line, a missing one as a dash. */
export function writeRegistrations({ crea, art }: Pick<PropertyInfo, 'crea' | 'art'>): string {
  return `${registrationLabels.crea}: ${formatTextOrDash(crea)}    ·    ${registrationLabels.art}: ${formatTextOrDash(art)}`;
}

/** The registrations that are given. */
export function listCredentials(crea: string, art: string, separator = ': '): string[] {
  return [
    [registrationLabels.crea, trimOrEmpty(crea)],
    [registrationLabels.art, trimOrEmpty(art)],
  ].flatMap(([label, number]) => (number ? [`${label}${separator}${number}`] : []));
}

export interface ProjectionFacts {
  /** None when the survey is not in UTM. */
  utm?: { zone: string; meridian: number };
  scaleFactor: string;
  convergence: string;
}

const noProjection: ProjectionFacts = { scaleFactor: missingMark, convergence: missingMark };

/** Zone, point scale factor and grid convergence at the middle of the property. */
export function describeProjection({
  coordSystem,
  centroid,
}: Pick<DocumentContext, 'coordSystem' | 'centroid'>): ProjectionFacts {
  return coordSystem.projection === 'UTM' ? describeSheetProjection(coordSystem.raw, centroid) : noProjection;
}

/** The same for plan sheets: a survey that names no zone counts as one in the usual zone. */
export function describeSheetProjection(
  coordinateSystem: string,
  centroid: DocumentContext['centroid'],
): ProjectionFacts {
  // A local grid, such as a total station's.
  if (!isOnGlobe({ centroid }, coordinateSystem)) return noProjection;
  const system = readCoordinateSystem(coordinateSystem);
  const { k, convergenceDeg } = computeSurveyGrid(centroid, system);
  return {
    utm: { zone: system.zone, meridian: computeCentralMeridian(system.zone) },
    scaleFactor: formatScaleFactor(k),
    convergence: formatConvergence(convergenceDeg),
  };
}
