/*
 * Pins the wording of a signed report's title: an empty list and degradation alone give the usual
 * subject, whereas other classes are named one by one.
 */
import { expect, test } from 'vitest';
import type { TemporalAnalysis } from '../review/areas/areaAnalysis';
import { titleReport } from './temporalReportFacts';

test.each([
  [[], 'Exploração Seletiva e Degradação'],
  [['degradacao'], 'Exploração Seletiva e Degradação'],
  [['corte_raso'], 'Corte Raso'],
  [['corte_raso', 'degradacao', 'outra'], 'Corte Raso, Degradação Florestal e Outra Intervenção'],
] as const)('the title names what was found: %s', (classes, subject) => {
  // Only classe is read for the title, hence the cast.
  const totals = classes.map((classe) => ({ classe })) as unknown as TemporalAnalysis['classes'];
  expect(titleReport(true, totals)).toBe(`Laudo Técnico de Fotointerpretação Temporal - ${subject}`);
});
