/*
 * Lays out the memorial's first page in one of three designs, chosen by the theme's cover value.
 * Each design returns a flat list of items placed at absolute page coordinates, with the coloured
 * shapes first so that pictures and texts are painted over them. The helpers at the end turn
 * coordinates into layout items, and the designs share the fallback texts for service, place and
 * date. Because nothing on the page flows, moving one item does not shift the others; only rows
 * and stacks inside a single placed item push each other down.
 */
import type { CanvasElement, Content, ContentColumns } from 'pdfmake/interfaces';
import { formatCreaNumber, formatPlace, formatTextOrDash } from '../core/format';
import type { CompanyInfo, PropertyInfo } from '../core/records';
import { tableLook, wrapLongWords } from '../print/blocks';
import { buildCompanyMonogram, findCompanyLogo } from '../print/companyIdentity';
import { a4PortraitSize } from '../print/pageUtils';
import type { PlanTheme } from '../print/planThemes';
import { fitText } from '../print/sheetText';

const { W: pageWidth, H: pageHeight } = a4PortraitSize;
/**
 * The page itself has no margins, so this distance takes effect only where a design subtracts it
 * from its own coordinates and widths.
 */
const margin = 40;
const contentWidth = pageWidth - 2 * margin;

interface MemorialCoverFacts {
  companyName: string;
  documentNumber: string;
  /**
   * May be absent altogether: the designs read it with optional chaining and leave out the
   * registration lines it cannot supply.
   */
  company: CompanyInfo | null | undefined;
  info: PropertyInfo;
}

/** The first page's items; the page has no margins of its own. */
export function buildMemorialCover(facts: MemorialCoverFacts, theme: PlanTheme): Content[] {
  return coverDesigns[theme.cover](facts, theme);
}

/**
 * The Record type demands an entry for each cover value a theme can have, so adding a value to
 * PlanTheme fails to compile until a design is written for it. The functions can be named here
 * before their definitions because function declarations are hoisted.
 */
const coverDesigns: Record<PlanTheme['cover'], (facts: MemorialCoverFacts, theme: PlanTheme) => Content[]> = {
  sidebar: buildSidebarCover,
  centered: buildCenteredCover,
  formal: buildFormalCover,
};

/**
 * Design with a coloured bar down the left side, 200 wide plus a 6 wide accent strip, and the
 * title and property panel to the right of it from x = 240.
 */
function buildSidebarCover(facts: MemorialCoverFacts, theme: PlanTheme): Content[] {
  const { company, companyName, info } = facts;
  // Decides two things that must agree: with a logo the picture is placed directly on the bar,
  // without one a white tile is drawn and the monogram set on it.
  const logo = findCompanyLogo(company);
  // What remains between the panel's left edge at 240 and the right page margin. The title lines,
  // the table and the property panel all take this width, so they end at the same edge.
  const panelWidth = pageWidth - 240 - margin;
  // Items in the bar are centred in its 200 by their own numbers: the tile is 96 wide at x = 52,
  // since (200 - 96) / 2 = 52, and the logo's box is 128 wide at x = 36. A change to the bar's
  // width has to be carried through to these.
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
        ...(company?.creaEmpresa ? [registration(formatCreaNumber(company.creaEmpresa))] : []),
        ...(company?.cnpj ? [registration(`CNPJ ${company.cnpj}`)] : []),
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

  // Declared after the return but usable above it, because function declarations are hoisted.
  function registration(text: string): Content {
    return { text, color: '#cfe9f0', fontSize: 8.5, margin: [0, 0, 0, 3.2] };
  }
}

/**
 * Draws the property's details as a table of one cell, since a table can give the panel its fill,
 * its borders and a least height together. The panel is meant to measure panelWidth by at least
 * 250 from outer edge to outer edge.
 */
