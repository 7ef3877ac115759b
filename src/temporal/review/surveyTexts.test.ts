import { expect, test } from 'vitest';
import { describeUnseen } from '../imagery/shownYear';
import { emptyTemporalSurvey } from './emptySurvey';
import { testObservation, testVector } from './survey.testkit';
import { withObservations } from './surveyChanges';
import { summarizeReview } from './surveyTexts';

test.each([
  ['2012-08-21', '2014-08-08', undefined],
  ['2013-08-21', '2014-08-08', /^As imagens mostram só parte de 2013, de 21\/08\/2013 em diante/],
  ['2012-08-21', '2013-08-08', /^As imagens mostram 2013 até 08\/08\/2013\.$/],
  ['2013-02-01', '2013-08-08', /^As imagens mostram só parte de 2013, de 01\/02\/2013 a 08\/08\/2013/],
  ['2012-08-21', '2013-03-08', /^As imagens mostram só parte de 2013, até 08\/03\/2013/],
  // What shows nothing of the year is refused elsewhere.
  ['2014-08-21', '2015-08-08', undefined],
  ['2013-08-21', undefined, undefined],
])('says what the pictures of %s and %s leave unseen of 2013', (from, to, text) => {
  const unseen = describeUnseen(2013, from, to);
  if (text) expect(unseen).toMatch(text);
  else expect(unseen).toBeUndefined();
});

test('sums the review up in a line', () => {
  const drafts = [2019, 2021].map((year) => testObservation({ year, status: 'rascunho' }));
  const observations = [...drafts, testObservation({ year: 2019 })];
  const summarize = (areaHa?: number) =>
    summarizeReview(
      withObservations(emptyTemporalSurvey(), observations, {
        vectors: [testVector({ year: 2019, areaHa })],
      }),
    );
  expect(summarize()).toBe('1 polígono · 3 observações · 2 anos · 1 revisada');
  expect(summarize(12.5)).toMatch(/ · 12,50 ha brutos$/);
  expect(summarizeReview(emptyTemporalSurvey())).toBe('0 polígonos');
});
