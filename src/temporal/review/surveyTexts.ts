import { countOf, formatTemporalArea } from '../../core/format';
import {
  emptyCampaign,
  isReviewedObservation,
  observationStatusLabels,
  sceneOfRole,
  type TemporalObservation,
  type TemporalSurvey,
} from './surveyModel';

/** How a review is written on the screen and on paper. */

/** Tells observations of the same year apart. */
export function observationOptionLabel(
  observation: TemporalObservation,
  all: readonly TemporalObservation[],
): string {
  const { year, status } = observation;
  const ofYear = all
    .filter((other) => other.year === year)
    .sort((a, b) => (a.createdAt < b.createdAt ? -1 : a.createdAt > b.createdAt ? 1 : 0));
  const date = sceneOfRole(observation, 'posterior')?.acquisitionDate;
  return [
    year,
    ...(ofYear.length > 1 ? [`observação ${ofYear.indexOf(observation) + 1}`] : []),
    ...(date ? [date.split('-').reverse().join('/')] : []),
    observationStatusLabels[status],
  ].join(' · ');
}

/** The method as it was typed; a review that nobody described has the program's own word for it. */
export function nameMethod(method = ''): string {
  return method === emptyCampaign.method ? 'Fotointerpretação visual' : method;
}

/** How far the whole review is, in one line. */
export function summarizeReview({ vectors, observations, reviewedYears }: TemporalSurvey): string {
  const years = new Set(
    [...reviewedYears, ...observations, ...vectors].map((one) => (typeof one === 'number' ? one : one.year)),
  );
  const reviewed = observations.filter(isReviewedObservation).length;
  const grossHa = vectors.reduce((sum, { areaHa = 0 }) => sum + areaHa, 0);
  return [
    countOf(vectors.length, 'polígono'),
    ...(observations.length > 0 ? [countOf(observations.length, 'observação', 'observações')] : []),
    ...(years.size > 0 ? [countOf(years.size, 'ano')] : []),
    ...(reviewed > 0 ? [countOf(reviewed, 'revisada')] : []),
    ...(grossHa > 0 ? [`${formatTemporalArea(grossHa)} brutos`] : []),
  ].join(' · ');
}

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
