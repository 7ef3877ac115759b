/*
 * Checks which stored values `readTemporalSurvey` accepts and in what form it hands them back. The
 * cases take records from the testkit or written out here, alter a few fields, and expect either
 * null or a normalized survey. Reading filters the reviewed years before it validates, so a bad
 * year in that list is merely dropped, while a bad year in a vector refuses the whole survey.
 */
import { expect, test } from 'vitest';
import { isEmptyTemporalSurvey, normalizeTemporalSurvey } from '../record/emptySurvey';
import { changeSurvey } from '../record/surveyChanges';
import { latestSurveyYear, type TemporalVector } from '../record/surveyModel';
import { testObservation, testScene, testSurvey, testVector } from '../survey.testkit';
import { readTemporalSurvey } from './storedSurvey';

test('brings what an older version stored into today’s form, whatever years it lists', () => {
  const old = {
    vectors: [],
    imagerySource: '',
    updatedAt: 'x',
    reviewedYears: [2015, 1984, 2012, 2012.5, latestSurveyYear() + 1],
  };
  const read = readTemporalSurvey(old)!;
  expect(read).toMatchObject({ schemaVersion: 2, reviewedYears: [2012, 2015], observations: [] });
  expect(read.campaign.method).toBe('fotointerpretacao_visual');
  // Called directly, without the filter of `readTemporalSurvey`: normalizing also drops 1984,
  // 2012.5 and the coming year, and adds the observation's 2010 in its sorted place.
  expect(
    normalizeTemporalSurvey({ ...old, observations: [testObservation({ year: 2010 })] }).reviewedYears,
  ).toEqual([2010, 2012, 2015]);
  expect(isEmptyTemporalSurvey(normalizeTemporalSurvey(null))).toBe(true);
  expect(isEmptyTemporalSurvey(testSurvey([]))).toBe(false);
});

test.each<[string, unknown]>([
  ['a ring that is open', testVector({ rings: [testVector().rings[0]!.slice(0, 4)] })],
  ['a ring outside the earth', testVector({ rings: [testVector().rings[0]!.map(([x]) => [x, 91])] })],
  ['a class of another kind', { ...testVector(), classe: 'outro' }],
  ['a year too early', testVector({ year: 1984 })],
])('refuses %s', (_, vector) => {
  expect(readTemporalSurvey(testSurvey([], [vector as TemporalVector]))).toBeNull();
});

test('refuses a picture that is cloudier than wholly, and two scenes of one id', () => {
  const scene = { ...testScene('anterior'), cloudCoverPct: 101 };
  expect(readTemporalSurvey(testSurvey([testObservation({ scenes: [scene] })]))).toBeNull();
  const twice = testScene('anterior');
  expect(readTemporalSurvey(testSurvey([testObservation({ scenes: [twice, twice] })]))).toBeNull();
  // The unaltered observation passes, so the refusals above come from the 101 percent and the
  // repeated id.
  expect(readTemporalSurvey(testSurvey([testObservation()]))).not.toBeNull();
});

test('a clock that went back loses no survey, and what is changed then is still the later', () => {
  // Nine years past the latest survey year: too late for a reviewed year, but a vector or
  // observation dated so must stay readable.
  const observations = [testObservation({ year: latestSurveyYear() + 9 })];
  const ofTheFuture = {
    ...testSurvey(observations, [testVector({ year: latestSurveyYear() + 9 })]),
    updatedAt: '2099',
  };
  const read = readTemporalSurvey(ofTheFuture)!;
  expect(read.vectors).toHaveLength(1);
  // The stored time is ahead of the clock, so the new `updatedAt` must be later than the survey's
  // own, not just the present time.
  expect(changeSurvey(read, { vectors: [] }).updatedAt > '2099').toBe(true);
});
