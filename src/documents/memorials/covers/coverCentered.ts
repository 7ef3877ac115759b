/*
 * Builds the pdfmake content of a memorial cover set on the page's middle line. Shapes, logo,
 * titles, property, technician and footer each stand at their own page coordinates, so no block
 * pushes the next one down. That is why the owners' text is sized to a height limit and the footer
 * to a width. The facts supply the wording and the theme most of the colours.
 */
import type { Content } from 'pdfmake/interfaces';
import { formatPlace, formatTextOrDash } from '../../../core/format/formatText';
import { nameProperty } from '../../../core/memorial/propertyInfo';
import type { PropertyInfo } from '../../../core/records';
import { tableLook } from '../../../print/blocks';
import { fitText, wrapRuns } from '../../../print/measureText';
import type { PlanTheme } from '../../../print/planThemes';
import { memorialPdfPage } from '../memorialBlocks';
import {
  fitToHeight,
  type MemorialCoverFacts,
  placeAndDate,
  placed,
  placeLogo,
  rect,
  serviceText,
  shapes,
} from './coverParts';

const { width: pageWidth, height: pageHeight, margin, contentWidth } = memorialPdfPage;

const fieldHeight = 320;
const footerHeight = 40;
/** From the page's upper edge. */
const tops = { title: 212, service: 252, property: 392, technician: 700 };
/**
 * Half the width, 64, is taken off the page's middle to centre the plate. It ends at 166, above
 * the title at 212.
 */
const logoPlate = { x: pageWidth / 2 - 64, y: 70, width: 128, height: 96 };

/** Everything on the middle line, under a coloured field. */
export function buildCenteredCover(facts: MemorialCoverFacts, theme: PlanTheme): Content[] {
  const { info } = facts;
  // Pdfmake paints in list order, so the shapes come first; later they would cover the texts. The
  // white plate follows the coloured field for the same reason.
  return [
    shapes([
      rect(0, 0, pageWidth, fieldHeight, theme.primary),
      rect(0, fieldHeight, pageWidth, 5, theme.accent),
      rect(logoPlate.x, logoPlate.y, logoPlate.width, logoPlate.height, '#ffffff', 10),
      rect(0, pageHeight - footerHeight, pageWidth, footerHeight, theme.primary),
    ]),
    placeLogo(facts, placeLogoOnPlate, {
      x: logoPlate.x,
      y: logoPlate.y + 24,
      width: logoPlate.width,
      fontSize: 44,
      color: theme.primary,
    }),
    placed(margin, tops.title, contentWidth, {
      text: 'MEMORIAL DESCRITIVO',
      color: '#ffffff',
      bold: true,
      fontSize: 26,
      characterSpacing: 1,
      alignment: 'center',
    }),
    placed(margin, tops.service, contentWidth, {
      text: serviceText(info).toUpperCase(),
      color: '#dfe7f2',
      fontSize: 11,
      characterSpacing: 2,
      alignment: 'center',
    }),
    placed(margin, tops.property, contentWidth, describeProperty(info, theme)),
    placed(margin, tops.technician, contentWidth, {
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
    placeFooter(facts),
  ];
}

function placeLogoOnPlate(image: string): Content {
  const { x, y, width, height } = logoPlate;
  // A one-cell table of the plate's size lets the image be centred vertically as well as across.
  // Fitted into 104 by 78, it keeps at least 12 clear at each side and 9 above and below.
  return placed(x, y, width, {
    table: {
      widths: [width],
      heights: [height],
      body: [[{ image, fit: [104, 78], alignment: 'center', verticalAlignment: 'middle' }]],
    },
    layout: tableLook([0, 0, 0, 0]),
  });
}

function placeFooter({ company, companyName, documentNumber }: MemorialCoverFacts): Content {
  // A whole margin narrower than the page and starting at half a margin, the line stays centred on
  // the page.
  const width = pageWidth - margin;
  // A company without a CNPJ leaves no doubled separator, as that part is not in the list.
  const text = [
    companyName,
    ...(company?.cnpj ? [`CNPJ ${company.cnpj}`] : []),
    `Documento Nº ${documentNumber}`,
  ].join('  ·  ');
  return placed(margin / 2, pageHeight - 27, width, {
    text,
    color: '#ffffff',
    fontSize: fitText(text, width, { size: 9 }).size,
    noWrap: true,
    alignment: 'center',
  });
}

/** Between the property's place and the technician. */
const tallestOwners = 80;

function describeProperty(info: PropertyInfo, theme: PlanTheme): Content {
  const label = 'Proprietário/Contratante: ';
  const owners = formatTextOrDash(info.proprietario);
  // The technician's block stands at a fixed 700, so a long list of owners has to shrink to keep
  // clear of it. The label is measured in bold together with the owners, though it prints in the
  // regular face.
  return {
    stack: [
      {
        text: nameProperty(info),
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
        text: [{ text: label, color: theme.muted }, ...wrapRuns(owners, { color: theme.ink, bold: true })],
        fontSize: fitToHeight(label + owners, contentWidth, tallestOwners, { size: 11, bold: true }),
        margin: [0, 0, 0, 7.3],
      },
      {
        text: [
          { text: 'Matrícula: ', color: theme.muted },
          ...wrapRuns(formatTextOrDash(info.matricula), { color: theme.ink }),
        ],
        fontSize: 10,
      },
    ],
    alignment: 'center',
  };
}
