import type { CanvasElement, Content, ContentColumns } from 'pdfmake/interfaces';
import { formatTextOrDash } from '../../../core/format/formatText';
import type { CompanyInfo, PropertyInfo } from '../../../core/records';
import { trimOrEmpty } from '../../../core/texts';
import { type TextFont, wrapText } from '../../../print/measureText';
import { buildCompanyMonogram, findCompanyLogo } from '../../../print/reportFacts';

export interface MemorialCoverFacts {
  companyName: string;
  documentNumber: string;
  company: CompanyInfo | null | undefined;
  info: PropertyInfo;
}

export function serviceText(info: PropertyInfo): string {
  return trimOrEmpty(info.tipoServico) || 'Descrição do perímetro';
}

export function placeAndDate(info: PropertyInfo): string {
  return `${formatTextOrDash(info.localLaudo)}, ${formatTextOrDash(info.dataLaudo)}`;
}

/** Of printed lines, as a share of their letters' size. */
const lineHeight = 1.33;

export const measureHeight = (text: string, width: number, font: TextFont): number =>
  wrapText(text, width, font).length * font.size * lineHeight;

/** The size at which a text takes no more than this height: a farm's heirs can be two dozen owners. */
export function fitToHeight(text: string, width: number, height: number, font: TextFont): number {
  let { size } = font;
  while (size > 4 && measureHeight(text, width, { ...font, size }) > height) size *= 0.96;
  return size;
}

/** Content at a fixed place of the page. */
export function placed(x: number, y: number, width: number, content: Content): ContentColumns {
  return { columns: [{ width, stack: [content] }], absolutePosition: { x, y } };
}

interface InitialsPlace {
  x: number;
  y: number;
  width: number;
  fontSize: number;
  color: string;
}

/** The company's logo, or its initials where it has none. */
export function placeLogo(
  { company, companyName }: MemorialCoverFacts,
  place: (logo: string) => Content,
  { x, y, width, fontSize, color }: InitialsPlace,
): Content {
  const logo = findCompanyLogo(company);
  if (logo) return place(logo);
  const text = buildCompanyMonogram(companyName);
  return placed(x, y, width, { text, color, bold: true, fontSize, alignment: 'center' });
}

export function shapes(canvas: CanvasElement[]): Content {
  return { canvas, absolutePosition: { x: 0, y: 0 } };
}

export function rect(x: number, y: number, w: number, h: number, color: string, r = 0): CanvasElement {
  return { type: 'rect', x, y, w, h, r, color, lineWidth: 0 };
}
