/*
 * Checks the hint shown while a polygon is drawn and the text of the button that finishes it. Both
 * functions return the first condition that holds, so several rows combine conditions to fix which
 * one wins.
 */
import { expect, test } from 'vitest';
import { emptyTemporalSurvey } from '../record/emptySurvey';
import { testObservation, testVector } from '../survey.testkit';
import { describeDrawing, describeFinish } from './describeDrawing';

const now = { pendingVertices: 0, hasChosen: false };
/**
 * One stored polygon, so this survey is not empty.
 */
const drawn = { ...emptyTemporalSurvey(), vectors: [testVector({ year: 2014 })] };

// The row with two points and a 2013 picture also differs from the active year 2014, yet expects
// the hint on misplaced points: points already set come before a wrong picture year.
test.each([
  ['nothing is drawn yet', {}, now, /^Escolha o ano, abra “Históricas”/],
  ['the picture is open already', {}, { ...now, pictureYear: 2014 }, /^Toque no mapa .* em 2014$/],
  [
    'the picture is of another year',
    { survey: drawn },
    { ...now, pictureYear: 2013 },
    /em 2014\. .* de 2013$/,
  ],
  ['points are set', {}, { ...now, pendingVertices: 2, pictureYear: 2013 }, /fora do lugar/],
  ['a point takes the touches around it', {}, { ...now, pendingVertices: 2, hasChosen: true }, /aproxime/],
  [
    'the year is reviewed without a change',
    { activeObservation: testObservation({ year: 2014, status: 'revisado_sem_ocorrencia' }) },
    now,
    /sem ocorrência/,
  ],
] as const)('says what a touch does while %s', (_, open, drawing, text) => {
  // Each row overrides these defaults, and the call below supplies undefined for an observation
  // that the row doesn't give.
  const survey = { activeYear: 2014, survey: emptyTemporalSurvey(), ...open };
  expect(
    describeDrawing({ activeObservation: undefined, reshapedId: undefined, ...survey }, drawing),
  ).toMatch(text);
});

// Without an observation the corners are still counted, 2 of 3 here. A year without occurrence
// refuses even 4 corners, because status is looked at before the count.
test.each([
  [undefined, 2, 'Toque no mapa — 2/3 pontos', false],
  ['rascunho', 3, 'Concluir polígono', true],
  ['revisado_sem_ocorrencia', 2, 'Ano sem ocorrência', false],
  ['revisado_sem_ocorrencia', 4, 'Ano sem ocorrência', false],
] as const)('a polygon can be finished: %s, %d corners', (status, corners, text, canFinish) => {
  expect(describeFinish(status, corners)).toEqual({ text, canFinish });
});
