import { expect, test } from 'vitest';
import type { SurveyPoint, VertexSource } from '../records';
import { testPoint } from './surveyPoint.testkit';
import { vertexSourceOf } from './vertexSources';

const fixed = { solution: 'Fixo', hrms: 0.01 };
const bare = { solution: 'Autônomo', pdop: 0, hrms: 0, vrms: 0 };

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
