/*
 * Supplies the building blocks of the themed memorial: page measures, text styles, data tables,
 * numbered section headings and rows of cards. A table is made in two steps: fitColumns settles
 * the widths from the complete set of rows, then buildDataTable sets any part of those rows with
 * the settled columns. Cells and headings refer to their look by a style name, so they need the
 * dictionary from buildStyles in the same PDF document. Sizes that are both measured and printed
 * come from shared constants, because a text measured at another size than it is printed would no
 * longer fit.
 */
import type { Content, StyleDictionary, TableCell } from 'pdfmake/interfaces';
import { capitalizeLabel } from '../../core/texts';
import {
  emptyHeight,
  fitColumn,
  gridLines,
  headedStripes,
  headedTable,
  rule,
  tableLook,
} from '../../print/blocks';
import { fitText, wrapLongWords } from '../../print/measureText';
import { a4PortraitSize, computeContentWidth } from '../../print/paper';
import type { PlanTheme } from '../../print/planThemes';
import type { MemorialColumn, PaperWidth } from './memorialContent';

/** In points. */
export const memorialPdfPage = {
  width: a4PortraitSize.W,
  height: a4PortraitSize.H,
  margin: 40,
  contentWidth: computeContentWidth(40),
  marginTop: 64,
  marginBottom: 56,
} as const;

/**
 * Shared by the cell styles and by the measuring in fitColumns; the two have to change together.
 */
const tableTextSize = 8;

/**
 * The keys are the names used elsewhere: `td`, `tdC` and `tdNum` by a column's `style`, `th` by
 * table heads, `h2` by section headings. Renaming one here leaves those texts without their look.
 */
export function buildStyles(theme: PlanTheme): StyleDictionary {
  return {
    h2: { fontSize: 11.5, bold: true, color: theme.primary },
    cont: { fontSize: 9, bold: true, italics: true, color: theme.muted },
    th: { fontSize: 8, bold: true, color: '#ffffff' },
    td: { fontSize: tableTextSize, color: theme.ink },
    tdC: { fontSize: tableTextSize, bold: true, color: theme.primary, alignment: 'center' },
    tdNum: { fontSize: tableTextSize, color: theme.ink, alignment: 'right', noWrap: true },
    kvL: { fontSize: 8, bold: true, color: theme.muted },
    kvV: { fontSize: 9.5, color: theme.ink },
    para: { fontSize: 9.2, alignment: 'left', lineHeight: 1.34 },
    decl: { fontSize: 9, alignment: 'left', lineHeight: 1.3, color: theme.ink },
  };
}

/** The columns with the width that all rows need: a table in several blocks has the same in each. */
export function fitColumns<Row>(
  columns: readonly MemorialColumn<Row>[],
  rows: readonly Row[],
): MemorialColumn<Row, PaperWidth>[] {
  return columns.map((column) => {
    const { width, print } = column;
    // A number, 'auto' or '*' is passed on as it is; only a pair of limits needs measuring.
    if (typeof width !== 'object') return { ...column, width };
    // Measured in bold because `tdC` prints bold; regular letters of the same size need less room.
    // The column's title isn't measured, so `from` has to be wide enough for it.
    const needed = fitColumn(rows.map(print), { size: tableTextSize, bold: true }, width.upTo);
    // With limits 26 and 110, texts that need 18 points get 26, and texts that need 60 get 60.
    return { ...column, width: Math.max(width.from, needed) };
  });
}

export function buildDataTable<Row>(
  columns: readonly MemorialColumn<Row, PaperWidth>[],
  rows: readonly Row[],
  theme: PlanTheme,
): Content {
  return {
    table: headedTable(
      columns.map(({ title }) => ({ text: title, style: 'th', alignment: 'center' })),
      rows.map((row) =>
        columns.map(({ style, print }) => {
          const text = print(row);
          // Free text may hold a word longer than its column. Numbers are set with `noWrap`, and
          // the centred labels are left as printed, so neither gets extra break points.
          return { text: style === 'td' ? wrapLongWords(text) : text, style };
        }),
      ),
      columns.map(({ width }) => width),
    ),
    layout: {
      fillColor: headedStripes(theme.primary, theme.soft),
      ...gridLines(0.3, '#cdd7df'),
      paddingTop: () => 3.4,
      paddingBottom: () => 3.4,
    },
  };
}

