/*
 * Checks how a vertex's origin is decided from its quality data, positioning method and source,
 * and how the origins of many vertices are put into one Portuguese sentence. The same few sample
 * points serve the sentence cases, from a single origin to too many exceptions to name.
 */
import { expect, test } from 'vitest';
import type { SurveyPoint, VertexSource } from '../records';
import { testPoint } from './surveyPoint.testkit';
import { describeVertexSources, vertexSourceOf } from './vertexSources';

const fixed = { solution: 'Fixo', hrms: 0.01 };
const bare = { solution: 'Autônomo', pdop: 0, hrms: 0, vrms: 0 };

// A positioning code can settle the matter both ways: PT1 makes a vertex measured although its
// precisions are 0, while PA1 leaves it a 'file' one in spite of an hrms of 0.02. Without any
// source the answer is 'file'.
test.each<[Partial<SurveyPoint>, VertexSource]>([
  [{ ...fixed, source: 'file' }, 'measured'],
  [{ ...bare, positioningMethod: 'PT1', source: 'file' }, 'measured'],
  [{ ...bare, positioningMethod: 'PS4', source: 'file' }, 'file'],
  // As SIGEF's spreadsheet has it: a precision for each vertex, however it came about.
  [{ ...bare, positioningMethod: 'PA1', source: 'file', hrms: 0.02, vrms: 0.03 }, 'file'],
  [{ ...bare, positioningMethod: 'Digitalização', source: 'file' }, 'file'],
  [{ ...bare, source: 'traced' }, 'traced'],
  [{ ...bare, source: 'registry' }, 'registry'],
  [bare, 'file'],
])('%o came about as %s', (facts, source) => {
  expect(vertexSourceOf(testPoint(0, 0, facts))).toBe(source);
});

const measured = testPoint(0, 0, { ...fixed, source: 'file' });
const traced = testPoint(0, 0, { ...bare, source: 'traced' });
const divided = testPoint(0, 0, { ...bare, source: 'divided' });

// Groups are formed by phrase, not by source, so typed and imported corners share one sentence.
// Three neighbours or more become a run, "P1 a P3"; P9 and P10 are only two and are listed singly.
test.each<[string, SurveyPoint[], string]>([
  ['a survey', [measured, measured], 'obtidas por levantamento georreferenciado'],
  [
    'a file and typed corners',
    [testPoint(0, 0, { ...bare, source: 'typed' }), testPoint(0, 0, bare)],
    'fornecidas pelo responsável técnico',
  ],
  [
    'one corner that was computed',
    [measured, measured, divided],
    'obtidas por levantamento georreferenciado; as do vértice P3, calculadas na divisão de uma área maior',
  ],
  [
    'runs of corners',
    [traced, traced, traced, measured, divided, measured, measured, measured, divided, divided],
    'obtidas por levantamento georreferenciado; as dos vértices P1 a P3, traçadas sobre imagem de satélite, sem medição em campo; as dos vértices P5, P9 e P10, calculadas na divisão de uma área maior',
  ],
])('the sentence says how each vertex of %s came about', (_, points, sentence) => {
  const names = points.map((_, i) => `P${i + 1}`);
  expect(describeVertexSources(points, names)).toBe(sentence);
});

test('without names, or with too many of them, the sentence speaks of parts', () => {
  const inParts =
    'em parte obtidas por levantamento georreferenciado e em parte calculadas na divisão de uma área maior';
  expect(describeVertexSources([measured, measured, divided])).toBe(inParts);
  // Even indices give 21 measured vertices, odd ones 20 divided. No two of these are neighbours,
  // so 20 names would be needed, more than the 12 allowed. What the names say doesn't matter here.
  const alternating = Array.from({ length: 41 }, (_, i) => (i % 2 ? divided : measured));
  expect(describeVertexSources(alternating, alternating.map(String))).toBe(inParts);
});
