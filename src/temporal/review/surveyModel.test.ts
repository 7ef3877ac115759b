/*
 * Tests the survey's rules from reading to report: what a stored survey may contain, how changes
 * are dated and merged, which issues block a report and which parts it uses. Most tests build a
 * survey from the testkit's complete defaults and spoil one thing, so that the expected result can
 * be traced to it. Years are taken relative to the latest valid one where the present date
 * matters.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { formatTemporalArea } from '../../core/formatHectares';
import { emptyTemporalSurvey, isEmptyTemporalSurvey } from './emptySurvey';
import { normalizeTemporalSurvey } from './normalizeTemporalSurvey';
import { readTemporalSurvey } from './storedSurvey';
import { testObservation, testScene, testVector } from './survey.testkit';
import { changeScene, changeSurvey, withObservations } from './surveyChanges';
import { reviewedSurveyForReport, validateTemporalSurvey } from './surveyIssues';
import {
  listObservationsByYear,
  type TemporalObservation,
  type TemporalSurvey,
  type TemporalVector,
} from './surveyModel';
import { observationOptionLabel } from './surveyTexts';
import { isValidSurveyYear, latestSurveyYear } from './surveyYears';

/**
 * Sets the observations without going through the change functions, so the reviewed years stay
 * those of the empty survey.
 */
const survey = (
  observations: TemporalObservation[],
  vectors: TemporalVector[] = [],
  name = 'Série',
): TemporalSurvey => {
  const empty = emptyTemporalSurvey();
  return { ...empty, campaign: { ...empty.campaign, name }, observations, vectors };
};

test('brings what an older version stored into today’s form, whatever years it lists', () => {
  // Has neither observations nor a campaign. Of the listed years 1984 is too early, 2012.5 is no
  // whole year and the last is still to come; the other two come back sorted.
  const old = {
    vectors: [],
    imagerySource: '',
    updatedAt: 'x',
    reviewedYears: [2015, 1984, 2012, 2012.5, latestSurveyYear() + 1],
  };
  const read = readTemporalSurvey(old)!;
  expect(read).toMatchObject({ schemaVersion: 2, reviewedYears: [2012, 2015], observations: [] });
  expect(read.campaign.method).toBe('fotointerpretacao_visual');
  // Years of observations are joined with the listed ones: 2010 is added to 2012 and 2015.
  expect(
    normalizeTemporalSurvey({ ...old, observations: [testObservation({ year: 2010 })] }).reviewedYears,
  ).toEqual([2010, 2012, 2015]);
  expect(isEmptyTemporalSurvey(normalizeTemporalSurvey(null))).toBe(true);
  expect(isEmptyTemporalSurvey(survey([]))).toBe(false);
});

test('only observations say what was reviewed once they change', () => {
  // The listed 2015 has no observation behind it, and a draft does not count as reviewed, so the
  // first change leaves no year.
  const before = { ...emptyTemporalSurvey(), reviewedYears: [2015] };
  expect(withObservations(before, [testObservation({ status: 'rascunho' })]).reviewedYears).toEqual([]);
});

test.each<[string, unknown]>([
  ['a ring that is open', testVector({ rings: [testVector().rings[0]!.slice(0, 4)] })],
  ['a ring outside the earth', testVector({ rings: [testVector().rings[0]!.map(([x]) => [x, 91])] })],
  ['a class of another kind', { ...testVector(), classe: 'outro' }],
  ['a year too early', testVector({ year: 1984 })],
])('refuses %s', (_, vector) => {
  // One bad polygon makes the whole survey unreadable; it is not just left out.
  expect(readTemporalSurvey(survey([], [vector as TemporalVector]))).toBeNull();
});

test('refuses a picture that is cloudier than wholly, and two scenes of one id', () => {
  const scene = { ...testScene('anterior'), cloudCoverPct: 101 };
  expect(readTemporalSurvey(survey([testObservation({ scenes: [scene] })]))).toBeNull();
  const twice = testScene('anterior');
  expect(readTemporalSurvey(survey([testObservation({ scenes: [twice, twice] })]))).toBeNull();
  // The same observation with its default scenes is read, so the refusals above come from the
  // scenes put in.
  expect(readTemporalSurvey(survey([testObservation()]))).not.toBeNull();
});

test('a clock that went back loses no survey, and what is changed then is still the later', () => {
  const observations = [testObservation({ year: latestSurveyYear() + 9 })];
  const ofTheFuture = {
    ...survey(observations, [testVector({ year: latestSurveyYear() + 9 })]),
    updatedAt: '2099',
  };
  const read = readTemporalSurvey(ofTheFuture)!;
  expect(read.vectors).toHaveLength(1);
  // With the clock behind the former change, the new time is the former one plus a millisecond.
  // ISO times sort as text, so a plain comparison is enough.
  expect(changeSurvey(read, { vectors: [] }).updatedAt > '2099').toBe(true);
});

