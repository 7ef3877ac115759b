/*
 * Follows chooseYear through a chain of choices, where each step starts from the survey or the
 * observation id that an earlier one returned. The chain shows when an observation is added, moved
 * to another year or dropped, and that polygons keep theirs.
 */
import { expect, test } from 'vitest';
import { testObservation, testVector } from '../survey.testkit';
import { chooseYear, withoutObservation } from './chooseYear';
import { emptyTemporalSurvey } from './emptySurvey';

test('another year is chosen for what comes next, and dates nothing anew', () => {
  const observations = [
    testObservation({ id: 'done', year: 2015 }),
    testObservation({ id: 'drawn', year: 2018, status: 'rascunho', scenes: [] }),
  ];
  // This polygon keeps the draft "drawn" from being blank although it has no scenes, so choosing
  // 2019 adds an observation instead of moving it.
  const vectors = [testVector({ id: 'a', year: 2018, observationId: 'drawn' })];
  const survey = { ...emptyTemporalSurvey(), observations, vectors };
  const yearsOf = (given: typeof survey) => given.observations.map(({ year }) => year);

  const next = chooseYear(survey, { id: 'drawn' }, 2019);
  expect(yearsOf(next.survey)).toEqual([2015, 2018, 2019]);
  // The new one holds nothing yet: it moves along instead of leaving a trail.
  const later = chooseYear(next.survey, { id: next.observationId }, 2021);
  expect(yearsOf(later.survey)).toEqual([2015, 2018, 2021]);
  expect(later.observationId).toBe(next.observationId);
  const back = chooseYear(later.survey, { id: later.observationId }, 2015);
  // The year 2015 already has an observation, so that one is chosen and the blank one of 2021
  // goes.
  expect([yearsOf(back.survey), back.observationId]).toEqual([[2015, 2018], 'done']);
  expect(back.survey.vectors).toEqual(vectors);

  // Whose pictures are on their way is blank no longer.
  const awaiting = { id: next.observationId, isAwaitingPictures: true };
  const waited = chooseYear(next.survey, awaiting, 2021);
  expect(yearsOf(waited.survey)).toEqual([2015, 2018, 2019, 2021]);
  expect(yearsOf(chooseYear(next.survey, awaiting, 2015).survey)).toEqual([2015, 2018, 2019]);

  const without = withoutObservation(survey, 'drawn');
  // The observation takes its polygon along, and both ids are noted as removed.
  expect([without.vectors, without.removed]).toEqual([[], ['drawn', 'a']]);
});
