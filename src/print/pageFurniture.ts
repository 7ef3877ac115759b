import type { Content, Node, NodeQueries } from 'pdfmake/interfaces';
import { rule } from './blocks';
import { fitText, measureText, type TextFont } from './measureText';
import { a4PortraitSize } from './paper';

/** What stands around the text on every page of a report: letterhead or bands, running header, footer. */

interface PageBand {
  x?: number;
  y?: number;
  w?: number;
  h: number;
  color: string;
}

/** The company's letterhead over the whole page, or else coloured bands. */
export function buildBackground(
  letterhead: string | undefined,
  bands: PageBand[],
  { W: width, H: height }: { W: number; H: number } = a4PortraitSize,
): Content {
  if (letterhead) return { image: letterhead, width, height };
  return {
    canvas: bands.map(({ x = 0, y = 0, w = width, h, color }) => ({
      type: 'rect',
      x,
      y,
      w,
      h,
      color,
      lineWidth: 0,
    })),
  };
}

/**
 * What an ordinary letterhead takes of an upright page: its head with logo and name, and its foot with the address
 * below the document's own footer. In points.
 */
const letterheadRoom = { top: 110, bottom: 108 } as const;

type PageMargins = [left: number, top: number, right: number, bottom: number];

/** A page's margins, wide enough for the letterhead where there is one. */
export function leaveLetterheadRoom(
  [left, top, right, bottom]: PageMargins,
  letterhead: string | undefined,
): PageMargins {
  if (!letterhead) return [left, top, right, bottom];
  return [left, Math.max(top, letterheadRoom.top), right, Math.max(bottom, letterheadRoom.bottom)];
}

interface RunningPlace {
  marginX: number;
  top: number;
  /** Between the margins. */
  width: number;
}

interface RunningText {
  text: string;
  size: number;
  color: string;
  letterSpacing?: number;
}

/** The company on the left, in one line whatever its length, and the document's name on the right. */
export function buildRunningHeader(
  { marginX, top, width }: RunningPlace,
  company: RunningText,
  document: RunningText,
): Content {
  const documentWidth = measureText(document.text, document) + 4;
  const { size } = fitText(company.text, width - documentWidth - 10, { ...company, bold: true });
  return {
    margin: [marginX, top, marginX, 0],
    columns: [
      {
        width: width - documentWidth - 8,
        text: company.text,
        bold: true,
        noWrap: true,
        color: company.color,
        // Smaller letters stand closer: with the full spacing a long name would run into the document's.
        characterSpacing: company.letterSpacing && (company.letterSpacing * size) / company.size,
        fontSize: size,
      },
      {
        width: '*',
        text: document.text,
        noWrap: true,
        alignment: 'right',
        color: document.color,
        characterSpacing: document.letterSpacing,
        fontSize: document.size,
      },
    ],
  };
}

interface PageFooterLook {
  marginX: number;
  top?: number;
  width: number;
  rule: { thickness: number; color: string };
  /** From the rule to the texts. */
  gap: number;
  color: string;
  size?: number;
  /** Before the page's number. */
  pageWord?: 'Página' | 'Pág.';
  pageColor?: string;
  left: string;
  middle: string;
  middleFont?: { size: number; italics?: boolean };
  above?: Content;
  below?: Content;
}

/** A rule over three texts, the last one the page's number. */
export function buildPageFooter(look: PageFooterLook, page: number, pageCount: number): Content {
  const { marginX, top = 0, width, gap, color, size = 7.5, pageWord = 'Página' } = look;
  const { size: middleSize, italics } = look.middleFont ?? { size: 7, italics: true };
  const middle = fitLines(look.middle, 0.6 * width, { size: middleSize });
  const middleFont = { size: middle.fontSize };
  const middleWidth = Math.max(...middle.text.split('\n').map((line) => measureText(line, middleFont))) + 2;
  const sideWidth = (width - middleWidth) / 2;
  return {
    margin: [marginX, top, marginX, 0],
    stack: [
      rule(width, look.rule.thickness, look.rule.color),
      ...(look.above ? [look.above] : []),
      {
        margin: [0, gap, 0, 0],
        columns: [
          { width: sideWidth, color, ...fitLines(look.left, sideWidth - 8, { size }) },
          {
            width: middleWidth,
            ...middle,
            italics,
            color,
            alignment: 'center',
            noWrap: true,
          },
          {
            width: sideWidth,
            text: `${pageWord} ${page} de ${pageCount}`,
            fontSize: size,
            color: look.pageColor ?? color,
            alignment: 'right',
          },
        ],
      },
      ...(look.below ? [look.below] : []),
    ],
  };
}

/** A text that takes no more than three lines: a longer one is set smaller, never cut. */
function fitLines(text: string, width: number, font: TextFont) {
  const fitted = fitText(text, width, font, 3);
  return { text: fitted.lines.join('\n'), fontSize: fitted.size };
}

export interface OrphanControlOptions {
  /** Blocks that must start a page. */
  forceNewPageIds?: string[];
  orphanHeadlineLevel?: number;
  /** Share of the page below which a headline of that level may not start: it needs a few lines after it. */
  orphanRatio?: number;
}

/** A block that begins higher than this share of a page counts as its first one. */
const pageStart = 0.02;

/** The engine's page-break test: no section title stands alone at the foot of a page. */
export function createOrphanControl({
  forceNewPageIds = [],
  orphanHeadlineLevel = 1,
  orphanRatio = 0.86,
}: OrphanControlOptions = {}) {
  return (
    block: Pick<Node, 'id' | 'headlineLevel'> & Partial<Pick<Node, 'startPosition'>>,
    queries: Pick<NodeQueries, 'getFollowingNodesOnPage'>,
  ): boolean => {
    const ratio = block.startPosition?.verticalRatio;
    if (block.id && forceNewPageIds.includes(block.id)) return ratio !== undefined && ratio > pageStart;
    if (block.headlineLevel !== orphanHeadlineLevel) return false;
    return ratio === undefined ? queries.getFollowingNodesOnPage().length === 0 : ratio >= orphanRatio;
  };
}
