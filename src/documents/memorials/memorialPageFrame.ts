/*
 * Supplies the background, header and footer of a pdfmake document. With a letterhead the header
 * is left out, as its white and pale texts are meant for the coloured band. The footer is
 * described once and completed for each page with its number and the page count.
 */
import type { TDocumentDefinitions } from 'pdfmake/interfaces';
import { buildBackground, buildPageFooter, buildRunningHeader } from '../../print/pageFurniture';
import type { PlanTheme } from '../../print/planThemes';
import { technicalSupportNotice } from '../../print/reportFacts';
import { memorialPdfPage } from './memorialLook';

const { margin: marginX, contentWidth: width } = memorialPdfPage;
/**
 * Together with the accent line of 2 points the band ends at 32, well inside the top margin of 64,
 * so it doesn't reach the content.
 */
const bandHeight = 30;

/**
 * What stands on every page of the themed memorial but its cover: the letterhead, or else a coloured band with the
 * company's name; and the footer.
 */
export function buildPageFrame(
  { companyName, documentNumber }: { companyName: string; documentNumber: string },
  letterhead: string | undefined,
  { primary, accent, muted }: PlanTheme,
): Pick<TDocumentDefinitions, 'background' | 'header' | 'footer'> {
  const bands = [
    { h: bandHeight, color: primary },
    { y: bandHeight, h: 2, color: accent },
  ];
  // A function, so that pdfmake gets newly built content for each page; it adds its own layout
  // data to the nodes it is given.
  const buildHeader = () =>
    buildRunningHeader(
      { marginX, top: 9, width },
      { text: companyName, size: 9, color: '#ffffff' },
      { text: 'MEMORIAL DESCRITIVO', size: 8, color: '#dfeef2', letterSpacing: 1 },
    );
  const footer = {
    marginX,
    top: 6,
    width,
    rule: { thickness: 0.5, color: '#d8dee9' },
    gap: 3,
    color: muted,
    left: `${companyName}  ·  Doc. ${documentNumber}`,
    middle: technicalSupportNotice,
    pageWord: 'Pág.',
  } as const;
  return {
    background: () => buildBackground(letterhead, bands),
    header: letterhead ? undefined : buildHeader,
    footer: (page, pageCount) => buildPageFooter(footer, page, pageCount),
  };
}
