import { formatSegmentLine } from '../core/format';
import { measureText } from '../print/measureText';
import { anuenciaPage } from './anuenciaLook';
import type { ConfrontanteGroup } from './confrontanteGroups';

/** What the card's drawing and the count of its lines share. */
export const cardLook = { inset: 14, captionSize: 8.5, nameSize: 10.5, sideSize: 8.5 } as const;
/** The longer caption of the card and the mark between two sides, each a little more than it takes. */
const captionWidth = 100;
const gapWidth = 25;

/**
 * The lines of name and sides for which a page with a letterhead has room, below the section's title or alone, with
 * the declaration and the places to sign under them. Counted on printed pages: a card with larger letters or margins
 * has room for fewer, which its test tells.
 */
const mostLines = { firstCard: 33, otherCard: 39 } as const;

/** Whether a neighbour's card stands on one page. The engine tells only after the document is made. */
export function fitsOnPage(group: ConfrontanteGroup, cardNumber: number): boolean {
  return countLines(group) <= (cardNumber === 1 ? mostLines.firstCard : mostLines.otherCard);
}

/** The lines that the neighbour's name and the sides take. */
function countLines({ nome, segmentos }: ConfrontanteGroup): number {
  const width = anuenciaPage.contentWidth - 2 * cardLook.inset;
  const nameWidth = captionWidth + measureText(nome, { size: cardLook.nameSize, bold: true });
  let lines = Math.ceil(nameWidth / width) + 1;
  let filled = captionWidth;
  for (const side of segmentos) {
    const sideWidth = measureText(formatSegmentLine(side), { size: cardLook.sideSize });
    if (filled + sideWidth > width) {
      lines += Math.ceil(sideWidth / width);
      filled = 0;
    }
    filled += sideWidth + gapWidth;
  }
  return lines;
}
