/*
 * Pins down which heights count as known, how finely they are printed and which sentences
 * documents add about them. Each case starts from testPoint's zeros and overrides what decides it;
 * the sentences are checked directly and through a memorial model.
 */
import { expect, test } from 'vitest';
import { buildMemorialModel } from '../memorial/memorialModel';
import { declareVertexSources } from '../memorial/memorialSentences';
import type { SurveyPoint } from '../records';
import { testPoint } from './surveyPoint.testkit';
import { formatHeight, formatSigefHeights, isHeightKnown, tellSigefHeights } from './vertexHeights';

const fixed = { solution: 'Fixo', hrms: 0.01 };
/**
 * With all precisions at 0 nothing speaks for a measurement, so `source` decides how the vertex
 * came about.
 */
const bare = { solution: 'Autônomo', pdop: 0, hrms: 0, vrms: 0 };
const measured = testPoint(0, 0, { ...fixed, source: 'file' });
const traced = testPoint(0, 0, { ...bare, source: 'traced' });

test('sea level can be measured, but not traced', () => {
  expect(isHeightKnown(testPoint(0, 0, { ...fixed, h: 0 }))).toBe(true);
  // `lacksHeight` outweighs even a measured position: its 0 is no height.
  expect(isHeightKnown(testPoint(0, 0, { ...fixed, h: 0, lacksHeight: true }))).toBe(false);
  expect(isHeightKnown(testPoint(0, 0, { ...bare, h: 0, source: 'traced' }))).toBe(false);
  expect(isHeightKnown(testPoint(0, 0, { ...bare, h: 65.5, source: 'traced' }))).toBe(true);
});

test('a height that nobody gave is a dash', () => {
  expect(formatHeight(testPoint(0, 0, { ...bare, h: 0, source: 'file' }))).toBe('—');
  expect(formatHeight(testPoint(0, 0, { ...fixed, h: 0 }))).toBe('0,000');
  expect(formatHeight(testPoint(0, 0, { ...fixed, h: 65.54 }), 1)).toBe('65,5');
  expect(formatHeight(testPoint(0, 0, { ...bare, h: 65.5, source: 'traced' }))).toBe('66');
  expect(formatHeight(testPoint(0, 0, { ...bare, h: 70.2, source: 'registry' }))).toBe('70');
});

test('heights off a model of the ground are told from measured ones', () => {
  const said = (...points: SurveyPoint[]) => declareVertexSources(buildMemorialModel(points, []));
  const sentence = 'As altitudes dos vértices sem medição provêm de um modelo digital do relevo.';
  const known = { ...measured, h: 700 };
  expect(said(known, known, { ...traced, h: 700 })).toContain(sentence);
  // Here `traced` keeps its h of 0, which counts as unknown, so there is no terrain height to
  // declare.
  expect(said(known, known, traced)).not.toContain(sentence);
});

test('where corners have two heights, SIGEF’s papers repeat those of its sheet and each says which it has', () => {
  const both = { ...measured, h: 335.923, ellipsoidalH: 345.123 };
  const onTerrain = { ...traced, h: 340 };
  // One `ellipsoidalH` switches the whole list: 335.923 gives way to 345.123, and the terrain's
  // 340, being above the sea, becomes a dash.
  expect(formatSigefHeights([both, onTerrain])).toEqual(['345,123', '—']);
  expect(formatSigefHeights([measured, onTerrain].map((point) => ({ ...point, h: 340 })))).toEqual([
    '340,000',
    '340',
  ]);
  expect(declareVertexSources(buildMemorialModel([both, both, both], []))).toMatch(
    / As altitudes são ortométricas\.$/,
  );
  expect(tellSigefHeights([both, onTerrain])).toBe(' As altitudes são elipsoidais.');
  expect(tellSigefHeights([measured])).toBe('');
  const ellipsoidal = testPoint(0, 0, { ...fixed, source: 'file', h: 345.123, isEllipsoidal: true });
  const divided = testPoint(0, 0, { ...bare, source: 'divided' });
  // The divided corner has an unmeasured 0 and is filtered out before the known heights are asked
  // whether all are ellipsoidal.
  expect(tellSigefHeights([ellipsoidal, divided])).toBe(' As altitudes são elipsoidais.');
  // `measured` has h 0 too, but a measured 0 is known and not marked ellipsoidal, so no kind can
  // be named for both.
  expect(tellSigefHeights([ellipsoidal, measured])).toBe('');
});
