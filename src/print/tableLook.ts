import type { CustomTableLayout } from 'pdfmake/interfaces';
import { measureText, type TextFont } from './measureText';

/** Left, top, right, bottom. */
export type Insets = [number, number, number, number];

/** A table layout without lines, except for what `look` sets. */
export function tableLook(
  [left, top, right, bottom]: Insets,
  look: CustomTableLayout = {},
): CustomTableLayout {
  return {
    hLineWidth: () => 0,
    vLineWidth: () => 0,
    paddingLeft: () => left,
    paddingTop: () => top,
    paddingRight: () => right,
    paddingBottom: () => bottom,
    ...look,
  };
}

/** Around and between all cells. */
export function gridLines(width: number, color: string): CustomTableLayout {
  return { ...rowLines(width, color), vLineWidth: () => width, vLineColor: () => color };
}

/** Above, between and below the rows. */
export function rowLines(width: number, color: string): CustomTableLayout {
  return { hLineWidth: () => width, hLineColor: () => color };
}

export function linesBetweenRows(width: number, color: string): CustomTableLayout {
  return {
    hLineWidth: (line, table) => (line === 0 || line === table.table.body.length ? 0 : width),
    hLineColor: () => color,
  };
}

/** A coloured bar down the left edge. */
export function leftBar(width: number, color: string): CustomTableLayout {
  return { vLineWidth: (line) => (line === 0 ? width : 0), vLineColor: () => color };
}

/** The width of a column in which each of the texts takes one line, as far as `widest` allows. */
export function fitColumn(texts: readonly string[], font: TextFont, widest: number): number {
  const needed = texts.reduce((most, text) => Math.max(most, measureText(text, font)), 0);
  // The engine breaks a word that fills its column to the last fraction of a point.
  return Math.min(widest, needed + 0.5);
}
