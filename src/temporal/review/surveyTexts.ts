import { countOf, formatDecimal } from '../../core/format';
import {
  emptyCampaign,
  isReviewedObservation,
  observationStatusLabels,
  sceneOfRole,
  type TemporalObservation,
  type TemporalSurvey,
} from './surveyModel';

/** How a review is written on the screen and on paper. */

export function formatTemporalArea(areaHa: number | undefined): string {
  if (areaHa === undefined || !Number.isFinite(areaHa)) return '—';
  if (areaHa < 0.1) return `${(areaHa * 10_000).toFixed(0)} m²`;
  return `${formatDecimal(areaHa, 2)} ha`;
}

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

/**
 * What the two pictures of a year, each with its day, leave unseen of it. Nothing where they lie before and after all of
 * it, or show none of it.
 */
export function describeUnseen(year: number, from = '', to = ''): string | undefined {
  const [isLate, isEarly] = [from > `${year}-01-01`, to !== '' && to < `${year}-12-31`];
  if (!from || !to || from >= to || from > `${year}-12-31` || to < `${year}-01-01`) return undefined;
  const [first, last] = [from, to].map((day) => day.split('-').reverse().join('/'));
  if (isLate && isEarly) {
    return `As imagens mostram só parte de ${year}, de ${first} a ${last}: o que mudou antes já está na primeira, e o que mudou depois, em nenhuma.`;
  }
  if (isLate) {
    return `As imagens mostram só parte de ${year}, de ${first} em diante: o que mudou antes já está na primeira.`;
  }
  return isEarly ? `As imagens mostram ${year} até ${last}.` : undefined;
}
