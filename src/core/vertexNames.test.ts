import { expect, test } from 'vitest';
import { buildMemorialModel } from './memorial';
import type { SurveyPoint } from './records';
import { testPoint } from './testPoint';
import { nameSurveyPoints } from './vertexNames';

const named = (points: SurveyPoint[]) => points.map(({ name }) => name);

test('a vertex has one name in all documents, and a point beside the perimeter none of theirs', () => {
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
  expect(named(nameSurveyPoints(ring, buildMemorialModel(ring, [], true)))).toEqual(named(ring));
});
