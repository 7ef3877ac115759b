import { expect, test } from 'vitest';
import type { SurveyPoint } from '../../core/records';
import type { ImportResult } from '../results';
import { applyAnswers } from './ImportPreview';

const point = (name: string, e: number, n: number): SurveyPoint => ({
  id: name,
  name,
  e,
  n,
  h: 1,
  solution: 'Fixo',
  pdop: 0,
  hrms: 0,
  vrms: 0,
});

const read: ImportResult = {
  points: [point('A', 1010, 5020), point('B', 1140, 5010), point('C', 1100, 5100), point('Fim', 1010, 5020)],
  skipped: [],
  warnings: [],
  errors: [],
  detectedFormat: 'generic-csv',
  needsAxisOrder: true,
};

test.each([
  [{}, true, ['A 1010 5020', 'B 1140 5010', 'C 1100 5100', 'Fim 1010 5020']],
  [{ isExchanged: false }, undefined, ['A 1010 5020', 'B 1140 5010', 'C 1100 5100', 'Fim 1010 5020']],
  [{ isExchanged: true }, undefined, ['A 5020 1010', 'B 5010 1140', 'C 5100 1100', 'Fim 5020 1010']],
  [{ isExchanged: true, isLastDropped: true }, undefined, ['A 5020 1010', 'B 5010 1140', 'C 5100 1100']],
])('the answers %j complete a survey', (answers, needsAxisOrder, expected) => {
  const result = applyAnswers(read, answers);
  expect(result.needsAxisOrder).toBe(needsAxisOrder);
  expect(result.points.map(({ name, e, n }) => `${name} ${e} ${n}`)).toEqual(expected);
});
