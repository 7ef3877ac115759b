import type { Content, TableCell } from 'pdfmake/interfaces';
import { capitalizeLabel } from '../../core/texts';
import { tableLook } from '../../print/blocks';
import { fitText } from '../../print/measureText';
import type { PlanTheme } from '../../print/planThemes';

const gap = 8;
const padding = 9;

/** Cards of one width and one height, side by side. */
export function buildCardRow(
  cards: readonly [label: string, value: string][],
  width: number,
  theme: PlanTheme,
): Content {
  // Not kept for the next document: the engine writes its measures into a cell.
  const gapCell: TableCell = { text: '', border: [false, false, false, false] };
  const cardWidth = (width - gap * (cards.length - 1)) / cards.length;
  return {
    table: {
      widths: cards.flatMap((_, i) => (i === 0 ? [cardWidth] : [gap, cardWidth])),
      body: [
        cards.flatMap(([label, value], i) => {
          const card = buildCard(label, value, cardWidth - 2 * padding, theme);
          return i === 0 ? [card] : [gapCell, card];
        }),
      ],
    },
    layout: {
      ...tableLook([0, 0, 0, 0]),
      hLineWidth: (line) => (line === 0 ? 2.4 : 0),
      hLineColor: () => theme.accent,
    },
    margin: [0, 0, 0, gap],
  };
}

function buildCard(label: string, value: string, textWidth: number, theme: PlanTheme): TableCell {
  return {
    fillColor: theme.soft,
    border: [false, true, false, false],
    margin: [padding, 7, padding, 8],
    stack: [
      {
        text: capitalizeLabel(label),
        fontSize: 6.8,
        color: theme.muted,
        bold: true,
        characterSpacing: 0.6,
      },
      { stack: breakBeforeBracket(value, textWidth), bold: true, color: theme.primary, margin: [0, 2, 0, 0] },
    ],
  };
}

/** What stands in brackets, such as an area's square metres, gets a line of its own in smaller letters. */
function breakBeforeBracket(value: string, width: number): Content[] {
  const [, main = value, bracket] = /^(.+?) (\(.+)$/.exec(value) ?? [];
  const { lines, size } = fitText(main, width, { size: 12, bold: true }, 2);
  // The engine would break a line that fits only just, and leave "ha" alone on the next one.
  const mainText: Content = { text: main, fontSize: size, noWrap: lines.length === 1 };
  if (!bracket) return [mainText];
  const bracketSize = fitText(bracket, width, { size: 9, bold: true }).size;
  return [mainText, { text: bracket, fontSize: bracketSize, noWrap: true }];
}
