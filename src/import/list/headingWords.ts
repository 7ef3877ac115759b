import { removeAccents } from '../../core/texts';
import type { PointColumns } from '../rawPoints';

/** What all rules about the headings of columns share. */

/** A column's name with its words in lower case, without accents, joined by "_": "Coord. E (m)" is "coord_e_m". */
export function normalizeHeader(text: string): string {
  const signed = text
    .replace(/σ/gi, 'sigma ')
    .replace(/(\p{Ll})(\p{Lu})/gu, '$1 $2')
    .toLowerCase()
    // "Nº" and "N°" number the points; without the sign they would name the northing.
    .replace(/\bn\.?\s?[º°]/, 'no');
  return removeAccents(signed)
    .replace(/[^a-z0-9]+/g, '_')
    .replace(/^_|_$/g, '');
}

export type HeadingTest = (heading: string) => boolean;

/** Finds columns for more fields, given those that the rules before it found. */
export type ColumnRule = (headings: readonly string[], found: PointColumns) => PointColumns;

/** Whether the name has the words, one after the other: a part of a word is none of them. */
export const hasWords = (heading: string, words: string) => `_${heading}_`.includes(`_${words}_`);

/** Everything here counts in metres. */
export const inOtherUnit = /_(?:[cm]m|ft|usft|feet|pes)$/;

/** Words for how exact something is. */
export const accuracy =
  /(?:^|_)(?:sigma|prec|precis\w*|qualidade_(?:[12]d|[hv]\w*)|desv\w*|d_?p|sd|std|stdev|dev|erro|err|error|rmse?|emq|qlty|cq|accuracy|acur\w*|incert\w*|inc|95|[hv](?:rms|prec|sdv)|(?:rms|sigma)[ehnv])(?:_|$)/;

export const isOfBase: HeadingTest = (heading) => /(?:^|_)base(?:_|$)/.test(heading);

/** "Lado Norte (m)" and "Confrontante Leste" tell of a side of the land. */
const ofSide =
  /(?:^|_)(?:lado|face|divisa|limite|confront\w*|vizinh\w*|dist\w*|comprimento|rumo|azimute?)(?:_|$)/;

/** Neither how exact something is, nor in other units, nor of the base or a side. */
export const isOfPoint: HeadingTest = (heading) =>
  !accuracy.test(heading) && !inOtherUnit.test(heading) && !isOfBase(heading) && !ofSide.test(heading);
