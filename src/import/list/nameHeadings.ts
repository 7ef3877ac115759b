import { type ColumnRule, type HeadingTest, normalizeHeader } from './headingWords';

/** Which column holds the names of the points. */

const wordsOfNames =
  /^(?:nome|name|nombre|ponto|point|punto|pto|pnt|vertice|vertex|marco|estacao|station|id|no|num|numero|number|codigo|cod|identificacao|d(?:[ao]|el?)|of|alvo|target|campo|feature|gps|gnss)$/;
const isNamePhrase: HeadingTest = (heading) => heading.split('_').every((word) => wordsOfNames.test(word));

/**
 * Headings over the names of the points, the likeliest first. Tables also number the vertices beside their names, and
 * total stations name the point that they stand on. "Nome do confrontante" and "Ponto de referência" name others.
 */
const nameHeadings: HeadingTest[] = [
  (heading) => /^(?:nome|name|nombre|ponto|point|punto|pt|pto|pnt)s?$/.test(heading),
  (heading) => /^(?:(?:codigo|cod|nome|id)_(?:d[oe]_)?)?(?:vertice|vertex|vert|marco)s?$/.test(heading),
  (heading) =>
    /ponto|point|punto|pto|pnt|nome|name|nombre|vertice|vertex|marco/.test(heading) && isNamePhrase(heading),
  (heading) => heading === 'estacao' || heading === 'station' || heading === 'descricao_ponto',
  (heading) => heading === 'id',
  (heading) => /^(?:no|num|numero)$/.test(heading),
];

/** Columns that may hold the points' names, the likeliest first. */
export const listNameColumns = (header: readonly string[]): number[] =>
  rankNameColumns(header.map(normalizeHeader));

const rankNameColumns = (headings: readonly string[]) =>
  headings
    .map((heading, column) => ({ column, rank: nameHeadings.findIndex((isOfName) => isOfName(heading)) }))
    .filter(({ rank }) => rank >= 0)
    .sort((a, b) => a.rank - b.rank)
    .map(({ column }) => column);

export const findName: ColumnRule = (headings) => {
  const [name] = rankNameColumns(headings);
  return name === undefined ? {} : { name };
};
