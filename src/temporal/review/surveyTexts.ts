import { countOf } from '../../core/format';
import { formatDay } from '../../core/formatDate';
import { formatTemporalArea } from '../../core/formatHectares';
import { compareTexts } from '../compareTexts';
import { emptyCampaign } from './emptySurvey';
import { observationStatusLabels } from './surveyLabels';
import {
  isReviewedObservation,
  sceneOfRole,
  type TemporalObservation,
  type TemporalSurvey,
} from './surveyModel';

/** Texts about a review, for the screen and for the report. */

/** An observation in the list to choose from. Several of one year are numbered. */
export function observationOptionLabel(
  observation: TemporalObservation,
  all: readonly TemporalObservation[],
): string {
  const { year, status } = observation;
  const ofYear = all
    .filter((other) => other.year === year)
    .sort((a, b) => compareTexts(a.createdAt, b.createdAt));
  const date = sceneOfRole(observation, 'posterior')?.acquisitionDate;
  return [
    year,
    ...(ofYear.length > 1 ? [`observação ${ofYear.indexOf(observation) + 1}`] : []),
    ...(date ? [formatDay(date)] : []),
    observationStatusLabels[status],
  ].join(' · ');
}

/** The method as it was typed. The default one is stored as a code, and has a name of its own. */
export function nameMethod(method = ''): string {
  return method === emptyCampaign.method ? 'Fotointerpretação visual' : method;
}

/** What the whole review contains, in one line. */
export function summarizeReview({ vectors, observations, reviewedYears }: TemporalSurvey): string {
  const years = new Set([...reviewedYears, ...[...observations, ...vectors].map(({ year }) => year)]);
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

/** The choices of a field, in the order of their labels. */
export const optionsOf = <Value extends string>(labels: Record<Value, string>) =>
  (Object.keys(labels) as Value[]).map((value) => ({ value, label: labels[value] }));
