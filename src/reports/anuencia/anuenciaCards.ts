import type { Content, TableCell } from 'pdfmake/interfaces';
import { formatDistance, formatSegmentLine } from '../../core/format/format';
import type { DocumentSegment } from '../../core/memorial/documentContext';
import { gridLines, tableLook } from '../../print/blocks';
import { measureText, type Run, wrapRuns, wrapText } from '../../print/measureText';
import { shortLabel } from '../../ui/drawing/shortLabel';
import { type ConfrontanteGroup, groupConfrontantes, isWatercourse } from '../confrontanteGroups';
import {
  type AnuenciaColors,
  anuenciaPage,
  buildDateField,
  buildFieldRow,
  buildLineField,
} from './anuenciaLook';

/** A card for each neighbour who signs. The section's heading stays with the first one. */
export function buildCards(
  heading: Content,
  sides: readonly DocumentSegment[],
  colors: AnuenciaColors,
): Content[] {
  const { muted } = colors;
  const all = groupConfrontantes(sides);
  const groups = all.filter((group) => !isWatercourse(group));
  const waters = all.filter(isWatercourse);
  const [first, ...more] = groups.map((group, i) => buildAnuenciaCard(group, i + 1, colors));
  const note = (text: string): Content => ({ text, color: muted, fontSize: 9, italics: true });
  return [
    {
      unbreakable: !groups[0] || fitsOnPage(groups[0], 1),
      stack: [
        heading,
        { text: countGroups(groups), color: muted, fontSize: 8.5, margin: [0, 0, 0, 10] },
        first ??
          note(
            waters.length > 0
              ? 'Todas as divisas são cursos d’água.'
              : 'Nenhum segmento de divisa disponível — os quadros de anuência serão gerados quando o perímetro tiver segmentos.',
          ),
      ],
    },
    ...more,
    ...(waters.length > 0 ? [buildWaters(waters, colors)] : []),
  ];
}

/** Boundaries that nobody signs for. */
function buildWaters(waters: readonly ConfrontanteGroup[], { ink, muted }: AnuenciaColors): Content {
  const heading: Content = {
    text: 'Divisas com cursos d’água, sem confrontante que assine por elas:',
    bold: true,
    color: muted,
    fontSize: 8.5,
  };
  const lines = waters.map(
    ({ nome, segmentos, extensao }): Content => ({
      text: [
        ...wrapRuns(nome, { bold: true }),
        { text: `  ·  ${segmentos.length} trecho(s), ${formatDistance(extensao)}` },
      ],
      color: ink,
      fontSize: 9,
      margin: [0, 3, 0, 0],
    }),
  );
  // The heading stays with what follows it.
  const beginning: Content = { unbreakable: true, stack: [heading, ...lines.slice(0, 1)] };
  return { margin: [0, 2, 0, 12], stack: [beginning, ...lines.slice(1)] };
}

function countGroups(groups: readonly ConfrontanteGroup[]): string {
  if (groups.length === 0) return 'Não há divisas com confrontantes que assinem.';
  const informed = groups.filter(({ informado }) => informado).length;
  const uninformed = groups.length - informed;
  return (
    `${groups.length} quadro(s) de anuência  ·  ${informed} confrontante(s) informado(s)` +
    (uninformed > 0 ? `  ·  ${uninformed} trecho(s) sem confrontante informado` : '')
  );
}

/** A long name is shortened in the head, which repeats on every page; the card has the whole name. */
const shortenName = (name: string) => shortLabel(name, 300);

/** Characters; a side's line up to this length fits into a line of the card and is never broken. */
const longestWholeSide = 90;

/** The place for one neighbour's data and signature. */
export function buildAnuenciaCard(group: ConfrontanteGroup, number: number, colors: AnuenciaColors): Content {
  // A longer card goes on, under its repeated head, on the next page.
  const isWhole = fitsOnPage(group, number);
  const tag = `CONFRONTANTE ${String(number).padStart(2, '0')}`;
  // The page that is signed names the neighbour too.
  const title = isWhole ? tag : `${tag} — ${shortenName(group.nome)}`;
  return {
    unbreakable: isWhole,
    margin: [0, 0, 0, 12],
    table: {
      headerRows: 1,
      widths: ['*'],
      body: [[buildCardHead(group, title, colors)], [buildCardBody(group, colors)]],
    },
    layout: tableLook([0, 0, 0, 0], {
      ...gridLines(1, colors.frame),
      hLineWidth: (line) => (line === 1 ? 0.7 : 1),
    }),
  };
}

function buildCardHead(
  { segmentos, extensao }: ConfrontanteGroup,
  title: string,
  { primary }: AnuenciaColors,
): TableCell {
  return {
    fillColor: primary,
    margin: [cardLook.inset, 7, cardLook.inset, 7],
    columns: [
      { width: '*', text: title, style: 'cardTag' },
      {
        width: '*',
        text: `Extensão total: ${formatDistance(extensao)}  ·  ${segmentos.length} trecho(s)`,
        style: 'cardMeta',
        alignment: 'right',
      },
    ],
  };
}

function buildCardBody({ nome, informado, segmentos }: ConfrontanteGroup, colors: AnuenciaColors): TableCell {
  const { ink, muted, white } = colors;
  const caption = (text: string) => ({ text, bold: true, color: muted, fontSize: cardLook.captionSize });
  const nameStyle = informado
    ? { bold: true, color: ink, fontSize: cardLook.nameSize }
    : { italics: true, color: muted, fontSize: 9.5 };
  return {
    fillColor: white,
    margin: [cardLook.inset, 12, cardLook.inset, 14],
    stack: [
      {
        text: [
          caption(cardCaptions.name),
          ...wrapRuns(nome, nameStyle),
          // Who signs fills in the name, too.
          ...(informado ? [] : [{ text: `  ${'_'.repeat(40)}`, color: muted, fontSize: 9.5 }]),
        ],
      },
      {
        margin: [0, 5, 0, 0],
        lineHeight: 1.2,
        text: [caption(cardCaptions.sides), ...listSideRuns(segmentos, colors)],
      },
      buildDeclaration(colors),
    ],
  };
}

function listSideRuns(sides: readonly DocumentSegment[], { ink }: AnuenciaColors): Run[] {
  const style = { color: ink, fontSize: cardLook.sideSize };
  return listSideTexts(sides).flatMap((side): Run[] => [
    ...(side.length <= longestWholeSide ? [{ ...style, text: side, noWrap: true }] : wrapRuns(side, style)),
    { ...style, text: sideGap },
  ]);
}

/** What the neighbour declares, with the places to fill in and sign. */
function buildDeclaration(colors: AnuenciaColors): Content {
  return {
    unbreakable: true,
    stack: [
      {
        text: 'Declaro, na condição de confrontante do imóvel acima identificado, conhecer e concordar com a linha divisória correspondente ao(s) trecho(s) indicado(s).',
        color: colors.muted,
        fontSize: 8,
        italics: true,
        lineHeight: 1.25,
        margin: [0, 8, 0, 0],
      },
      buildFieldRow({
        above: 14,
        gap: 33,
        fields: [
          buildLineField(220, 'CPF / CNPJ', colors),
          buildLineField(220, 'Matrícula / imóvel do confrontante', colors),
        ],
      }),
      buildFieldRow({
        above: 16,
        gap: 33,
        fields: [
          buildLineField(290, 'Assinatura do(a) confrontante', colors),
          buildDateField(156, 'Data da assinatura (dia / mês / ano)', colors),
        ],
      }),
    ],
  };
}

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
