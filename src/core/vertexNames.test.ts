/*
 * Checks the names that points bear in documents: renumbered along the perimeter, or kept where
 * the vertices already have proper codes or official names.
 */
import { expect, test } from 'vitest';
import { buildMemorialModel } from './memorialModel';
import type { SurveyPoint } from './records';
import { testPoint } from './surveyPoint.testkit';
import { keepsVertexNames, nameSurveyPoints } from './vertexNames';

const named = (points: SurveyPoint[]) => points.map(({ name }) => name);

test('a vertex has one name in all documents, and a point beside the perimeter none of theirs', () => {
  const points = ['P1', 'P2', 'P3', 'P4', 'P5', 'P6'].map((name, i) =>
    testPoint(i, i * i, { id: name, name }),
  );
  // P1 and P2 are left outside, so the numbering starts at P3.
  const ring = points.slice(2);
  // A renumbered vertex keeps its old name in brackets, which tells the new P1 from the point
  // outside that was called P1 before.
  expect(named(nameSurveyPoints(points, buildMemorialModel(ring, [])))).toEqual([
    'P1 (fora do perímetro)',
    'P2 (fora do perímetro)',
    'P1 (P3)',
    'P2 (P4)',
    'P3 (P5)',
    'P4 (P6)',
  ]);
  // With `true` as the third argument the model leaves the names alone.
  expect(named(nameSurveyPoints(ring, buildMemorialModel(ring, [], true)))).toEqual(named(ring));
});

test.each([
  ['the codes of a new georeferencing', ['DMW7-M-0102', 'DMW7-P-0103', 'abc-v-12'], undefined, true],
  ['one vertex without a code', ['DMW7-M-0102', 'P2'], undefined, false],
  ['a collector’s numbers', ['PT-001', 'M-2', 'FZ-M-3'], undefined, false],
  ['names of an official document', ['M-01', 'M-02'], true, true],
])('documents keep the names of vertices: %s', (_, names, isOfficial, keeps) => {
  // One vertex without a code is enough to have them all renumbered.
  const vertices = names.map((name) => ({ name }));
  expect(keepsVertexNames(vertices, isOfficial)).toBe(keeps);
});
