/*
 * Checks that the alert reasons, the yes-or-no answer and the badge tone fit together for one
 * point. Table rows overlay a few values on a point at the limits, so the expected reasons stem
 * from those values.
 */
import { expect, test } from 'vitest';
import { testPoint } from '../../core/survey/surveyPoint.testkit';
import { solutionBadgeClass } from './GnssBadge';
import { hasGnssAlert, listGnssAlertReasons } from './gnssAlerts';

/**
 * HRMS, VRMS and PDOP equal their limits, and only a value above its limit is flagged.
 */
const good = { solution: 'Fixo', hrms: 0.03, vrms: 0.05, pdop: 3 };

test('a solution that the file keeps to itself raises no alert', () => {
  expect(listGnssAlertReasons(testPoint(0, 0, { ...good, solution: 'Desconhecido' }))).toEqual([]);
});

test('the base station raises no alert: its position was given to it', () => {
  // The three figures exceed the limits, so only the exemption of the base keeps the list empty.
  const base = testPoint(0, 0, { solution: 'Base', hrms: 1.2, vrms: 2, pdop: 4 });
  expect(listGnssAlertReasons(base)).toEqual([]);
});

test.each([
  ['at its limits', {}, 'success', []],
  ['Float', { solution: 'Float' }, 'warn', ['Solução: Float']],
  ['another spelling', { solution: 'FIXO' }, 'error', ['Solução: FIXO']],
  ['high PDOP', { pdop: 3.5 }, 'success', ['PDOP: 3,50']],
  [
    'everything wrong',
    { solution: 'Autônomo', hrms: 1.2345, vrms: 0.0504, pdop: 12 },
    'error',
    ['Solução: Autônomo', 'HRMS: 1,234 m', 'VRMS: 0,050 m', 'PDOP: 12,00'],
  ],
])('GNSS alert: %s', (_, values, tone, reasons) => {
  const point = testPoint(0, 0, { ...good, ...values });
  expect(listGnssAlertReasons(point)).toEqual(reasons);
  expect(hasGnssAlert(point)).toBe(reasons.length > 0);
  expect(solutionBadgeClass(point.solution)).toBe(tone);
});
