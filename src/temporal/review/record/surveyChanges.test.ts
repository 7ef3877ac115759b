/*
 * Checks that a change to the observations works out the reviewed years afresh, and that editing
 * one scene leaves the others as they were.
 */
import { expect, test } from 'vitest';
import { testObservation, testScene, testSurvey } from '../survey.testkit';
import { emptyTemporalSurvey } from './emptySurvey';
import { changeScene, withObservations } from './surveyChanges';

test('only observations say what was reviewed once they change', () => {
  const before = { ...emptyTemporalSurvey(), reviewedYears: [2015] };
  // A draft yields no year, so the 2015 handed in is replaced, not merged.
  expect(withObservations(before, [testObservation({ status: 'rascunho' })]).reviewedYears).toEqual([]);
});

test('a scene keeps its other words when one changes', () => {
  const first = testSurvey([testObservation({ id: 'a', scenes: [testScene('anterior', '2014-01-01')] })]);
  // No posterior scene exists yet, so this call adds one; the next finds the anterior scene and
  // lays the cloud cover over it, keeping its date.
  const second = changeScene(first, 'a', 'posterior', { provider: 'USGS' });
  const third = changeScene(second, 'a', 'anterior', { cloudCoverPct: 3 });
  expect(third.observations[0]!.scenes).toMatchObject([
    { role: 'anterior', acquisitionDate: '2014-01-01', cloudCoverPct: 3 },
    { role: 'posterior', provider: 'USGS' },
  ]);
});
