/*
 * Lays out a memorial's first page as a list of items at fixed places: a full-height coloured
 * strip with the company on the left, the title and the property's data beside it. Places are in
 * points from the page's upper left corner, so a block on the strip doesn't react to the length of
 * the one above it. Below the title it is different: service text, property panel and document
 * number are rows of one table, where a taller row pushes the next one down. The shapes lead the
 * list because later items are painted over earlier ones.
 */
import type { Content } from 'pdfmake/interfaces';
import { formatPlace, formatTextOrDash } from '../../../core/format/formatText';
import { nameProperty } from '../../../core/memorial/propertyInfo';
import { tableLook } from '../../../print/blocks';
import { fitWords, wrapLongWords } from '../../../print/measureText';
import type { PlanTheme } from '../../../print/planThemes';
import { describeTechnician, findCompanyLogo, listCompanyNumbers } from '../../../print/reportFacts';
import { memorialPdfPage } from '../memorialBlocks';
import {
  fitToHeight,
  type MemorialCoverFacts,
  measureHeight,
  placeAndDate,
  placed,
  placeLogo,
  rect,
  serviceText,
  shapes,
} from './coverParts';

const { width: pageWidth, height: pageHeight, margin } = memorialPdfPage;

/** The coloured strip on the left, and its edge. */
const strip = { width: 200, edgeWidth: 6, textLeft: 24, textWidth: 172 };
/**
 * The white tile behind the initials. Its middle, 52 + 96 / 2 = 100, is the middle of the
 * 200-point strip, and the logo's box of 128 points from x 36 has the same middle.
 */
const monogram = { x: 52, y: 64, width: 96, height: 72 };
/** Near white with a breath of blue; a strip in the company's own colour has the same. */
const stripTints = { numbers: '#cfe9f0', heading: '#bfe0ea', small: '#a9cfda' };
const panelEdge = '#dbe7eb';
/**
 * The strip and its edge end at 200 + 6 = 206, which leaves 34 points of air.
 */
const left = 240;
/**
 * On A4, about 595 points wide, this comes to some 315. The panel's inner width is derived from
 * it.
 */
const width = pageWidth - left - margin;
/** From the page's upper edge: beside the strip, and on it. */
const tops = { mark: 150, title: 172, secondLine: 220, service: 282 };
/**
 * The address block starts 124 points above the page's lower edge and grows downwards from there.
 */
const stripTops = { company: 188, address: pageHeight - 124 };

/** A coloured strip with the company on the left, the property in a panel beside it. */
export function buildSidebarCover(facts: MemorialCoverFacts, theme: PlanTheme): Content[] {
  // Has to agree with the choice placeLogo makes by the same lookup: the white tile belongs behind
  // the initials, and would show behind or around a logo.
  const hasLogo = findCompanyLogo(facts.company) !== undefined;
  const titleStyle = { bold: true, fontSize: 42 };
  return [
    shapes([
      rect(0, 0, strip.width, pageHeight, theme.primary),
      rect(strip.width, 0, strip.edgeWidth, pageHeight, theme.accent),
      rect(left - 8, tops.mark, 64, 6, theme.accent),
      ...(hasLogo ? [] : [rect(monogram.x, monogram.y, monogram.width, monogram.height, '#ffffff', 10)]),
    ]),
    placeLogo(facts, (image) => ({ image, fit: [128, 92], absolutePosition: { x: 36, y: 60 } }), {
      x: monogram.x,
      y: monogram.y + 16,
      width: monogram.width,
      fontSize: 40,
      color: theme.primary,
    }),
    placed(strip.textLeft, stripTops.company, strip.textWidth, describeCompany(facts)),
    placed(strip.textLeft, stripTops.address, strip.textWidth - 4, tellAddress(facts)),
    placed(left, tops.title, width, { ...titleStyle, text: 'MEMORIAL', color: theme.primary }),
    placed(left, tops.secondLine, width, { ...titleStyle, text: 'DESCRITIVO', color: theme.accent }),
    placed(left, tops.service, width, describeService(facts, theme)),
  ];
}

function describeCompany({ companyName, company }: MemorialCoverFacts): Content {
  // Measured for bold letters at the strip's text width, so the name below must be printed bold at
  // that width for the size to hold.
  const fontSize = fitWords(companyName, strip.textWidth, { size: 14, bold: true });
  return {
    stack: [
      { text: companyName, color: '#ffffff', bold: true, fontSize, margin: [0, 0, 0, 5.9] },
      ...listCompanyNumbers(company).map(
        (text): Content => ({ text, color: stripTints.numbers, fontSize: 8.5, margin: [0, 0, 0, 3.2] }),
      ),
    ],
  };
}

/** At the strip's foot. */
function tellAddress({ companyName, company }: MemorialCoverFacts): Content {
  const small = { color: stripTints.small, fontSize: 7.2 };
  // Without a company, or with neither address nor telephone, the middle line is an empty text.
  // With one of the two the filter drops the other, so no separator dot is left hanging.
  return {
    stack: [
      {
        text: 'DOCUMENTO TÉCNICO',
        color: stripTints.heading,
        bold: true,
        fontSize: 11,
        characterSpacing: 2,
        margin: [0, 0, 0, 11],
      },
      {
        ...small,
        text: [company?.endereco, company?.telefone].filter(Boolean).join('  ·  '),
        margin: [0, 0, 6, 7.7],
      },
      { ...small, text: companyName },
    ],
  };
}