function propertyPanel(facts: MemorialCoverFacts, theme: PlanTheme, panelWidth: number): Content {
  const { info } = facts;
  const label = { color: theme.muted, bold: true, fontSize: 7 };
  const value = { color: theme.ink, fontSize: 10, margin: [0, 1, 0, 6] as [number, number, number, number] };
  const person = { color: theme.ink, bold: true, fontSize: 12 };
  // The border, the accent and the paddings in the layout below also enter the cell's width and
  // height. The width loses 5 + 17 + 12 + 0.8 = 34.8; the height is 250 - 1.6 - 16 - 12 = 220.4.
  // Change a padding in both places, or the panel no longer matches the width of the items around
  // it.
  const borderWidth = 0.8;
  const accentWidth = 5;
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
      // Vertical lines are counted from the left edge, so column 0 is the thick accent stripe and
      // the other line is the thin right border.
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

/**
 * Design with a deep band across the top carrying a white card and the title, the property's
 * details centred below it, and a narrow band with the company's line at the foot.
 */
function buildCenteredCover(facts: MemorialCoverFacts, theme: PlanTheme): Content[] {
  const { company, companyName, info } = facts;
  const logo = findCompanyLogo(company);
  // Wider than contentWidth: the line is placed at margin / 2, which leaves 20 on either side
  // instead of 40 and so keeps a long company name at a larger size.
  const footerWidth = pageWidth - margin;
  // Joined into one string before drawing, because its font size is fitted to the whole line. A
  // company without a CNPJ drops that part together with its separator.
  const footer = [
    companyName,
    ...(company?.cnpj ? [`CNPJ ${company.cnpj}`] : []),
    `Documento Nº ${facts.documentNumber}`,
  ].join('  ·  ');
  // The white card is drawn with or without a logo. The logo goes into a one-cell table of the
  // card's own size, 128 by 96, because the cell can centre it vertically as well; its limit of
  // 104 by 78 leaves at least 12 at the sides and 9 above and below. The monogram has no such cell
  // and is lowered by hand, from 70 to 94.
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
    placed(margin, 392, contentWidth, {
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
    }),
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
 * Design with a company letterhead across the top and the service's details listed in a framed
 * box.
 */
function buildFormalCover(facts: MemorialCoverFacts, theme: PlanTheme): Content[] {
  const { company, companyName, info } = facts;
  const logo = findCompanyLogo(company);
  // Distance from the box's outer edge to its text, border included. The cell is therefore
  // contentWidth less 24, and the layout below pads by 11 next to a line of 1, which adds up to 12
  // on each side.
  const boxPadding = 12;
  // Either number may be missing; joining the list afterwards puts a separator only between two
  // that exist, and an empty list prints as an empty line.
  const registrations = [
    ...(company?.creaEmpresa ? [formatCreaNumber(company.creaEmpresa)] : []),
    ...(company?.cnpj ? [`CNPJ ${company.cnpj}`] : []),
  ];
  // Label, value and whether the value is bold. Rows that leave out the third entry get undefined,
  // which prints in the normal weight.
  const lines: [string, string, boolean?][] = [
    ['Imóvel', formatTextOrDash(info.nomeImovel), true],
    ['Proprietário/Contratante', formatTextOrDash(info.proprietario)],
    ['Matrícula', formatTextOrDash(info.matricula)],
    ['Município/UF', formatPlace(info)],
    ['Documento Nº', facts.documentNumber],
    ['Responsável Técnico', formatTextOrDash(info.tecnico), true],
  ];
  // The letterhead's text starts at x = 150, clear of the logo or monogram, whose box ends at 40 +
  // 92 = 132.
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
        { text: registrations.join('   ·   '), color: '#d9c9cf', fontSize: 9 },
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
        {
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
            // Lines are counted from the top edge: 0 and 2 close the box, while 1, between the
            // coloured heading row and the details, is left out because the heading's fill already
            // separates them.
            hLineWidth: (row: number) => (row === 1 ? 0 : 1),
            vLineWidth: () => 1,
            hLineColor: () => theme.primary,
            vLineColor: () => theme.primary,
            // One less than boxPadding, because the vertical line takes the remaining point.
            paddingLeft: () => boxPadding - 1,
            paddingRight: () => boxPadding - 1,
          },
        },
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

/**
 * An empty service type falls back as well as a missing one, so the subtitle under the title is
 * not left blank.
 */
function serviceText(info: PropertyInfo): string {
  return info.tipoServico || 'Descrição do perímetro';
}

/**
 * Each half has its own fallback, so the comma stays between two parts even if the place or the
 * date was not filled in.
 */
function placeAndDate(info: PropertyInfo): string {
  return `${formatTextOrDash(info.localLaudo)}, ${formatTextOrDash(info.dataLaudo)}`;
}

/**
 * Puts content at a fixed spot with a fixed width. The single column is there for the width: long
 * text wraps within it, and centred text is centred in it rather than in the rest of the page. The
 * height is not limited, so content that grows can reach an item placed below it.
 */
function placed(x: number, y: number, width: number, content: Content): ContentColumns {
  return { columns: [{ width, stack: [content] }], absolutePosition: { x, y } };
}

/**
 * Anchored at the page's corner, so the coordinates of the shapes are page coordinates and match
 * those given to placed.
 */
function shapes(canvas: CanvasElement[]): Content {
  return { canvas, absolutePosition: { x: 0, y: 0 } };
}

/**
 * A filled rectangle without an outline; r rounds the corners and is left at 0 for bands that run
 * to the page's edge.
 */
function rect(x: number, y: number, w: number, h: number, color: string, r = 0): CanvasElement {
  return { type: 'rect', x, y, w, h, r, color, lineWidth: 0 };
}
