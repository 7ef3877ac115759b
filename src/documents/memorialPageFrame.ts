import type { Content } from 'pdfmake/interfaces';
import { rule } from '../print/blocks';
import { technicalSupportNotice } from '../print/companyIdentity';
import { fitText } from '../print/measureText';
import type { PlanTheme } from '../print/planThemes';
import { memorialPdfPage } from './memorialLook';

/** What stands on every page of the themed memorial but its cover. */

const { width: pageWidth, margin, contentWidth } = memorialPdfPage;
const bandHeight = 30;
const bandTextTop = 9;
/** Kept free for the document's name. */
const titleWidth = 150;

export function buildHeaderBand(companyName: string, theme: PlanTheme): Content {
  const nameWidth = pageWidth - 2 * margin - titleWidth;
  const band = { type: 'rect', x: 0, w: pageWidth, lineWidth: 0 } as const;
  return {
    stack: [
      {
        canvas: [
          { ...band, y: 0, h: bandHeight, color: theme.primary },
          { ...band, y: bandHeight, h: 2, color: theme.accent },
        ],
        absolutePosition: { x: 0, y: 0 },
      },
      {
        text: companyName,
        color: '#ffffff',
        bold: true,
        fontSize: fitText(companyName, nameWidth, { size: 9, bold: true }).size,
        noWrap: true,
        absolutePosition: { x: margin, y: bandTextTop },
      },
      {
        columns: [
          {
            width: pageWidth - margin,
            text: 'MEMORIAL DESCRITIVO',
            alignment: 'right',
            color: '#dfeef2',
            fontSize: 8,
            characterSpacing: 1,
          },
        ],
        absolutePosition: { x: 0, y: bandTextTop },
      },
    ],
  };
}

interface FooterFacts {
  companyName: string;
  documentNumber: string;
  page: number;
  pageCount: number;
}

export function buildFooter(
  { companyName, documentNumber, page, pageCount }: FooterFacts,
  { muted }: PlanTheme,
): Content {
  const owner = `${companyName}  ·  Doc. ${documentNumber}`;
  return {
    margin: [margin, 6, margin, 0],
    stack: [
      rule(contentWidth, 0.5, '#d8dee9'),
      {
        margin: [0, 3, 0, 0],
        columns: [
          {
            width: '*',
            text: owner,
            fontSize: fitText(owner, 130, { size: 7.5 }, 3).size,
            color: muted,
          },
          {
            width: 'auto',
            text: technicalSupportNotice,
            fontSize: 7,
            italics: true,
            color: muted,
            alignment: 'center',
            noWrap: true,
          },
          {
            width: '*',
            text: `Pág. ${page} de ${pageCount}`,
            fontSize: 7.5,
            color: muted,
            alignment: 'right',
          },
        ],
        columnGap: 6,
      },
    ],
  };
}
