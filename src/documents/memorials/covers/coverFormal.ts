/*
 * Builds the pdfmake content of a memorial cover with a company band across the top and a framed
 * list of the service's facts below. Band, logo, company, titles and list stand at fixed page
 * coordinates. Within the list's block the frame and the place and date are stacked, so the date
 * moves down if the frame grows. The facts are gathered as plain label and value pairs first and
 * styled when the frame is built.
 */
import type { Content, TableCell } from 'pdfmake/interfaces';
import { formatPlace, formatTextOrDash } from '../../../core/format/formatText';
import { gridLines, tableLook } from '../../../print/blocks';
import { wrapRuns } from '../../../print/measureText';
import type { PlanTheme } from '../../../print/planThemes';
import { listCompanyNumbers } from '../../../print/reportFacts';
import { memorialPdfPage } from '../memorialBlocks';
import {
  type MemorialCoverFacts,
  placeAndDate,
  placed,
  placeLogo,
  rect,
  serviceText,
  shapes,
} from './coverParts';

const { width: pageWidth, margin, contentWidth } = memorialPdfPage;

const bandHeight = 150;
/**
 * The logo starts at the margin and may be 92 wide, so the margin has to stay under 58 for it to
 * end before this column.
 */
const companyLeft = 150;
const logoWidth = 92;
/** From the page's upper edge. */
const tops = { company: 56, title: 220, service: 256, facts: 360 };

/** The company across the top, the property in a framed list. */
export function buildFormalCover(facts: MemorialCoverFacts, theme: PlanTheme): Content[] {
  const { company, companyName, info } = facts;
  // The band is painted before the logo and company that stand on it.
  return [
    shapes([
      rect(0, 0, pageWidth, bandHeight, theme.primary),
      rect(0, bandHeight, pageWidth, 5, theme.accent),
    ]),
    placeLogo(facts, (image) => ({ image, fit: [logoWidth, 70], absolutePosition: { x: margin, y: 42 } }), {
      x: margin,
      y: 52,
      width: logoWidth,
      fontSize: 34,
      color: '#ffffff',
    }),
    placed(companyLeft, tops.company, pageWidth - companyLeft - margin, {
      stack: [
        { text: companyName, color: '#ffffff', bold: true, fontSize: 16, margin: [0, 0, 0, 5.6] },
        { text: listCompanyNumbers(company).join('   ·   '), color: '#d9c9cf', fontSize: 9 },
      ],
    }),
    placed(margin, tops.title, contentWidth, {
      text: 'MEMORIAL DESCRITIVO',
      color: theme.primary,
      bold: true,
      fontSize: 26,
      alignment: 'center',
    }),
    placed(margin, tops.service, contentWidth, {
      text: serviceText(info).toUpperCase(),
      color: theme.accent,
      fontSize: 11,
      characterSpacing: 2,
      alignment: 'center',
    }),
    placed(margin, tops.facts, contentWidth, {
      stack: [
        buildServiceFrame(facts, theme),
        {
          text: placeAndDate(info),
          color: theme.muted,
          fontSize: 10,
          alignment: 'center',
          margin: [0, 50, 0, 0],
        },
      ],
    }),
  ];
}

/** What was done, for whom and by whom, in a frame with a title. */
function buildServiceFrame(facts: MemorialCoverFacts, { primary, ink, muted }: PlanTheme): Content {
  // The column is 24 narrower than the content. Each side gets back 11 of cell padding and 1 of
  // frame line, so the frame comes out as wide as the content.
  const padding = 12;
  const title: TableCell = {
    text: 'IDENTIFICAÇÃO DO SERVIÇO',
    color: '#ffffff',
    bold: true,
    fontSize: 9,
    characterSpacing: 1,
    fillColor: primary,
    margin: [0, 8, 0, 0],
  };
  const lines = listServiceFacts(facts).map(
    ({ label, value, bold }): Content => ({
      text: [{ text: `${label}:  `, color: muted }, ...wrapRuns(value, { color: ink, bold })],
      fontSize: 11,
      margin: [0, 0, 0, 6],
    }),
  );
  return {
    table: {
      widths: [contentWidth - 2 * padding],
      heights: [28, 222],
      body: [[title], [{ stack: lines, margin: [0, 14, 0, 8] }]],
    },
    layout: {
      ...tableLook([padding - 1, 0, padding - 1, 0], gridLines(1, primary)),
      // No rule between title and list.
      hLineWidth: (row: number) => (row === 1 ? 0 : 1),
    },
  };
}

interface ServiceFact {
  label: string;
  value: string;
  /**
   * Left out, not set to false, for regular text.
   */
  bold?: true;
}

/**
 * The order here is the order on the page. A fact keeps its line even when the property lacks the
 * value, so the list has the same rows on each cover.
 */
function listServiceFacts({ info, documentNumber }: MemorialCoverFacts): ServiceFact[] {
  return [
    { label: 'Imóvel', value: formatTextOrDash(info.nomeImovel), bold: true },
    { label: 'Proprietário/Contratante', value: formatTextOrDash(info.proprietario) },
    { label: 'Matrícula', value: formatTextOrDash(info.matricula) },
    { label: 'Município/UF', value: formatPlace(info) },
    { label: 'Documento Nº', value: documentNumber },
    { label: 'Responsável Técnico', value: formatTextOrDash(info.tecnico), bold: true },
  ];
}