/** The heading moves to the next page unless `followingHeight` more points are free below it. */
export function keepWithNext(heading: Content, followingHeight: number): Content[] {
  // The spacer makes the unbreakable block as tall as the heading plus what must follow, and the
  // negative one then takes that space back. A heading of 20 points with 60 to follow needs 80
  // free points; once placed, the next content still starts right below the heading.
  return [
    { unbreakable: true, stack: [heading, emptyHeight(followingHeight)] },
    emptyHeight(-followingHeight),
  ];
}

/** The memorial's sections in their order, which gives them their numbers. */
const sectionTitles = [
  'Resumo Técnico',
  'Identificação do Imóvel',
  'Descrição do Perímetro',
  'Quadro de Coordenadas dos Vértices',
  'Quadro de Confrontações e Alinhamentos',
  'Encerramento e Responsabilidade Técnica',
] as const;

const numberWidth = 22;
/**
 * Together with `numberWidth` it shortens the line under the title by 30 points, so that it ends
 * at the right margin.
 */
const headingGap = 8;

/**
 * The number is the title's place in `sectionTitles`, so reordering that list renumbers the
 * sections. The parameter's type admits just those titles, which keeps indexOf from returning -1
 * and printing a 0.
 */
export function buildSectionHeading(title: (typeof sectionTitles)[number], theme: PlanTheme): Content {
  const number = sectionTitles.indexOf(title) + 1;
  return {
    unbreakable: true,
    margin: [0, 14, 0, 7],
    columnGap: headingGap,
    columns: [
      {
        width: numberWidth,
        table: {
          widths: [numberWidth],
          body: [[{ text: String(number), color: '#ffffff', bold: true, fontSize: 11, alignment: 'center' }]],
        },
        layout: tableLook([0, 3, 0, 3], { fillColor: theme.primary }),
      },
      {
        width: '*',
        stack: [
          { text: title, style: 'h2' },
          rule(memorialPdfPage.contentWidth - numberWidth - headingGap, 1, theme.accent, [0, 3, 0, 0]),
        ],
      },
    ],
  };
}

/**
 * Between two cards, and also below the row, so that stacked rows are evenly spaced.
 */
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
  // Four cards in 515 points share what three gaps leave: (515 - 24) / 4 = 122.75 each.
  const cardWidth = (width - gap * (cards.length - 1)) / cards.length;
  // Gaps are columns of their own, so n cards make 2n - 1 columns; widths and cells must follow
  // the same pattern.
  return {
    table: {
      widths: cards.flatMap((_, i) => (i === 0 ? [cardWidth] : [gap, cardWidth])),
      body: [
        cards.flatMap(([label, value], i) => {
          // The text gets the card less its margin on both sides: 122.75 - 18 = 104.75.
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
  // "12,5 ha (125.000 m²)" gives "12,5 ha" and "(125.000 m²)". Without a bracket after a space
  // nothing matches, and the whole value is the main text.
  const [, main = value, bracket] = /^(.+?) (\(.+)$/.exec(value) ?? [];
  const { lines, size } = fitText(main, width, { size: 12, bold: true }, 2);
  // The engine would break a line that fits only just, and leave "ha" alone on the next one.
  const mainText: Content = { text: main, fontSize: size, noWrap: lines.length === 1 };
  if (!bracket) return [mainText];
  // Printed without wrapping, so it must be measured at the card's width or it could run out of
  // the card.
  const bracketSize = fitText(bracket, width, { size: 9, bold: true }).size;
  return [mainText, { text: bracket, fontSize: bracketSize, noWrap: true }];
}
