/*
 * Checks what documents call a vertex: a number along the perimeter or its own name from the
 * survey. Points go through a memorial model, and the labels are read from its segments or from
 * the renamed survey points.
 */
import { expect, test } from 'vitest';
import { buildMemorialModel } from '../memorial/memorialModel';
import type { SurveyPoint } from '../records';
import { testPoint } from './surveyPoint.testkit';
import { keepsVertexNames, nameSurveyPoints } from './vertexNames';

const named = (points: SurveyPoint[]) => points.map(({ name }) => name);

test('a vertex has one name in all documents, and a point beside the perimeter none of theirs', () => {
  // The points lie on the curve n = e², so no three corners of the ring are in line.
  const points = ['P1', 'P2', 'P3', 'P4', 'P5', 'P6'].map((name, i) =>
    testPoint(i, i * i, { id: name, name }),
  );
  const ring = points.slice(2);
  expect(named(nameSurveyPoints(points, buildMemorialModel(ring, [])))).toEqual([
    'P1 (fora do perímetro)',
    'P2 (fora do perímetro)',
    'P1 (P3)',
    'P2 (P4)',
    'P3 (P5)',
    'P4 (P6)',
  ]);
  // With names kept, label and survey name are equal, and nameVertex adds no second name in
  // brackets.
  expect(named(nameSurveyPoints(ring, buildMemorialModel(ring, [], true)))).toEqual(named(ring));
});

// An empty last column means that all names stay. In the last row the repeated code at index 1
// would become P2, but a vertex has that name already; the number grows by the six vertices to P8,
// which no other position can get.
test.each<[string, string[], boolean | undefined, string[]]>([
  ['codes of a new georeferencing', ['DMW7-M-0102', 'DMW7-P-0103', 'abc-v-12'], undefined, []],
  ['a vertex without a code among others', ['DMW7-M-0102', 'CERCA', 'DMW7-P-0103'], undefined, []],
  [
    'a name longer than any code',
    ['Canto da cerca do vizinho', 'DMW7-M-0102', 'DMW7-P-0103'],
    undefined,
    ['P1', 'DMW7-M-0102', 'DMW7-P-0103'],
  ],
  ['a collector’s numbers', ['PT-001', 'M-2', 'FZ-M-3'], undefined, ['P1', 'P2', 'P3']],
  ['names of an official document', ['M-01', '', 'M-02'], true, ['M-01', 'P2', 'M-02']],
  [
    'a code measured twice, one typed wrong, and no name',
    ['DMW7-M-0102', 'DMW7-M-0102', 'DMW7-M-0102_2', 'DMW7 M 12A', 'P2', ''],
    undefined,
    ['DMW7-M-0102', 'P8', 'P3', 'P4', 'P2', 'P6'],
  ],
])(
  'documents call vertices by their own names as far as these tell them apart: %s',
  (_, names, isOfficial, expected) => {
    const vertices = names.map((name, i) => testPoint(i, i * i, { name }));
    const { segments } = buildMemorialModel(vertices, [], keepsVertexNames(vertices, isOfficial));
    expect(segments.map(({ fromLabel }) => fromLabel)).toEqual(expected.length > 0 ? expected : names);
  },
);
