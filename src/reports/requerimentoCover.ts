/*
 * Lays out a letter's head as three columns above a coloured rule. Logo and meta table have fixed
 * widths, and the title's share is worked out from the same constants, because its font size has
 * to be fitted before pdfmake lays out the columns. Whoever changes a width or gap should do it in
 * those constants, so that the measured and the printed width stay equal.
 */
import type { Column, Content, ContentTable, TableCell } from 'pdfmake/interfaces';
import { buildCompanyMonogram, isImageDataUrl } from '../print/companyIdentity';
import type { LabelledValue } from '../print/labelledValues';
import { wrapLongWords } from '../print/longWords';
import { fitText } from '../print/measureText';
import { rowLines, tableLook } from '../print/tableLook';
import { type DocumentKitTokens, documentKitGrid, documentKitTypeScale as type } from './requerimentoLook';

export interface DocumentCoverFacts {
  logoDataUrl?: string;
  empresa: string;
  title: string;
  subtitle: string;
  meta: LabelledValue[];
}

const { CW: contentWidth } = documentKitGrid;
/**
 * Shared by logo and monogram, so the title has the same room whichever is drawn.
 */
const logoSide = 58;
const metaWidth = 168;
/** Left and right of the title, which takes what logo and meta table leave. */
const titleGaps = { left: 14, right: 10 };

/** The head of the letter: logo, title, and a small table with number and date. */
export function buildCoverHeader(facts: DocumentCoverFacts, tokens: DocumentKitTokens): Content {
  // The accent bar reaches from 1.2 above the rule to 1.2 below it, so it sits centred on it. It
  // comes second in the canvas to be painted over the rule.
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
  // A missing logo, or a text that is no image data URL, falls back to the initials.
  return isImageDataUrl(logoDataUrl)
    ? { width: logoSide, image: logoDataUrl, fit: [logoSide, logoSide] }
    : buildFootedMonogram(empresa, tokens);
}

/** The company's initials over a square with a coloured foot. */
function buildFootedMonogram(company: string, { primary, accent, white }: DocumentKitTokens): Column {
  const footHeight = 10;
  // The lineHeight serves only the sums for the margins; pdfmake is given just the font size.
  const initials = { fontSize: 22, lineHeight: 26 };
  // A little above the middle, for the foot.
  const belowInitials = (logoSide - initials.lineHeight) / 2 + 2;
  const square = { w: logoSide, h: logoSide, r: 9, color: primary };
  const foot = { w: logoSide, h: footHeight, r: 5, color: accent };
  // With a side of 58, belowInitials is (58 - 26) / 2 + 2 = 18. The text is lifted by 44, takes 26
  // and leaves 18 below, so the stack ends where the square does.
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
        fontSize: initials.fontSize,
        alignment: 'center',
        // Up onto the square.
        margin: [0, -belowInitials - initials.lineHeight, 0, belowInitials],
      },
    ],
  };
}

function buildTitle({ title, subtitle }: DocumentCoverFacts, { muted }: DocumentKitTokens): Column {
  const { left, right } = titleGaps;
  const width = contentWidth - logoSide - metaWidth - left - right;
  // Has to agree with the docTitle style in weight and character spacing, or the fitted size would
  // be measured for another text than the printed one. As the title may not wrap, a size too large
  // would run into the meta table.
  const font = { size: type.docTitle, bold: true, letterSpacing: 2 };
  return {
    width: '*',
    margin: [left, 4, right, 0],
    stack: [
      { text: title, style: 'docTitle', fontSize: fitText(title, width, font).size, noWrap: true },
      { text: wrapLongWords(subtitle), color: muted, fontSize: 10.5, margin: [0, 3, 0, 0] },
    ],
  };
}

function buildMetaTable(entries: LabelledValue[], { borderWarm, softLite }: DocumentKitTokens): ContentTable {
  const cellInset = 8;
  const labelWidth = 32;
  // Two cells with an inset on either side: 168 - 32 - 4 * 8 = 104 points.
  const valueWidth = metaWidth - labelWidth - 4 * cellInset;
  const printValue = (value: string): TableCell => {
    // True for underscores alone. Such a value is shrunk to fit 103.5 points instead of being
    // broken like a long word; an empty value does not match and prints at the normal size.
    const isLineToFill = /^_+$/.test(value);
    return isLineToFill
      ? {
          // It takes one line of the table.
          text: value,
          fontSize: fitText(value, valueWidth - 0.5, { size: type.metaValue }).size,
          style: 'metaV',
        }
      : { text: wrapLongWords(value), fontSize: type.metaValue, style: 'metaV' };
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
