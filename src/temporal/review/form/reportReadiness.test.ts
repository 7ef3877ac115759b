/*
 * Pins down the Portuguese sentences that tell how ready a survey is for the report. The cases
 * start from the testkit's observation, scenes and polygons and override only some fields, so the
 * expected texts lean on the kit's defaults too.
 */
import { expect, test } from 'vitest';
import { emptyTemporalSurvey } from '../record/emptySurvey';
import { validateTemporalSurvey } from '../record/surveyIssues';
import { testObservation, testScene, testVector } from '../survey.testkit';
import { describeLeftOut, describeMissing, describeProgress } from './reportReadiness';

test('names what stays out of the report, and the year in which something is missing', () => {
  const observations = [
    testObservation({ id: 'a', year: 2018, scenes: [] }),
    testObservation({ id: 'b', year: 2019, status: 'rascunho' }),
    testObservation({ id: 'c', year: 2021, status: 'rascunho' }),
  ];
  // One polygon for 2018, one for 2019 and two for 2021. The observation of 2018 isn't a draft, so
  // three of the four are left out, while 2021 is named once.
  const vectors = ['a', 'b', 'c', 'c'].map((observationId, index) =>
    testVector({ observationId, year: [2018, 2019, 2021, 2021][index] }),
  );
  // With the campaign named, the first issue that the last check meets belongs to 2018, which has
  // no scenes.
  const campaign = { ...emptyTemporalSurvey().campaign, name: 'Série' };
  const survey = { ...emptyTemporalSurvey(), campaign, observations, vectors };
  expect(describeLeftOut(survey)).toBe(
    '3 polígonos ficam fora do relatório: 2019 e 2021 ainda estão em rascunho.',
  );
  expect(describeLeftOut({ observations, vectors: vectors.slice(0, 2) })).toBe(
    '1 polígono fica fora do relatório: 2019 ainda está em rascunho.',
  );
  expect(describeLeftOut({ observations, vectors: vectors.slice(0, 1) })).toBeUndefined();
  expect(describeMissing(validateTemporalSurvey(survey).issues[0], survey)).toMatch(/^2018: Anexe e date/);
});

// The rows follow the branches of `describeProgress`: drafts, then the first issue, then ready. In
// a draft, polygons take the place of the remark about pictures. The row with 2019 fails because
// the kit's pair runs from August 2014 to August 2015.
test.each([
  [{ status: 'rascunho', scenes: [] }, 0, 'Rascunho'],
  [{ status: 'rascunho' }, 0, 'imagens anexadas · falta o resultado'],
  [{ status: 'rascunho' }, 1, '1 polígono · falta o resultado'],
  [{ scenes: [] }, 0, 'falta contornar a ocorrência'],
  [{ scenes: [] }, 2, '2 polígonos · faltam as imagens'],
  [{ year: 2019 }, 1, '1 polígono · as imagens não mostram 2019'],
  [
    { scenes: [testScene('anterior', '2014-08-01'), testScene('posterior', '2035-08-01')] },
    1,
    '1 polígono · confira as datas das imagens',
  ],
  [{}, 1, '1 polígono · pronta para o relatório'],
  [{ status: 'revisado_sem_ocorrencia' }, 0, 'pronta para o relatório'],
] as const)('says how far an observation is: %j with %i polygons', (fields, count, text) => {
  const observation = testObservation({ id: 'a', ...(fields as object) });
  const { year } = observation;
  const vectors = Array.from({ length: count }, () => testVector({ observationId: 'a', year }));
  expect(describeProgress(observation, vectors)).toBe(text);
});

test('a pair that doesn’t show its year is told with its dates', () => {
  const observation = testObservation({ id: 'a', year: 2019 });
  const survey = { ...emptyTemporalSurvey(), observations: [observation] };
  // The empty message shows that the sentence for this code is built from the observation's scenes
  // and not from the issue's text.
  const issue = { code: 'evidence-chronology-invalid', message: '', observationId: 'a' } as const;
  expect(describeMissing(issue, survey)).toBe(
    '2019: As imagens vão de 01/08/2014 a 01/08/2015. Escolha um par em que a primeira seja a mais antiga e que abranja 2019.',
  );
});
