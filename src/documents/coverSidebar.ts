/*
 * Builds a memorial cover in two parts: a full-height strip for the company on the left, and the
 * title, property panel and document number on the right. Blocks have fixed places and the strip
 * is drawn first, so the company's texts lie on top of it. The right side below the title is one
 * table, which lets a tall panel push the document number down. The panel itself is a second table
 * inside it, sized to fit the width it is given.
 */
import type { Content } from 'pdfmake/interfaces';
import { formatPlace, formatTextOrDash } from '../core/format';
import { tableLook, wrapLongWords } from '../print/blocks';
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

/**
 * `pageHeight` stretches the strip over the whole page and also places the strip's lower block,
 * 124 above the bottom edge.
 */
const { width: pageWidth, height: pageHeight, margin } = coverPage;

/** A coloured strip with the company on the left, the property in a panel beside it. */
export function buildSidebarCover(facts: MemorialCoverFacts, theme: PlanTheme): Content[] {
  // `company` may be null, and its address and phone may be empty. Empty ones are filtered out
  // before joining, so a phone alone prints without a separator.
  const { company, companyName, info } = facts;
  // Decides two things that must agree. Without a logo, a white plate is drawn and the initials
  // stand on it in the primary colour, which would vanish on the strip of that same colour. The
  // plate spans 52 to 148, centred in the 200 wide strip.
  const logo = findCompanyLogo(company);
  // The right side starts at 240, clear of the accent line that ends at 206, and stops at the page
  // margin.
  const panelWidth = pageWidth - 240 - margin;
  return [
    shapes([
      rect(0, 0, 200, pageHeight, theme.primary),
      rect(200, 0, 6, pageHeight, theme.accent),
      rect(232, 150, 64, 6, theme.accent),
      ...(logo ? [] : [rect(52, 64, 96, 72, '#ffffff', 10)]),
    ]),
    logo
      ? { image: logo, fit: [128, 92], absolutePosition: { x: 36, y: 60 } }
      : placed(52, 80, 96, {
          text: buildCompanyMonogram(companyName),
          color: theme.primary,
          bold: true,
          fontSize: 40,
          alignment: 'center',
        }),
    placed(24, 188, 172, {
      stack: [
        { text: companyName, color: '#ffffff', bold: true, fontSize: 14, margin: [0, 0, 0, 5.9] },
        ...listCompanyNumbers(company).map(
          (text): Content => ({ text, color: '#cfe9f0', fontSize: 8.5, margin: [0, 0, 0, 3.2] }),
        ),
      ],
    }),
    placed(24, pageHeight - 124, 168, {
      stack: [
        {
          text: 'DOCUMENTO TÉCNICO',
          color: '#bfe0ea',
          bold: true,
          fontSize: 11,
          characterSpacing: 2,
          margin: [0, 0, 0, 11],
        },
        {
          text: [company?.endereco, company?.telefone].filter(Boolean).join('  ·  '),
          color: '#a9cfda',
          fontSize: 7.2,
          margin: [0, 0, 6, 7.7],
        },
        {
          text: companyName,
          color: '#a9cfda',
          fontSize: 7.2,
        },
      ],
    }),
    placed(240, 172, panelWidth, { text: 'MEMORIAL', color: theme.primary, bold: true, fontSize: 42 }),
    placed(240, 220, panelWidth, { text: 'DESCRITIVO', color: theme.accent, bold: true, fontSize: 42 }),
    // Rows of a least height: a long name makes its row taller and moves what stands below.
    placed(240, 282, panelWidth, {
      table: {
        widths: [panelWidth],
        heights: [58, 'auto', 'auto'],
        body: [
          [{ text: serviceText(info), color: theme.muted, fontSize: 12, margin: [2, 0, 0, 8] }],
          [propertyPanel(facts, theme, panelWidth)],
          [
            {
              text: [
                { text: 'Documento Nº ', color: theme.muted },
                { text: facts.documentNumber, color: theme.ink, bold: true },
                { text: `        ${placeAndDate(info)}`, color: theme.ink, preserveLeadingSpaces: true },
              ],
              fontSize: 10,
              margin: [0, 22, 0, 0],
            },
          ],
        ],
      },
      layout: tableLook([0, 0, 0, 0]),
    }),
  ];
}

/**
 * The framed facts of the property. A missing property name or technician's title prints a general
 * word, while the other facts go through the formatters. Municipality and registration share a row
 * in two equal columns, so their long words are wrapped to stay inside.
 */
function propertyPanel(facts: MemorialCoverFacts, theme: PlanTheme, panelWidth: number): Content {
  const { info } = facts;
  const label = { color: theme.muted, bold: true, fontSize: 7 };
  // The cast keeps the margin a tuple of four; a plain array literal would widen to `number[]`,
  // which pdfmake's types refuse.
  const value = { color: theme.ink, fontSize: 10, margin: [0, 1, 0, 6] as [number, number, number, number] };
  // Carries no margin: the owner's line adds its own, while the technician's stays close to the
  // title printed under it.
  const person = { color: theme.ink, bold: true, fontSize: 12 };
  const borderWidth = 0.8;
  const accentWidth = 5;
  // Width and height are what remains of the outer size after borders and padding. The column is
  // `panelWidth` less 34.8 (5 + 17 + 12 + 0.8), and the row is 250 − 1.6 − 16 − 12 = 220.4.
  // Changing a padding or line width in the layout below means changing these sums too.
  return {
    table: {
      widths: [panelWidth - accentWidth - 17 - 12 - borderWidth],
      heights: [250 - 2 * borderWidth - 16 - 12],
      body: [
        [
          {
            stack: [
              { text: 'IMÓVEL', color: theme.muted, bold: true, fontSize: 7.5, characterSpacing: 1 },
              {
                text: info.nomeImovel || 'Imóvel',
                color: theme.ink,
                bold: true,
                fontSize: 18,
                margin: [0, 1, 0, 8],
              },
              {
                columns: [
                  {
                    stack: [
                      { text: 'MUNICÍPIO/UF', ...label },
                      { text: wrapLongWords(formatPlace(info)), ...value },
                    ],
                  },
                  {
                    stack: [
                      { text: 'MATRÍCULA', ...label },
                      { text: wrapLongWords(formatTextOrDash(info.matricula)), ...value },
                    ],
                  },
                ],
                columnGap: 8,
              },
              { text: 'PROPRIETÁRIO/CONTRATANTE', ...label },
              { text: formatTextOrDash(info.proprietario), ...person, margin: [0, 0, 0, 6] },
              { text: 'RESPONSÁVEL TÉCNICO', ...label },
              { text: formatTextOrDash(info.tecnico), ...person },
              { text: info.tituloTecnico || 'Responsável Técnico', color: theme.muted, fontSize: 8.5 },
            ],
          },
        ],
      ],
    },
    layout: {
      fillColor: theme.softLite,
      hLineWidth: () => borderWidth,
      // One column has two vertical lines: 0 is the left edge, drawn as the thick accent bar, and
      // 1 is the thin right edge. `vLineColor` makes the same split.
      vLineWidth: (column: number) => (column === 0 ? accentWidth : borderWidth),
      hLineColor: () => '#dbe7eb',
      vLineColor: (column: number) => (column === 0 ? theme.accent : '#dbe7eb'),
      paddingLeft: () => 17,
      paddingRight: () => 12,
      paddingTop: () => 16,
      paddingBottom: () => 12,
    },
  };
}
