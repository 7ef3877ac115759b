/*
 * Feeds small surveys to the summary and compares counts, value ranges, alerts, score and grade.
 * The rows vary a survey that loses no points, so an expected score can be worked out from the
 * share of fixed solutions and the means. A separate test takes values just at and just above the
 * limits to pin the wording of the alerts and the rounding of the mean.
 */
import { expect, test } from 'vitest';
import type { SurveyPoint } from '../../core/records';
import { testPoint } from '../../core/survey/surveyPoint.testkit';
import { summarizeGnssQuality } from './gnssQuality';

/**
 * The values are spread last and may replace the name. Numbering starts at P1 in each call, so
 * lists joined from several calls repeat names.
 */
function points(count: number, values: Partial<SurveyPoint>): SurveyPoint[] {
  return Array.from({ length: count }, (_, i) => testPoint(i, i, { name: `P${i + 1}`, ...values }));
}

/**
 * Each mean stays within its `good` limit (2 ≤ 2.5, 0.015 ≤ 0.02, 0.025 ≤ 0.03) and costs nothing.
 */
const fine = { solution: 'Fixo', pdop: 2, hrms: 0.015, vrms: 0.025 };

// For "all float" the score loses 40 for a fixed share of 0, 5 for PDOP 3, 10 for HRMS 0.03 and 5
// for VRMS 0.05, which leaves 40, below the 45 that "attention" needs. "Fixed, but spread on
// average" loses 20 and would be "good" at 80, but its mean HRMS of 0.3 is above the limit and
// lowers the grade.
test.each<[string, SurveyPoint[], object]>([
  ['no points', [], { hasGnssData: false, totalPoints: 0, score: 100, status: 'excellent', pdop: undefined }],
  [
    'no quality record',
    points(3, { solution: 'Autônomo' }),
    {
      hasGnssData: false,
      autonomousCount: 0,
      noAltitudeCount: 3,
      alertPoints: [],
      score: 100,
      status: 'excellent',
    },
  ],
  [
    'a SIGEF spreadsheet, which names methods and no solutions',
    [
      testPoint(0, 0, { name: 'M', solution: 'Desconhecido', pdop: 0, hrms: 0.01, positioningMethod: 'PG1' }),
      testPoint(1, 1, { name: 'V', solution: 'Desconhecido', pdop: 0, hrms: 0.4, positioningMethod: 'PT5' }),
    ],
    {
      autonomousCount: 0,
      unknownCount: 1,
      hrms: { min: 0.01, avg: 0.01, max: 0.01 },
      alertPoints: [],
      score: 100,
      status: 'excellent',
    },
  ],
  [
    'points whose file names only a method',
    ['Estático', 'IBGE-PPP', 'PPK', 'RTK', 'Network RTK', ''].flatMap((solution) =>
      points(1, { ...fine, solution }),
    ),
    { autonomousCount: 0, unknownCount: 6, alertPoints: [], score: 100, status: 'excellent' },
  ],
  [
    'solutions in words that nobody here knows',
    ['Fixo', 'Diferencial', 'N/A', '5'].flatMap((solution) => points(1, { ...fine, solution })),
    { fixedCount: 1, autonomousCount: 3, unknownCount: 0, score: 60, alertPoints: Array(3).fill({}) },
  ],
  [
    // The diagnosis calls it a reduced quality.
    'fixed, but spread on average',
    points(4, { ...fine, hrms: 0.3 }),
    { score: 80, status: 'attention' },
  ],
  [
    'fixed, but with heights that spread',
    points(1, { ...fine, vrms: 0.6 }),
    { score: 85, status: 'attention', alertPoints: [{ name: 'P1', reason: 'VRMS 60,0 cm' }] },
  ],
  [
    'one float in ten',
    [...points(9, fine), testPoint(9, 9, { ...fine, name: 'F', solution: 'Float' })],
    {
      fixedCount: 9,
      floatCount: 1,
      score: 95,
      status: 'excellent',
      alertPoints: [{ name: 'F', solution: 'Float', pdop: 2, hrms: 0.015, reason: 'Solução Float' }],
    },
  ],
  [
    'all float',
    points(4, { solution: 'Float', pdop: 3, hrms: 0.03, vrms: 0.05, h: 1 }),
    { score: 40, status: 'critical', noAltitudeCount: 0 },
  ],
  [
    'means exactly at the limits',
    points(18, { solution: 'Fixo', pdop: 2.5, hrms: 0.05, vrms: 0.08 }),
    { score: 85, status: 'good', alertPoints: [], hrms: { min: 0.05, avg: 0.05, max: 0.05 } },
  ],
  [
    // The ratio of fixed solutions counts points without any record too.
    'half without record',
    [...points(2, fine), ...points(2, {})],
    { score: 75, status: 'good', fixedCount: 2, autonomousCount: 0, alertPoints: [] },
  ],
  [
    // Its points can't make up for weak solutions.
    'one fixed in three, and a total station whose file says "Fixo" too',
    [
      ...points(1, { ...fine, positioningMethod: 'PG1' }),
      ...points(2, { ...fine, solution: 'Float', positioningMethod: 'PG1' }),
      ...points(5, { ...fine, positioningMethod: 'PT1' }),
    ],
    { score: 60, status: 'attention', totalPoints: 8, fixedCount: 1, floatCount: 2 },
  ],
])('%s', (_, list, expected) => {
  // Only the fields that a row names are compared. Arrays must still agree in length, so three
  // empty objects demand exactly three alerts.
  expect(summarizeGnssQuality(list)).toMatchObject(expected);
});

test('only values above the limits raise an alert, with every reason named', () => {
  // The first point sits on the limits and stays silent. The second exceeds 5 by 0.04 and is
  // flagged, although one decimal prints it as 5,0.
  const list = [
    testPoint(0, 0, { ...fine, pdop: 5, hrms: 0.05 }),
    testPoint(1, 1, { ...fine, pdop: 5.04 }),
    testPoint(2, 2, { solution: 'DGPS', pdop: 6.26, hrms: 0.123 }),
  ];
  const summary = summarizeGnssQuality(list);
  expect(summary.alertPoints.map(({ reason }) => reason)).toEqual([
    'PDOP 5,0',
    'Solução Autônoma · PDOP 6,3 · HRMS 12,3 cm',
  ]);
  // The mean is 0.188 / 3, rounded to twelve decimals by the summary, so the comparison can be
  // exact.
  expect(summary.hrms).toEqual({ min: 0.015, avg: 0.062666666667, max: 0.123 });
});
