/*
 * Builds the strip at the head of a page and the line at its foot. The header is painted at
 * absolute page coordinates, so it reaches the paper's edges and takes no room in the flow; the
 * footer only gathers its texts and measures and hands them to the shared buildPageFooter.
 */
import type { Content } from 'pdfmake/interfaces';
import { technicalSupportNotice } from '../print/companyIdentity';
import { fitText } from '../print/measureText';
import { buildPageFooter } from '../print/pageFurniture';
import type { PlanTheme } from '../print/planThemes';
import { memorialPdfPage } from './memorialLook';

/** What stands on every page of the themed memorial but its cover. */

const { width: pageWidth, margin, contentWidth } = memorialPdfPage;
const bandHeight = 30;
/**
 * Shared by the company's name and the document's title, so that both start at the same height in
 * the band.
 */
const bandTextTop = 9;
/** Kept free for the document's name. */
const titleWidth = 150;

export function buildHeaderBand(companyName: string, theme: PlanTheme): Content {
  // The name shrinks to what is left beside the title's 150, since it may not wrap and would
  // otherwise run into it.
  const nameWidth = pageWidth - 2 * margin - titleWidth;
  // Common to the band and the 2 high accent line directly under it, both as wide as the paper.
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
  // as const keeps the literal values in the type instead of widening them to string and number.
  const look = {
    marginX: margin,
    top: 6,
    width: contentWidth,
    rule: { thickness: 0.5, color: '#d8dee9' },
    gap: 3,
    color: muted,
    left: `${companyName}  ·  Doc. ${documentNumber}`,
    middle: technicalSupportNotice,
    pageWord: 'Pág.',
  } as const;
  return buildPageFooter(look, page, pageCount);
}
