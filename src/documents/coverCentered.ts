/*
 * Composes a memorial's cover from separate blocks at fixed heights on the page, all centred. The
 * coloured shapes lead the list and the texts and the logo are laid over them, so the colour of a
 * text has to suit the field under it: light on the primary bands, dark on the white between.
 * Texts of varying length are either given room to flow or fitted to a single line.
 */
import type { Content } from 'pdfmake/interfaces';
import { formatPlace, formatTextOrDash } from '../core/format';
import type { PropertyInfo } from '../core/records';
import { tableLook } from '../print/blocks';
import { buildCompanyMonogram, findCompanyLogo } from '../print/companyIdentity';
import { fitText } from '../print/measureText';
import type { PlanTheme } from '../print/planThemes';
import {
  coverPage,
  type MemorialCoverFacts,
  placeAndDate,
  placed,
  rect,
  serviceText,
  shapes,
} from './coverParts';

/**
 * Positions are reckoned from these page measures, so the middle of the page follows its width
 * while the heights above the foot are fixed numbers.
 */
const { width: pageWidth, height: pageHeight, margin, contentWidth } = coverPage;

/** Everything on the middle line, under a coloured field. */
export function buildCenteredCover(facts: MemorialCoverFacts, theme: PlanTheme): Content[] {
  const { company, companyName, info } = facts;
  const logo = findCompanyLogo(company);
  // Wider than the content: the footer starts at half a margin and ends half a margin before the
  // other edge.
  const footerWidth = pageWidth - margin;
  // A company without a CNPJ loses the whole entry, label and separator included. The result
  // stands on one line without wrapping, which is why its font size comes from a fit to the width,
  // starting at 9.
  const footer = [
    companyName,
    ...(company?.cnpj ? [`CNPJ ${company.cnpj}`] : []),
    `Documento Nº ${facts.documentNumber}`,
  ].join('  ·  ');
  // The shapes must stay first, or they would cover the texts. The white box is 128 wide and so
  // starts 64 left of the middle. A logo sits in a one-cell table of the box's size, which centres
  // it vertically too; held to 104 by 78, it keeps at least 12 free at the sides and 9 above and
  // below. Without a logo the monogram takes the same box, in the primary colour because the
  // ground is white.
  return [
    shapes([
      rect(0, 0, pageWidth, 320, theme.primary),
      rect(0, 320, pageWidth, 5, theme.accent),
      rect(pageWidth / 2 - 64, 70, 128, 96, '#ffffff', 10),
      rect(0, pageHeight - 40, pageWidth, 40, theme.primary),
    ]),
    logo
      ? placed(pageWidth / 2 - 64, 70, 128, {
          table: {
            widths: [128],
            heights: [96],
            body: [[{ image: logo, fit: [104, 78], alignment: 'center', verticalAlignment: 'middle' }]],
          },
          layout: tableLook([0, 0, 0, 0]),
        })
      : placed(pageWidth / 2 - 64, 94, 128, {
          text: buildCompanyMonogram(companyName),
          color: theme.primary,
          bold: true,
          fontSize: 44,
          alignment: 'center',
        }),
    placed(margin, 212, contentWidth, {
      text: 'MEMORIAL DESCRITIVO',
      color: '#ffffff',
      bold: true,
      fontSize: 26,
      characterSpacing: 1,
      alignment: 'center',
    }),
    placed(margin, 252, contentWidth, {
      text: serviceText(info).toUpperCase(),
      color: '#dfe7f2',
      fontSize: 11,
      characterSpacing: 2,
      alignment: 'center',
    }),
    placed(margin, 392, contentWidth, describeProperty(info, theme)),
    placed(margin, 700, contentWidth, {
      stack: [
        {
          text: [
            { text: 'Responsável Técnico: ', color: theme.muted },
            { text: formatTextOrDash(info.tecnico), color: theme.ink, bold: true },
          ],
          fontSize: 11,
          margin: [0, 0, 0, 7.3],
        },
        { text: placeAndDate(info), color: theme.muted, fontSize: 10 },
      ],
      alignment: 'center',
    }),
    placed(margin / 2, pageHeight - 27, footerWidth, {
      text: footer,
      color: '#ffffff',
      fontSize: fitText(footer, footerWidth, { size: 9 }).size,
      noWrap: true,
      alignment: 'center',
    }),
  ];
}

/**
 * One flowing stack instead of placed pieces, so a long property name that wraps pushes the lines
 * below it down. It starts at 392 while the technician's block stays at 700, and what is added
 * here has to fit between the two. An empty name falls back to "Imóvel", so the heading is never
 * blank; the owner and the registration go through the dash formatter instead.
 */
function describeProperty(info: PropertyInfo, theme: PlanTheme): Content {
  return {
    stack: [
      {
        text: info.nomeImovel || 'Imóvel',
        color: theme.primary,
        bold: true,
        fontSize: 22,
        margin: [0, 0, 0, 4.7],
      },
      { text: formatPlace(info, ' / '), color: theme.muted, fontSize: 12 },
      {
        canvas: [{ type: 'line', x1: 0, y1: 0, x2: 120, y2: 0, lineWidth: 2, lineColor: theme.accent }],
        margin: [0, 18.2, 0, 68],
      },
      {
        text: [
          { text: 'Proprietário/Contratante: ', color: theme.muted },
          { text: formatTextOrDash(info.proprietario), color: theme.ink, bold: true },
        ],
        fontSize: 11,
        margin: [0, 0, 0, 7.3],
      },
      {
        text: [
          { text: 'Matrícula: ', color: theme.muted },
          { text: formatTextOrDash(info.matricula), color: theme.ink },
        ],
        fontSize: 10,
      },
    ],
    alignment: 'center',
  };
}
