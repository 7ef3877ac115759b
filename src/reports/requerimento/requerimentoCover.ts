import type { Column, Content, ContentTable, TableCell } from 'pdfmake/interfaces';
import { handwritingLine } from '../../core/format/formatText';
import { type LabelledValue, rowLines, tableLook } from '../../print/blocks';
import { fitText, wrapLongWords } from '../../print/measureText';
import { buildCompanyMonogram, isImageDataUrl } from '../../print/reportFacts';
import {
  type DocumentKitTokens,
  documentKitGrid,
  documentTitleFont,
  documentKitTypeScale as type,
} from './requerimentoBlocks';

export interface DocumentCoverFacts {
  logoDataUrl?: string;
  empresa: string;
  title: string;
  subtitle: string;
  meta: LabelledValue[];
}

const { CW: contentWidth } = documentKitGrid;
const logoSide = 58;
const metaWidth = 168;
/** Left and right of the title, which takes what logo and meta table leave. */
const titleGaps = { left: 14, right: 10 };

/** The head of the letter: logo, title, and a small table with number and date. */
export function buildCoverHeader(facts: DocumentCoverFacts, tokens: DocumentKitTokens): Content {
  return {
    stack: [
      {
        columns: [
          buildLogo(facts, tokens),
          buildTitle(facts, tokens),
          { width: metaWidth, ...buildMetaTable(facts.meta, tokens) },
        ],
      },
      {
        margin: [0, 12, 0, 0],
        canvas: [
          { type: 'line', x1: 0, y1: 0, x2: contentWidth, y2: 0, lineWidth: 1.4, lineColor: tokens.primary },
          { type: 'rect', x: 0, y: -1.2, w: 128, h: 2.4, color: tokens.accent, lineWidth: 0 },
        ],
      },
    ],
  };
}

function buildLogo({ logoDataUrl, empresa }: DocumentCoverFacts, tokens: DocumentKitTokens): Column {
  return isImageDataUrl(logoDataUrl)
    ? { width: logoSide, image: logoDataUrl, fit: [logoSide, logoSide] }
    : buildFootedMonogram(empresa, tokens);
}

/** The company's initials over a square with a coloured foot. */
function buildFootedMonogram(company: string, { primary, accent, white }: DocumentKitTokens): Column {
  const footHeight = 10;
  // Of the square, above and below the initials.
  const [above, below] = [14, 18];
  const square = { w: logoSide, h: logoSide, r: 9, color: primary };
  const foot = { w: logoSide, h: footHeight, r: 5, color: accent };
  return {
    width: logoSide,
    stack: [
      {
        canvas: [
          { type: 'rect', x: 0, y: 0, ...square, lineWidth: 0 },
          { type: 'rect', x: 0, y: logoSide - footHeight, ...foot, lineWidth: 0 },
        ],
      },
      {
        text: buildCompanyMonogram(company),
        color: white,
        bold: true,
        fontSize: 22,
        alignment: 'center',
        // From below the square up onto it.
        margin: [0, above - logoSide, 0, below],
      },
    ],
  };
}

function buildTitle({ title, subtitle }: DocumentCoverFacts, { muted }: DocumentKitTokens): Column {
  const { left, right } = titleGaps;
  const width = contentWidth - logoSide - metaWidth - left - right;
  const { size } = fitText(title, width, documentTitleFont);
  const characterSpacing = (documentTitleFont.letterSpacing * size) / documentTitleFont.size;
  return {
    width: '*',
    margin: [left, 4, right, 0],
    stack: [
      { text: title, style: 'docTitle', fontSize: size, characterSpacing, noWrap: true },
      { text: wrapLongWords(subtitle), color: muted, fontSize: 10.5, margin: [0, 3, 0, 0] },
    ],
  };
}

function buildMetaTable(entries: LabelledValue[], { borderWarm, softLite }: DocumentKitTokens): ContentTable {
  const cellInset = 8;
  const labelWidth = 32;
  const valueWidth = metaWidth - labelWidth - 4 * cellInset;
  const printValue = (value: string): TableCell => {
    if (value !== handwritingLine) return { text: wrapLongWords(value), style: 'metaV' };
    const { size } = fitText(value, valueWidth, { size: type.metaValue });
    return { text: value, style: 'metaV', fontSize: size, noWrap: true };
  };
  return {
    table: {
      widths: [labelWidth, valueWidth],
      body: entries.map(({ label, value }): TableCell[] => [
        { text: label.toUpperCase(), style: 'metaL', margin: [0, 1.5, 0, 0] },
        printValue(value),
      ]),
    },
    layout: tableLook([cellInset, 4, cellInset, 4], {
      ...rowLines(0.4, borderWarm),
      fillColor: softLite,
    }),
  };
}
