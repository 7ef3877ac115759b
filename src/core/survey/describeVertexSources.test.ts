/*
 * Checks the Portuguese wording that tells how vertex coordinates came about, first as a phrase on
 * its own and then inside the declaration of a memorial. The points differ only in source and
 * precision values, since all lie at the same position.
 */
import { expect, test } from 'vitest';
import { buildMemorialModel } from '../memorial/memorialModel';
import { declareVertexSources } from '../memorial/memorialSentences';
import type { SurveyPoint, VertexSource } from '../records';
import { testPoint } from './surveyPoint.testkit';

import { describeVertexSources } from './vertexSources';

const fixed = { solution: 'Fixo', hrms: 0.01 };
/**
 * Zero precision values with an autonomous solution; with these, a typed point and one without a
 * source both count as supplied, not surveyed.
 */
const bare = { solution: 'Autônomo', pdop: 0, hrms: 0, vrms: 0 };

/**
 * Its source is a file, yet the fixed solution with an hrms makes the expected wording that of a
 * survey.
 */
const measured = testPoint(0, 0, { ...fixed, source: 'file' });
const traced = testPoint(0, 0, { ...bare, source: 'traced' });
const divided = testPoint(0, 0, { ...bare, source: 'divided' });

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
  // Names count from one, so P5 is the point at index 4. Three vertices in a row are expected as a
  // range, "P1 a P3", while the pair P9 and P10 is listed singly.
  const names = points.map((_, i) => `P${i + 1}`);
  expect(describeVertexSources(points, names)).toBe(sentence);
});

test('without names, or with too many of them, the sentence speaks of parts', () => {
  const inParts =
    'em parte obtidas por levantamento georreferenciado e em parte calculadas na divisão de uma área maior';
  expect(describeVertexSources([measured, measured, divided])).toBe(inParts);
  // Odd indexes are divided, so 20 of the 41 vertices stand apart and no two could be joined into
  // a range.
  const alternating = Array.from({ length: 41 }, (_, i) => (i % 2 ? divided : measured));
  expect(describeVertexSources(alternating, alternating.map(String))).toBe(inParts);
});

test.each<[VertexSource[], RegExp]>([
  [['measured'], /^Declaro que .* levantamento georreferenciado/],
  [['file'], /foram fornecidas pelo responsável técnico\. Azimutes/],
  [['registry'], /foram copiadas de uma base pública, sem nova medição em campo/],
  [['divided'], /foram calculadas na divisão/],
  [['computed'], /foram calculadas a partir de outras linhas do desenho/],
  [['measured', 'traced'], /^As coordenadas .* as do vértice P2, traçadas/],
])('a memorial on vertices that were %s say so', (sources, declaration) => {
  // Only "measured" gets the fixed solution, and it carries no source; the others need the bare
  // values, because a file point with a fixed solution would read as surveyed.
  const points = sources.map((source) =>
    testPoint(0, 0, source === 'measured' ? fixed : { ...bare, source }),
  );
  expect(declareVertexSources(buildMemorialModel(points, []))).toMatch(declaration);
});
