/*
 * Holds what memorial covers share: the facts they print, texts with a fallback for missing
 * values, and helpers that pin content or drawings to page coordinates. Covers put the results
 * straight into their content list, where later entries are painted over earlier ones.
 */
import type { CanvasElement, Content, ContentColumns } from 'pdfmake/interfaces';
import { formatTextOrDash } from '../core/formatText';
import type { CompanyInfo, PropertyInfo } from '../core/records';
import { trimOrEmpty } from '../core/texts';
import { buildCompanyMonogram, findCompanyLogo } from '../print/companyIdentity';

export interface MemorialCoverFacts {
  companyName: string;
  documentNumber: string;
  /**
   * May be missing, unlike `companyName`, so covers must read its fields with care.
   */
  company: CompanyInfo | null | undefined;
  info: PropertyInfo;
}

export function serviceText(info: PropertyInfo): string {
  return trimOrEmpty(info.tipoServico) || 'Descrição do perímetro';
}

export function placeAndDate(info: PropertyInfo): string {
  // Each half falls back on its own, so a missing date still leaves the place and the comma.
  return `${formatTextOrDash(info.localLaudo)}, ${formatTextOrDash(info.dataLaudo)}`;
}

/** Content at a fixed place of the page. */
export function placed(x: number, y: number, width: number, content: Content): ContentColumns {
  // A text node has no width of its own in pdfmake. The single column gives it one, so wrapping
  // and centring happen inside `width`.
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
  // With the canvas at the page's corner, the coordinates of its shapes are page coordinates.
  return { canvas, absolutePosition: { x: 0, y: 0 } };
}

/**
 * `x` and `y` are the top left corner; `r` rounds the corners, and 0 leaves them square.
 */
export function rect(x: number, y: number, w: number, h: number, color: string, r = 0): CanvasElement {
  return { type: 'rect', x, y, w, h, r, color, lineWidth: 0 };
}
