import { formatDecimal } from '../../core/format';
import { emptyCampaign, observationStatusLabels, sceneOfRole, type TemporalObservation } from './surveyModel';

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
