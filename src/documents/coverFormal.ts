/*
 * Builds the content of a memorial cover as a list of blocks, each set at a fixed place on the
 * page. The coloured bands come first in the list, so the logo or initials and the company's name
 * are painted over them. Everything below is centred under the bands, down to the framed list of
 * facts and the place and date. These last two share one stack, so a frame that grows pushes the
 * date down instead of covering it.
 */
import type { Content } from 'pdfmake/interfaces';
import { formatPlace, formatTextOrDash } from '../core/format';
import { tableLook } from '../print/blocks';
import { buildCompanyMonogram, findCompanyLogo } from '../print/companyIdentity';
import type { PlanTheme } from '../print/planThemes';
import { listCompanyNumbers } from '../print/reportFacts';
import {
  coverPage,
  type MemorialCoverFacts,
  placeAndDate,
  placed,
  rect,
  serviceText,
  shapes,
} from './coverParts';

const { width: pageWidth, margin, contentWidth } = coverPage;

/** The company across the top, the property in a framed list. */
export function buildFormalCover(facts: MemorialCoverFacts, theme: PlanTheme): Content[] {
  // The top band is 150 high and the accent line fills 150 to 155. A logo is fitted into 92 by 70
  // from y 42, so it ends at 112 at the latest, inside the band. Without a logo the initials take
  // the same 92 wide column.
  const { company, companyName, info } = facts;
  const logo = findCompanyLogo(company);
  return [
    shapes([rect(0, 0, pageWidth, 150, theme.primary), rect(0, 150, pageWidth, 5, theme.accent)]),
    logo
      ? { image: logo, fit: [92, 70], absolutePosition: { x: 40, y: 42 } }
      : placed(40, 52, 92, {
          text: buildCompanyMonogram(companyName),
          color: '#ffffff',
          bold: true,
          fontSize: 34,
          alignment: 'center',
        }),
    placed(150, 56, pageWidth - 150 - margin, {
      stack: [
        { text: companyName, color: '#ffffff', bold: true, fontSize: 16, margin: [0, 0, 0, 5.6] },
        { text: listCompanyNumbers(company).join('   ·   '), color: '#d9c9cf', fontSize: 9 },
      ],
    }),
    placed(margin, 220, contentWidth, {
      text: 'MEMORIAL DESCRITIVO',
      color: theme.primary,
      bold: true,
      fontSize: 26,
      alignment: 'center',
    }),
    placed(margin, 256, contentWidth, {
      text: serviceText(info).toUpperCase(),
      color: theme.accent,
      fontSize: 11,
      characterSpacing: 2,
      alignment: 'center',
    }),
    placed(margin, 360, contentWidth, {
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

/** A list of what was done, for whom and by whom, in a frame with a title. */
function buildServiceFrame({ info, documentNumber }: MemorialCoverFacts, theme: PlanTheme): Content {
  // The distance from the outer edge of the frame to its text, border included.
  const boxPadding = 12;
  // Label, value and whether the value is bold. A row without the third entry leaves `bold`
  // undefined and prints in normal weight.
  const lines: [string, string, boolean?][] = [
    ['Imóvel', formatTextOrDash(info.nomeImovel), true],
    ['Proprietário/Contratante', formatTextOrDash(info.proprietario)],
    ['Matrícula', formatTextOrDash(info.matricula)],
    ['Município/UF', formatPlace(info)],
    ['Documento Nº', documentNumber],
    ['Responsável Técnico', formatTextOrDash(info.tecnico), true],
  ];
  // Row heights are least heights in pdfmake: a long name that wraps can make the second row
  // taller than 222.
  return {
    table: {
      widths: [contentWidth - 2 * boxPadding],
      heights: [28, 222],
      body: [
        [
          {
            text: 'IDENTIFICAÇÃO DO SERVIÇO',
            color: '#ffffff',
            bold: true,
            fontSize: 9,
            characterSpacing: 1,
            fillColor: theme.primary,
            margin: [0, 8, 0, 0],
          },
        ],
        [
          {
            stack: lines.map(([label, value, bold]) => ({
              text: [
                { text: `${label}:  `, color: theme.muted },
                { text: value, color: theme.ink, bold },
              ],
              fontSize: 11,
              margin: [0, 0, 0, 6],
            })),
            margin: [0, 14, 0, 8],
          },
        ],
      ],
    },
    layout: {
      ...tableLook([0, 0, 0, 0]),
      hLineWidth: (row: number) => (row === 1 ? 0 : 1),
      vLineWidth: () => 1,
      hLineColor: () => theme.primary,
      vLineColor: () => theme.primary,
      // The border takes 1 of the 12, so the padding is 11. Both sides then use 24, which is what
      // the column width leaves free, and the frame is exactly `contentWidth` wide.
      paddingLeft: () => boxPadding - 1,
      paddingRight: () => boxPadding - 1,
    },
  };
}
