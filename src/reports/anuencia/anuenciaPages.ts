/*
 * Builds the pdfmake content that frames a consent form: the coloured bands behind the text, the
 * header, the footer and the cover block. The pieces take their widths and margins from
 * anuenciaPage and their colours from the set that the caller passes, so they match only while
 * they get the same set. The header writes in white and a light tone and so counts on the dark
 * band that buildPageBands lays behind it. createFooter hands back a function instead of content,
 * to be called with the page number and the page count.
 */
import type { Column, Content } from 'pdfmake/interfaces';
import { formatDateTime } from '../../core/dates';
import { formatPlace, formatTextOrDash } from '../../core/format/formatText';
import type { DocumentContext } from '../../core/memorial/documentContext';
import { buildMonogramTile } from '../../print/blocks';
import { wrapLongWords } from '../../print/measureText';
import { buildBackground, buildPageFooter, buildRunningHeader } from '../../print/pageFurniture';
import { tintWithWhite } from '../../print/planThemes';
import { type AnuenciaColors, anuenciaPage } from './anuenciaLook';

/** What stands on every page of the consent form, and its cover. */

const { margin: marginX, contentWidth } = anuenciaPage;

export function buildPageBands(letterhead: string | undefined, { primary, accent }: AnuenciaColors): Content {
  const headHeight = 52;
  // The shapes hang on headHeight: the stripe begins where the band ends, so the coloured head
  // reaches down to 52 + 2.5 = 54.5.
  return buildBackground(letterhead, [
    { h: headHeight, color: primary },
    { w: 6, h: headHeight, color: accent },
    { y: headHeight, h: 2.5, color: accent },
  ]);
}

export function buildHeader(company: string, { primary, light, white }: AnuenciaColors): Content {
  return {
    stack: [
      buildRunningHeader(
        { marginX, top: 15, width: contentWidth },
        { text: company, size: 11, color: white },
        { text: 'TERMO DE ANUÊNCIA DE CONFRONTANTES', size: 8, color: light, letterSpacing: 0.6 },
      ),
      {
        text: 'Modelo para coleta e assinatura',
        color: tintWithWhite(primary, 0.7),
        fontSize: 6.8,
        alignment: 'right',
        margin: [marginX, -2.5, marginX, 0],
      },
    ],
  };
}

export function createFooter(
  company: string,
  generatedAt: string,
  { muted, hairline }: AnuenciaColors,
): (page: number, pageCount: number) => Content {
  const look = {
    marginX,
    width: contentWidth,
    rule: { thickness: 0.6, color: hairline },
    gap: 4,
    color: muted,
    left: company,
    middle: 'Termo de Anuência de Confrontantes · sujeito à conferência',
  };
  const below: Content = {
    text: `Documento gerado em ${formatDateTime(generatedAt)}`,
    fontSize: 6.8,
    color: tintWithWhite(muted, 0.15),
    alignment: 'center',
    margin: [0, 2, 0, 0],
  };
  // The page count is known only after the layout, so both numbers come in late. The date line and
  // the fixed texts were prepared once, outside this function, and serve every page.
  return (page, pageCount) => buildPageFooter({ ...look, below }, page, pageCount);
}

export function buildCover(
  { imovel }: DocumentContext,
  company: string,
  logo: string | undefined,
  colors: AnuenciaColors,
): Content[] {
  // The star takes the width that the fixed column of the company mark leaves in the row.
  const titles: Column = {
    width: '*',
    margin: [14, 0, 0, 0],
    stack: [
      {
        text: wrapLongWords(`MODELO PARA COLETA DE ANUÊNCIA  ·  ${company.toLocaleUpperCase('pt-BR')}`),
        style: 'eyebrow',
      },
      { text: 'Termo de Anuência de Confrontantes', style: 'heroTitle', margin: [0, 3, 0, 0] },
      {
        text: wrapLongWords(`${formatTextOrDash(imovel.nomeImovel)}  —  ${formatPlace(imovel)}`),
        style: 'heroSub',
        margin: [0, 3, 0, 0],
      },
    ],
  };
  return [
    { margin: [0, 2, 0, 0], columns: [buildCompanyMark(company, logo, colors), titles] },
    buildCoverRule(colors),
  ];
}

/** The logo, or else the company's initials. */
function buildCompanyMark(
  company: string,
  logo: string | undefined,
  { primary, accent, white }: AnuenciaColors,
): Column {
  const width = 66;
  // An empty string counts as no logo and leads to the monogram. The picture keeps its proportions
  // inside 58 × 58; both ways return the same column width, so the titles start at the same place
  // with or without a logo.
  if (logo) return { width, image: logo, fit: [58, 58] };
  const outline = { width: 1.2, color: accent };
  const look = { side: 54, fontSize: 21, above: 15, color: white, fillColor: primary, outline };
  return { width, ...buildMonogramTile(company, look) };
}

/** A bar in the accent colour that goes on as a thin line. */
function buildCoverRule({ accent, hairline }: AnuenciaColors): Content {
  const barWidth = 58;
  // Starts 8 after the bar, at 58 + 8 = 66, which is also the column width of the company mark,
  // and runs at half the bar's height of 3.
  const line = { x1: barWidth + 8, y1: 1.5, x2: contentWidth, y2: 1.5 };
  return {
    margin: [0, 12, 0, 4],
    canvas: [
      { type: 'rect', x: 0, y: 0, w: barWidth, h: 3, color: accent, lineWidth: 0 },
      { type: 'line', ...line, lineWidth: 0.8, lineColor: hairline },
    ],
  };
}
