/** What a pair of pictures shows of a year. */

/** Whether pictures of two moments show between them what changed in a year. */
export const showsYear = (from: number, to: number, year: number) =>
  from < to && from <= Date.UTC(year, 11, 31) && to >= Date.UTC(year, 0, 1);

/** Of two pictures, each with its day: most of the year, or its beginning, can't be seen between them. */
export const isSeenInPart = (year: number, from: string, to: string) =>
  from > `${year}-01-01` || to < `${year}-07-01`;

/** What two pictures leave unseen of a year. Nothing where they lie before and after all of it, or show none of it. */
export function describeUnseen(year: number, from = '', to = ''): string | undefined {
  if (!from || !to || from >= to || from > `${year}-12-31` || to < `${year}-01-01`) return undefined;
  const [isLate, isEarly] = [from > `${year}-01-01`, to < `${year}-12-31`];
  const [first, last] = [from, to].map((day) => day.split('-').reverse().join('/'));
  if (!isSeenInPart(year, from, to)) return isEarly ? `As imagens mostram ${year} até ${last}.` : undefined;
  const part = `As imagens mostram só parte de ${year}`;
  const before = 'o que mudou antes já está na primeira';
  if (!isEarly) return `${part}, de ${first} em diante: ${before}.`;
  return isLate
    ? `${part}, de ${first} a ${last}: ${before}, e o que mudou depois, em nenhuma.`
    : `${part}, até ${last}: o que mudou depois não está em nenhuma.`;
}