test('a program that stays open over New Year reviews the new year', () => {
  const nextYear = latestSurveyYear() + 1;
  expect(isValidSurveyYear(nextYear)).toBe(false);
  // The limit has to be worked out at each call: a latest year fixed when the module loads would
  // fail here.
  vi.setSystemTime(new Date(nextYear, 0, 1));
  onTestFinished(() => void vi.useRealTimers());
  expect(isValidSurveyYear(nextYear)).toBe(true);
});

const issuesOf = (given: TemporalSurvey) => validateTemporalSurvey(given).issues.map(({ code }) => code);
/**
 * Reviewed without an occurrence, so no polygon is needed and the scenes alone can cause issues.
 */
const between = (before?: string, after?: string) => {
  const observation = testObservation({
    year: 2021,
    status: 'revisado_sem_ocorrencia',
    scenes: [testScene('anterior', before), testScene('posterior', after)],
  });
  return issuesOf(survey([observation]));
};

// The first row touches 2021 by a single day and passes. The chronology fails when the interval
// starts after the year, has no length or ends before the year. A day that doesn't exist, or no
// day at all, gives its own code and no chronology issue besides.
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
  expect(issuesOf(survey([], [], ' '))).toEqual(['campaign-name-required', 'reviewed-observation-required']);
  const seen = testObservation({ id: 'a' });
  const nothing = testObservation({ id: 'b', status: 'revisado_sem_ocorrencia' });
  // One polygon for each broken link: none given, an unknown id, and a year 2016 under an
  // observation of 2015. The last one is still linked to "b", which may have no polygons, while
  // "a" is left without any.
  const vectors = [
    testVector(),
    testVector({ observationId: 'gone' }),
    testVector({ observationId: 'b', year: 2016 }),
  ];
  expect(issuesOf(survey([seen, nothing], vectors))).toEqual([
    'vector-observation-required',
    'vector-observation-not-found',
    'vector-year-mismatch',
    'observation-vector-required',
    'observation-vector-forbidden',
  ]);
  // Whichever of the two earlier scenes is used, 2010 or 2014, the interval up to August 2015
  // still covers the year, so the duplicate is the only issue.
  const third = testScene('anterior', '2010-01-01');
  const doubled = { ...seen, scenes: [...seen.scenes, third] };
  expect(issuesOf(survey([doubled], [testVector({ observationId: 'a' })]))).toEqual([
    'evidence-role-duplicated',
  ]);
});

test('a report sees only reviewed years and what was found in them', () => {
  const observations = [
    testObservation({ id: 'a' }),
    testObservation({ id: 'b', status: 'rascunho', year: 2016 }),
    testObservation({ id: 'c', status: 'revisado_sem_ocorrencia', year: 2017 }),
  ];
  // Only the first polygon fits: the second has another year than its observation, and the third
  // belongs to a draft. The year 2017 stays in the list because a review that found nothing is a
  // result, too.
  const vectors = [
    testVector({ id: '1', observationId: 'a' }),
    testVector({ id: '2', observationId: 'a', year: 2016 }),
    testVector({ id: '3', observationId: 'b', year: 2016 }),
  ];
  const reduced = reviewedSurveyForReport(survey(observations, vectors));
  expect(reduced.vectors.map(({ id }) => id)).toEqual(['1']);
  expect(reduced.reviewedYears).toEqual([2015, 2017]);
});

test('a scene keeps its other words when one changes', () => {
  const first = survey([testObservation({ id: 'a', scenes: [testScene('anterior', '2014-01-01')] })]);
  // The observation has no scene of this role yet, so one is appended; the next change finds the
  // first scene and keeps its date.
  const second = changeScene(first, 'a', 'posterior', { provider: 'USGS' });
  const third = changeScene(second, 'a', 'anterior', { cloudCoverPct: 3 });
  expect(third.observations[0]!.scenes).toMatchObject([
    { role: 'anterior', acquisitionDate: '2014-01-01', cloudCoverPct: 3 },
    { role: 'posterior', provider: 'USGS' },
  ]);
});

test('lists observations so that two of a year can be told apart', () => {
  const [a, b, c] = [
    testObservation({ year: 2019, createdAt: '2', status: 'rascunho', scenes: [] }),
    testObservation({ year: 2019, createdAt: '1' }),
    testObservation({ year: 2021, createdAt: '3', scenes: [] }),
  ] as const;
  // Later years come first, and within a year the earlier created one: "b" becomes number 1
  // although it is given second. The year 2021 has one observation and needs no number. The date
  // shown is that of the later scene.
  expect(listObservationsByYear([a, b, c]).map((one) => observationOptionLabel(one, [a, b, c]))).toEqual([
    '2021 · Revisado — com ocorrência',
    '2019 · observação 1 · 01/08/2015 · Revisado — com ocorrência',
    '2019 · observação 2 · Rascunho',
  ]);
  // Below a tenth of a hectare the area is written in square metres: 0.0999 ha is 999 m², while
  // 0.1 stays in hectares.
  expect([undefined, 0.0999, 0.1, 1234.5].map(formatTemporalArea)).toEqual([
    '—',
    '999 m²',
    '0,10 ha',
    '1.234,50 ha',
  ]);
});