/** Rows of a least height: a long name makes its row taller and moves what stands below. */
function describeService(facts: MemorialCoverFacts, theme: PlanTheme): Content {
  const { info, documentNumber } = facts;
  // The first row's 58 points put the panel's top at about 282 + 58 = 340 as long as the service
  // text is short. The zero padding keeps the panel's edge in line with the title above.
  return {
    table: {
      widths: [width],
      heights: [58, 'auto', 'auto'],
      body: [
        [{ text: serviceText(info), color: theme.muted, fontSize: 12, margin: [2, 0, 0, 8] }],
        [buildPropertyPanel(facts, theme)],
        [
          {
            text: [
              { text: 'Documento Nº ', color: theme.muted },
              { text: documentNumber, color: theme.ink, bold: true },
              { text: `        ${placeAndDate(info)}`, color: theme.ink, preserveLeadingSpaces: true },
            ],
            fontSize: 10,
            margin: [0, 22, 0, 0],
          },
        ],
      ],
    },
    layout: tableLook([0, 0, 0, 0]),
  };
}

/**
 * In points. The height is the outer one, borders included, and a least height: longer contents
 * still stretch the panel.
 */
const panel = {
  height: 250,
  /** Property and owners together, so that the technician and the date below still stand on the cover. */
  tallestNames: 280,
  border: 0.8,
  /** The coloured bar down the left edge. */
  bar: 5,
  padding: { left: 17, top: 16, right: 12, bottom: 12 },
};

/**
 * Builds a table of one cell, whose layout draws the frame and the coloured bar. The property's
 * name keeps its size and may wrap; the owners' text gives way, shrinking until both fit into
 * `tallestNames`.
 */
function buildPropertyPanel({ info }: MemorialCoverFacts, theme: PlanTheme): Content {
  const { height, border, bar, padding } = panel;
  const label = { color: theme.muted, bold: true, fontSize: 7 };
  // Two of these share a row, each about 136 points wide, so a long unbroken value has to be made
  // breakable.
  const labelled = (name: string, value: string): Content => ({
    stack: [
      { text: name, ...label },
      { text: wrapLongWords(value), color: theme.ink, fontSize: 10, margin: [0, 1, 0, 6] },
    ],
  });
  // A table's column width excludes padding and lines, so both are taken off here: about 315 - 5 -
  // 17 - 12 - 0.8 = 280. The left line is the bar, hence one border and not two.
  const textWidth = width - bar - padding.left - padding.right - border;
  const owners = formatTextOrDash(info.proprietario);
  const person = { color: theme.ink, bold: true, fontSize: 12 };
  const property = { text: nameProperty(info), bold: true, fontSize: 18 };
  // A name of two lines takes 2 × 18 × 1.33 = 47.9 points and leaves the owners 232.1. At size 12
  // a line takes 16, so 14 lines fit; 15 lines need 239.4 and are set at 11.52. If the name alone
  // uses up the 280, the owners' size ends just below 4.
  const propertyHeight = measureHeight(property.text, textWidth, { size: property.fontSize, bold: true });
  const content: Content = {
    stack: [
      { text: 'IMÓVEL', color: theme.muted, bold: true, fontSize: 7.5, characterSpacing: 1 },
      { ...property, color: theme.ink, margin: [0, 1, 0, 8] },
      {
        columns: [
          labelled('MUNICÍPIO/UF', formatPlace(info)),
          labelled('MATRÍCULA', formatTextOrDash(info.matricula)),
        ],
        columnGap: 8,
      },
      { text: 'PROPRIETÁRIO/CONTRATANTE', ...label },
      {
        text: owners,
        ...person,
        fontSize: fitToHeight(owners, textWidth, panel.tallestNames - propertyHeight, {
          size: person.fontSize,
          bold: true,
        }),
        margin: [0, 0, 0, 6],
      },
      { text: 'RESPONSÁVEL TÉCNICO', ...label },
      { text: formatTextOrDash(info.tecnico), ...person },
      { text: describeTechnician(info.tecnico, info.tituloTecnico).title, color: theme.muted, fontSize: 8.5 },
    ],
  };
  // The row's height excludes padding and borders too: 250 - 1.6 - 16 - 12 = 220.4.
  return {
    table: {
      widths: [textWidth],
      heights: [height - 2 * border - padding.top - padding.bottom],
      body: [[content]],
    },
    layout: {
      ...tableLook([padding.left, padding.top, padding.right, padding.bottom]),
      fillColor: theme.softLite,
      hLineWidth: () => border,
      // The argument counts the vertical lines: 0 is the left edge, drawn as the bar, and 1 the
      // right edge.
      vLineWidth: (column: number) => (column === 0 ? bar : border),
      hLineColor: () => panelEdge,
      vLineColor: (column: number) => (column === 0 ? theme.accent : panelEdge),
    },
  };
}
