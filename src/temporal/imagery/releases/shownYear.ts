import { formatDay } from '../../../core/dates';
import { compareTexts } from '../../isoDays';

/** How much of a year can be seen between two pictures. */

/** The days of two pictures that are compared, as YYYY-MM-DD. */
type DayPair = readonly [from: string, to: string];

/** Whether a change within the year can be seen by comparing the pictures. */
export const showsYear = (year: number, [from, to]: DayPair) =>
  from < to && from <= `${year}-12-31` && to >= `${year}-01-01`;

/**
 * Whether pairs of pictures miss a year's beginning, or more than half of it. They are taken together: where one ends,
 * another may go on.
 */
export function isSeenInPart(year: number, ...pairs: readonly DayPair[]): boolean {
  let seenUntil = `${year}-01-01`;
  for (const [from, to] of pairs.toSorted(([one], [other]) => compareTexts(one, other))) {
    if (from <= seenUntil && to > seenUntil) seenUntil = to;
  }
  return seenUntil < `${year}-07-01`;
}

/** Tells which part of a year two pictures don't show; undefined when they show all of it or nothing. */
export function describeUnseen(year: number, from = '', to = ''): string | undefined {
  if (!from || !to || !showsYear(year, [from, to])) return undefined;
  const [missesStart, missesEnd] = [from > `${year}-01-01`, to < `${year}-12-31`];
  const [first, last] = [formatDay(from), formatDay(to)];
  if (!isSeenInPart(year, [from, to]))
    return missesEnd ? `As imagens mostram ${year} até ${last}.` : undefined;
  const part = `As imagens mostram só parte de ${year}`;
  const before = 'o que mudou antes já está na primeira';
  if (!missesEnd) return `${part}, de ${first} em diante: ${before}.`;
  return missesStart
    ? `${part}, de ${first} a ${last}: ${before}, e o que mudou depois, em nenhuma.`
    : `${part}, até ${last}: o que mudou depois não está em nenhuma.`;
}
