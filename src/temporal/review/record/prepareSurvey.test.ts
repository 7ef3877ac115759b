/*
 * Checks what opening a property's review makes of the stored survey: a draft when there is none,
 * and linked observations when only years and polygons were stored. Surveys run through
 * prepareSurvey, the older one after being normalized, and the results show that opening adds
 * structure without counting as an edit.
 */
import { expect, test } from 'vitest';
import type { PublicFeature } from '../../../core/earth/publicFeature';
import { testVector } from '../survey.testkit';
import { firstObservation, withoutObservation } from './chooseYear';
import { normalizeTemporalSurvey } from './emptySurvey';
import { prepareSurvey } from './prepareSurvey';
import { latestSurveyYear } from './surveyModel';

const feature = {
  sourceLabel: 'CAR',
  properties: { nome_imovel: ' Fazenda ' },
} as unknown as PublicFeature;

test('a property never reviewed begins with a draft of this year', () => {
  const survey = prepareSurvey(null, feature);
  expect(survey.observations).toMatchObject([{ year: latestSurveyYear(), status: 'rascunho' }]);
  expect(survey.campaign).toMatchObject({
    name: 'Série temporal — Fazenda',
    method: 'fotointerpretacao_visual',
  });
  expect(survey.campaign.id).toMatch(/^camp-/);
  // Whose only observation was deleted is no older version's.
  const emptied = prepareSurvey(withoutObservation(survey, survey.observations[0]!.id), feature);
  // With neither observations nor years left it counts as new, so it gets this year's draft
  // without the migration note.
  expect(emptied.observations).toMatchObject([{ year: latestSurveyYear() }]);
  expect(emptied.observations[0]!.notes).toBeUndefined();
});

test('what an older version took for reviewed is confirmed anew, its polygons find their years', () => {
  const stored = normalizeTemporalSurvey({
    vectors: [testVector({ year: 2012 })],
    imagerySource: '',
    updatedAt: '2020',
    reviewedYears: [2012, 2015],
  });
  // 2012 comes from both the list and the polygon but yields one observation.
  const survey = prepareSurvey(stored, feature);
  expect(survey.observations.map(({ year, notes }) => [year, notes?.slice(0, 15)])).toEqual([
    [2012, 'Registro legado'],
    [2015, 'Registro legado'],
  ]);
  expect(survey.vectors[0]!.observationId).toBe(survey.observations[0]!.id);
  // Migrated observations don't count as reviewed until someone confirms them.
  expect(survey.reviewedYears).toEqual([]);
  expect(survey.updatedAt).toBe('2020');
  // The latest year comes first, although the observations are stored in ascending order.
  expect(firstObservation(survey)!.year).toBe(2015);
});
