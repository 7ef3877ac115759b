import type { DocumentSegment } from '../../core/documentContext';
import { formatSegmentLine } from '../../core/format';
import { measureText, wrapText } from '../../print/measureText';
import type { ConfrontanteGroup } from '../confrontanteGroups';
import { anuenciaPage } from './anuenciaLook';

/** What the card's drawing and the count of its lines share. */
export const cardLook = { inset: 14, captionSize: 8.5, nameSize: 10.5, sideSize: 8.5 } as const;
export const cardCaptions = {
  name: 'Nome do confrontante:  ',
  sides: 'Trecho(s) de divisa:  ',
} as const;
export const sideGap = '    ';

/** The sides as the card lists them. The mark between two stays with the first: no line begins with one. */
export const listSideTexts = (sides: readonly DocumentSegment[]): string[] =>
  sides.map((side, i) => formatSegmentLine(side) + (i < sides.length - 1 ? `${sideGap}·` : ''));

const captionFont = { size: cardLook.captionSize, bold: true };
const nameFont = { size: cardLook.nameSize, bold: true };
const sideFont = { size: cardLook.sideSize };

/** A line of the name takes the height of so many lines of sides. */
const nameLineHeight = 1.2;
/**
 * The lines of sides for which a page with a letterhead has room, below the section's title or alone, with the
 * declaration and the places to sign under them. Counted on printed pages: a card with larger letters or margins has
 * room for fewer, which its test tells.
 */
const mostLines = { firstCard: 33.2, otherCard: 39.2 } as const;

/** Whether a neighbour's card stands on one page. The engine tells only after the document is made. */
export function fitsOnPage(group: ConfrontanteGroup, cardNumber: number): boolean {
  return countLines(group) <= (cardNumber === 1 ? mostLines.firstCard : mostLines.otherCard);
}

/** The height of the neighbour's name and the sides, in lines of sides. */
function countLines({ nome, segmentos }: ConfrontanteGroup): number {
  const width = anuenciaPage.contentWidth - 2 * cardLook.inset;
  const nameLines = wrapText(cardCaptions.name + nome, width, nameFont, true).length;
  const gapWidth = measureText(sideGap, sideFont);
  let lines = nameLines * nameLineHeight + 1;
  let filled = measureText(cardCaptions.sides, captionFont);
  for (const side of listSideTexts(segmentos)) {
    const sideWidth = measureText(side, sideFont);
    if (filled + sideWidth > width) {
      lines += Math.ceil(sideWidth / width);
      filled = 0;
    }
    filled += sideWidth + gapWidth;
  }
  return lines;
}
