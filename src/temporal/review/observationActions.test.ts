/*
 * Checks that a new year for an observation reaches its own polygons and no others, and that a
 * typed note leaves the polygon list the very same array. A local variable holds the state, which
 * each `change` replaces.
 */
import { expect, test } from 'vitest';
import { buildObservationActions } from './observationActions';
import { emptyTemporalSurvey } from './record/emptySurvey';
import { testObservation, testVector } from './survey.testkit';
import { closedSurvey, type SurveySession, type SurveyState } from './surveySession';

test('the polygons of an observation follow its year, and their list stays while a note is typed', () => {
  const observations = [testObservation({ id: 'a', year: 2015 }), testObservation({ id: 'b', year: 2018 })];
  const vectors = [
    testVector({ id: 'v', year: 2015, observationId: 'a' }),
    testVector({ id: 'w', year: 2018, observationId: 'b' }),
  ];
  let state: SurveyState = {
    ...closedSurvey(),
    survey: { ...emptyTemporalSurvey(), observations, vectors },
  };
  // `updateObservation` needs no more than these two here, since it calls `tell` just when a year
  // is closed without an occurrence.
  const session: Partial<SurveySession> = {
    latest: () => state,
    change: (next) => {
      state = { ...state, survey: next(state.survey) };
    },
  };
  const { updateObservation } = buildObservationActions(session as SurveySession);
  updateObservation('a', { notes: 'Clareira ao norte.' });
  expect(state.survey.observations[0]).toMatchObject({ notes: 'Clareira ao norte.', year: 2015 });
  // The length of a long list is worked out once for each list.
  expect(state.survey.vectors).toBe(vectors);
  // Only `v` is linked to `a`: it goes from 2015 to 2016, while `w` keeps 2018.
  updateObservation('a', { year: 2016 });
  expect(state.survey.vectors.map(({ year }) => year)).toEqual([2016, 2018]);
});
