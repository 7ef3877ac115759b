import { isReviewedObservation, type TemporalObservation } from './surveyModel';

/** The years that a review can have. */

export const minSurveyYear = 1985;

export const latestSurveyYear = () => new Date().getFullYear();

/**
 * The latest year that may take the place of this one. If the phone's clock was set back, a survey has years that now
 * lie in the future: they stay possible.
 */
export const latestYearBeside = (year: number) => Math.max(latestSurveyYear(), year);

/** A stored year may lie in the future, since the phone's clock may have been set back: that is no damaged record. */
export const isStorableYear = (year: unknown): year is number =>
  typeof year === 'number' && Number.isInteger(year) && year >= minSurveyYear;

export const isValidSurveyYear = (year: unknown): year is number =>
  isStorableYear(year) && year <= latestSurveyYear();

/** Those that a review can have, in ascending order, each once. */
export const listSurveyYears = (years: readonly number[]) =>
  [...new Set(years.filter(isValidSurveyYear))].sort((a, b) => a - b);

export function reviewedYearsOf(observations: readonly TemporalObservation[]): number[] {
  return listSurveyYears(observations.filter(isReviewedObservation).map(({ year }) => year));
}
