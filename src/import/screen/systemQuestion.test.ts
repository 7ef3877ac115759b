/*
 * Checks the two halves of the coordinate system question without rendering anything. The first
 * table goes from an import result to the question and the suggested fields; the second goes from
 * a question and the fields' contents to the answer that the screen acts on.
 */
import { expect, test } from 'vitest';
import type { ImportResult } from '../results';
import { findSystemQuestion, readSystemAnswer, suggestSystem } from './systemQuestion';

/**
 * Differs from the default datum, SIRGAS 2000, so that a row shows which parts were taken from the
 * survey before.
 */
const last = { datum: 'SAD 69', zone: '24', hemisphere: 'S' };

/** Of one point, in a zone that nobody named. */
const survey = (facts: Partial<ImportResult>, e = 341_000, n = 7_952_000) =>
  ({ points: [{ e, n }], detectedFormat: 'generic-csv', ...facts }) as ImportResult;

// Each row gives a title, a survey, the expected question and the suggestion as "datum
// zone+hemisphere"; a lone space means that all three are empty. In the first row only zone 24 and
// S come from `last`, not its SAD 69. In the third the northing of 95,000 tells N, which beats the
// S of `last`, while zone 24 is still taken over.
test.each([
  ['the zone of the survey before', survey({}), 'zone', 'SIRGAS 2000 24S'],
  ['the datum that the list names', survey({ coordSystem: 'SAD 69' }), 'zone', 'SAD 69 24S'],
  ['the hemisphere that the northing tells', survey({}, 341_000, 95_000), 'zone', 'SIRGAS 2000 24N'],
  ['the zone half named', survey({ coordSystem: 'UTM 23' }), 'zone', 'SIRGAS 2000 23S'],
  [
    'the zone in the name of the file',
    survey({ suggestedSystem: 'WGS 84 / UTM zone 21S' }),
    'zone',
    'WGS 84 21S',
  ],
  ['nothing where the file names it all', survey({ coordSystem: 'SAD 69 / UTM zone 23S' }), 'none', ' '],
  [
    'no datum that degrees are not read in',
    survey({ coordSystem: 'WGS84 / UTM zone 23S', isDatumAssumed: true, suggestedSystem: 'SAD 69' }),
    'datum',
    'SIRGAS 2000 23S',
  ],
  ['nothing for a grid of its own', survey({}, 1000, 5000), 'none', ' '],
  ['nothing before the user says it', survey({ needsCoordinateSystem: true }), 'system', ' '],
  [
    'what the title block says',
    survey({ needsCoordinateSystem: true, suggestedSystem: 'SAD 69 / UTM zone 23S' }),
    'system',
    'SAD 69 23S',
  ],
  [
    'only the datum of a title block without a zone',
    survey({ needsCoordinateSystem: true, suggestedSystem: 'SIRGAS 2000' }),
    'system',
    'SIRGAS 2000 ',
  ],
  [
    'the usual datum of degrees',
    survey({ coordSystem: 'WGS84 / UTM zone 23S', isDatumAssumed: true }),
    'datum',
    'SIRGAS 2000 23S',
  ],
])('suggests %s', (_, result, question, suggested) => {
  expect(findSystemQuestion(result)).toBe(question);
  // `last` is passed in every case, so the 'system' rows also prove that it is not filled in
  // unasked.
  const { datum, zone, hemisphere } = suggestSystem(result, findSystemQuestion(result), last);
  expect(`${datum} ${zone}${hemisphere}`).toBe(suggested);
});

const none = { datum: '', zone: '', hemisphere: '' };

// Expected are the system's text, whether its zone is a guess, and whether more must be said. An
// emptied zone question is not incomplete: the survey may go on without a system, though the zone
// still counts as guessed. The 'system' question stays incomplete until all of it is answered.
test.each([
  ['everything, unanswered', 'system', none, [undefined, false, true]],
  ['everything, half answered', 'system', { ...last, zone: '' }, [undefined, false, true]],
  ['everything, answered', 'system', last, ['SAD 69 / UTM zone 24S', false, false]],
  ['the zone, left as suggested', 'zone', { ...last, isGuess: true }, ['SAD 69 / UTM zone 24S', true, false]],
  ['the zone, confirmed', 'zone', last, ['SAD 69 / UTM zone 24S', false, false]],
  ['the zone, emptied', 'zone', none, [undefined, true, false]],
  ['nothing', 'none', none, [undefined, false, false]],
] as const)('asked for %s', (_, question, choice, expected) => {
  const { system, isZoneGuessed, isIncomplete } = readSystemAnswer(question, choice);
  expect([system, isZoneGuessed, isIncomplete]).toEqual(expected);
});
