/*
 * Checks the one-line summary of a review, the labels that tell observations of one year apart,
 * and how areas are written.
 */
import { expect, test } from 'vitest';
import { formatTemporalArea } from '../../core/formatHectares';
import { emptyTemporalSurvey } from './emptySurvey';
import { testObservation, testVector } from './survey.testkit';
import { withObservations } from './surveyChanges';
import { listObservationsByYear } from './surveyModel';
import { observationOptionLabel, summarizeReview } from './surveyTexts';

test('sums the review up in a line', () => {
  const drafts = [2019, 2021].map((year) => testObservation({ year, status: 'rascunho' }));
  const observations = [...drafts, testObservation({ year: 2019 })];
  const summarize = (areaHa?: number) =>
    summarizeReview(
      withObservations(emptyTemporalSurvey(), observations, {
        vectors: [testVector({ year: 2019, areaHa })],
      }),
    );
  // Without an area the sum stays 0, so no hectares appear. The year 2019 occurs in two
  // observations and the polygon but counts once.
  expect(summarize()).toBe('1 polígono · 3 observações · 2 anos · 1 revisada');
  expect(summarize(12.5)).toMatch(/ · 12,50 ha brutos$/);
  // The polygon count is the only part that is shown even at zero.
  expect(summarizeReview(emptyTemporalSurvey())).toBe('0 polígonos');
});

test('lists observations so that two of a year can be told apart', () => {
  // `a` stands before `b` but was created later, so numbering by `createdAt` makes it number 2.
  const [a, b, c] = [
    testObservation({ year: 2019, createdAt: '2', status: 'rascunho', scenes: [] }),
    testObservation({ year: 2019, createdAt: '1' }),
    testObservation({ year: 2021, createdAt: '3', scenes: [] }),
  ] as const;
  expect(listObservationsByYear([a, b, c]).map((one) => observationOptionLabel(one, [a, b, c]))).toEqual([
    '2021 · Revisado — com ocorrência',
    '2019 · observação 1 · 01/08/2015 · Revisado — com ocorrência',
    '2019 · observação 2 · Rascunho',
  ]);
  // Below 0.1 ha the text changes to square metres: 0.0999 ha is 999 m².
  expect([undefined, 0.0999, 0.1, 1234.5].map(formatTemporalArea)).toEqual([
    '—',
    '999 m²',
    '0,10 ha',
    '1.234,50 ha',
  ]);
});
