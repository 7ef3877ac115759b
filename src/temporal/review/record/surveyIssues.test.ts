/*
 * Checks which issue codes a survey yields, in which order, and what is left of it for a report.
 * The date cases run through `between`, which builds a survey around a single observation; the
 * other tests put observations and vectors together by hand. Codes are compared as whole lists, so
 * an extra issue fails a test just as a lacking one does.
 */
import { expect, test } from 'vitest';
import { testObservation, testScene, testSurvey, testVector } from '../survey.testkit';
import { reviewedSurveyForReport, validateTemporalSurvey } from './surveyIssues';
import type { TemporalSurvey } from './surveyModel';

const issuesOf = (given: TemporalSurvey) => validateTemporalSurvey(given).issues.map(({ code }) => code);
/**
 * The status without occurrence demands no vector, so only the rules about scenes can add codes
 * here.
 */
const between = (before?: string, after?: string) => {
  const observation = testObservation({
    year: 2021,
    status: 'revisado_sem_ocorrencia',
    scenes: [testScene('anterior', before), testScene('posterior', after)],
  });
  return issuesOf(testSurvey([observation]));
};

// Both ends may lie just outside or inside the year: 2020-12-31 to 2021-01-01 is enough for 2021.
// A date that doesn't exist or is absent gives its own code alone, because the chronology is not
// judged then.
test.each<[string | undefined, string | undefined, string[]]>([
  ['2020-12-31', '2021-01-01', []],
  ['2019-01-01', '2024-02-29', []],
  ['2022-01-01', '2023-01-01', ['evidence-chronology-invalid']],
  ['2021-05-05', '2021-05-05', ['evidence-chronology-invalid']],
  ['2018-01-01', '2020-12-31', ['evidence-chronology-invalid']],
  ['2020-12-31', '2023-02-30', ['evidence-date-invalid']],
  [undefined, '2021-05-05', ['evidence-before-required']],
])('a year 2021 seen between %s and %s', (before, after, expected) => {
  expect(between(before, after)).toEqual(expected);
});

test('names what a report still lacks, in order', () => {
  expect(issuesOf(testSurvey([], [], ' '))).toEqual([
    'campaign-name-required',
    'reviewed-observation-required',
  ]);
  const seen = testObservation({ id: 'a' });
  const nothing = testObservation({ id: 'b', status: 'revisado_sem_ocorrencia' });
  // In turn: no link, a link to nothing, and a link to `b` with another year. The last one breaks
  // two rules, as it still counts as linked to `b`, which may have no vectors.
  const vectors = [
    testVector(),
    testVector({ observationId: 'gone' }),
    testVector({ observationId: 'b', year: 2016 }),
  ];
  expect(issuesOf(testSurvey([seen, nothing], vectors))).toEqual([
    'vector-observation-required',
    'vector-observation-not-found',
    'vector-year-mismatch',
    'observation-vector-required',
    'observation-vector-forbidden',
  ]);
  // A second anterior scene: the dates are judged by the first one, so only the doubling is
  // reported.
  const third = testScene('anterior', '2010-01-01');
  const doubled = { ...seen, scenes: [...seen.scenes, third] };
  expect(issuesOf(testSurvey([doubled], [testVector({ observationId: 'a' })]))).toEqual([
    'evidence-role-duplicated',
  ]);
});

test('a report sees only reviewed years and what was found in them', () => {
  const observations = [
    testObservation({ id: 'a' }),
    testObservation({ id: 'b', status: 'rascunho', year: 2016 }),
    testObservation({ id: 'c', status: 'revisado_sem_ocorrencia', year: 2017 }),
  ];
  // Only the first stays: the second differs in year from its observation, the third hangs on a
  // draft. Year 2017 counts as reviewed although nothing was found in it.
  const vectors = [
    testVector({ id: '1', observationId: 'a' }),
    testVector({ id: '2', observationId: 'a', year: 2016 }),
    testVector({ id: '3', observationId: 'b', year: 2016 }),
  ];
  const reduced = reviewedSurveyForReport(testSurvey(observations, vectors));
  expect(reduced.vectors.map(({ id }) => id)).toEqual(['1']);
  expect(reduced.reviewedYears).toEqual([2015, 2017]);
});
